import type { BaseLocalModelService } from '../../database/base-local-model.service';
import type { SyncableEntity } from '../../database/entity';
import type { JoinRelation } from '../../database/where-query';
import type { Leaving } from '../../jobs/saved-records.service';
import type { RequiredFields } from './edited-values';
import type { OpenForm } from './unsaved-input.service';

export type Fields<Entity> = { [Name in keyof Entity]?: Entity[Name] | null };

/** Changed columns of a row, with its key. */
export type ChangedRow = Record<string, unknown> & { uuid: string };

/** What belongs to a record and is edited and saved with it, though other tables keep it. */
export interface Companions {
  /** Joined rows by their alias: with "calendar_event", `calendar_event_start` can be edited. */
  joined?: string[];
  /** Input that the screen keeps itself, such as the lines of an order. */
  input?: Pick<OpenForm, 'isChanged' | 'cancel'> & {
    /** Plain values, which are kept in case the system ends the app. */
    typed?: (() => unknown) & { set(typed: unknown): void };
  };
  /** Whether rows exist only on the screen so far: then a save stores them also where nothing was typed. */
  hasNewRows?: () => boolean;
  /** One call of the service, which stores everything or nothing. A joined row that does not exist yet has no key. */
  save: (record: ChangedRow, joined: Record<string, Partial<ChangedRow>>) => Promise<unknown>;
}

type CheckResult = boolean | readonly string[];
export type Check<Entity> = (record: Entity, changed: ReadonlySet<string>) => CheckResult | Promise<CheckResult>;

export interface RecordEditorOptions<Entity extends SyncableEntity> {
  /** What it saves leaves the device only if its table has a line in `src/jobs/senders-by-table.ts`. */
  service: Pick<
    BaseLocalModelService<Entity>,
    | 'modelType'
    | 'findOneLocalP'
    | 'getRepository'
    | 'getTableName'
    | 'notifyUpdatedData'
    | 'updateLocal'
    | 'upsertLocalP'
  >;
  relations?: JoinRelation[];
  /** Whether the record cannot be edited, by anybody or by this user. */
  readonly?: () => boolean;
  /** A deleted record is shown as well, as long as its row is here. */
  showsDeleted?: true;
  /** There is no view mode: who may edit the record finds its controls at once, and Save always. */
  alwaysEdited?: true;
  /** Fields without which nothing is saved; a text of blanks counts as missing. */
  required?: RequiredFields<Entity>;
  /** Fields that follow from others, such as a full name. `changed` names the columns that this save writes. */
  derive?: (record: Entity, changed: ReadonlySet<string>) => Fields<Entity>;
  /** When a save leaves the device; without it, with the full synchronisation. Or the screen sends it itself. */
  leaves?: Leaving | 'by the screen';
  /**
   * Runs before a save, which goes on only with true. Otherwise the user has been told why, and the answer is false or
   * the names of the edited columns that cannot be changed any more.
   */
  check?: Check<Entity>;
  companions?: Companions;
  /** Translation keys of what the user is told. */
  messages?: { saved?: string; incomplete?: string };
  /** Runs after each save, with the record as it was written. */
  saved?: (record: Entity) => void;
  /** For a record that several tabs share: `betweenTabs()`. */
  survives?: OpenForm['survives'];
  /**
   * Whether the input is kept by other means, such as a new record that is offered again: then nobody is asked about it
   * when the screen is left.
   */
  isKept?: () => boolean;
  /**
   * Leaving the screen saves the input without a question. The user is only asked about input that could not be saved.
   */
  savesWhenLeft?: true;
  /** The texts of the question before unsaved input is thrown away. */
  question?: string;
}
