import { computed, DestroyRef, inject, signal } from '@angular/core';
import { LoggerService } from '../../core/logger.service';
import { UtilityService } from '../../core/utility.service';
import type { BaseLocalModelService } from '../../database/base-local-model.service';
import type { SyncableEntity } from '../../database/entity';
import type { JoinRelation } from '../../database/where-query';
import { SavedRecordsService, type Leaving } from '../../jobs/saved-records.service';
import { afterWrites } from '../lists/after-writes';
import { UnsavedInputService } from './unsaved-input.service';

type Fields<Entity> = { [Name in keyof Entity]?: Entity[Name] | null };

export interface RecordEditorOptions<Entity extends SyncableEntity> {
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
  /** Fields without which nothing is saved; a text of blanks counts as missing. */
  required?: (keyof Entity & string)[];
  /** Fields that follow from others, such as a full name. `changed` names the columns that this save writes. */
  derive?: (record: Entity, changed: ReadonlySet<string>) => Fields<Entity>;
  /** When a save leaves the device; without it, with the full synchronisation. */
  leaves?: Leaving;
  /** Translation keys of what the user is told. */
  messages?: { saved?: string; incomplete?: string };
  /** Runs after each save, with the record as it was written. */
  saved?: (record: Entity) => void;
}

export type EditorState = 'loading' | 'missing' | 'failed' | 'ready';
export type SaveResult = 'saved' | 'incomplete' | 'removed' | 'failed';

/**
 * A record that is viewed or edited. The edits are kept apart from the stored values, so that a refresh renews what
 * the user has not touched, and a save writes nothing but the edits.
 */
export class RecordEditor<Entity extends SyncableEntity> {
  private readonly logger = inject(LoggerService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);
  private readonly stored = signal<Entity | undefined>(undefined);
  private readonly edits = signal<ReadonlyMap<string, unknown>>(new Map());
  private readonly editing = signal(false);
  private readonly writing = signal(false);
  private readonly progress = signal<EditorState>('loading');
  private uuid?: string;
  /** Number of the newest read; an older answer is dropped. */
  private reading = 0;
  /** Number of the record shown: a save may end when the next one is there. */
  private opened = 0;

  readonly state = this.progress.asReadonly();
  readonly isEditing = this.editing.asReadonly();
  readonly isSaving = this.writing.asReadonly();
  /** The stored record with the edits over it. */
  readonly record = computed(() => {
    const stored = this.stored();
    return stored && this.entity({ ...stored, ...Object.fromEntries(this.edits()) });
  });
  readonly isChanged = computed(() => this.changedFields(this.stored()).length > 0);
  readonly missingFields = computed(() => {
    const record = this.record();
    return (this.options.required ?? []).filter((name) => isMissing(record?.[name]));
  });

  constructor(private readonly options: RecordEditorOptions<Entity>) {
    inject(UnsavedInputService).watch(this, inject(DestroyRef));
    afterWrites(
      // Where many rows were written, only their table is told.
      (written) => !!this.uuid && (this.uuid in written || options.service.getTableName() in written),
      () => void this.refresh(),
    );
  }

  /** Shows a stored record. Another one than before drops the edits. */
  async load(uuid: string | undefined): Promise<void> {
    if (!uuid || uuid !== this.uuid) this.reset();
    this.uuid = uuid;
    if (!this.stored()) this.progress.set(uuid ? 'loading' : 'missing');
    await this.refresh();
  }

  /** Begins a record that its first save stores. */
  create(values: Fields<Entity> = {}): void {
    this.reset();
    this.stored.set(this.entity(values));
    this.progress.set('ready');
    this.editing.set(true);
  }

  /** Reads the stored values again. Edits stay, and so does a record that is being edited while its row goes. */
  async refresh(): Promise<void> {
    const { uuid } = this;
    if (!uuid) return;
    const turn = ++this.reading;
    try {
      const found = await this.read(uuid);
      if (turn !== this.reading) return;
      if (found) this.stored.set(found);
      else if (!this.editing()) this.stored.set(undefined);
      this.progress.set(this.stored() ? 'ready' : 'missing');
    } catch (error) {
      if (turn !== this.reading) return;
      void this.logger.error('A record could not be read.', { section: 'record-editor', uuid, error: String(error) });
      if (!this.stored()) this.progress.set('failed');
    }
  }

  edit(): void {
    if (this.stored()) this.editing.set(true);
  }

  cancel(): void {
    this.edits.set(new Map());
    this.editing.set(false);
  }

  change<Name extends keyof Entity & string>(field: Name, value: Entity[Name] | null): void {
    this.merge({ [field]: value });
  }

  /** Several fields at once, joined ones included, as a picker gives them. In view mode nothing changes. */
  merge(values: object): void {
    if (this.editing()) this.edits.update((edits) => new Map([...edits, ...Object.entries(values)]));
  }

  /** Stores the edits and tells the user how it went. Unless it succeeds, the input stays and can be saved again. */
  async save(): Promise<SaveResult | undefined> {
    if (this.writing() || !this.record()) return undefined;
    if (this.missingFields().length) {
      this.tell(this.options.messages?.incomplete ?? 'records.incomplete', 'danger');
      return 'incomplete';
    }
    this.writing.set(true);
    try {
      const { opened } = this;
      const saved = new Map(this.edits());
      const written = await this.write();
      if (!written) {
        this.tell('records.removed', 'danger');
        return 'removed';
      }
      if (opened === this.opened) {
        // What was typed while the record was written waits for the next save.
        this.edits.update((edits) => new Map([...edits].filter(([name, value]) => saved.get(name) !== value)));
        this.editing.set(this.edits().size > 0);
      }
      if (this.options.messages?.saved) this.tell(this.options.messages.saved, 'success');
      this.options.saved?.(written);
      return 'saved';
    } catch (error) {
      void this.utility.handleError(error, 'record-editor');
      return 'failed';
    } finally {
      this.writing.set(false);
    }
  }

  /** The record as it was written; nothing when its row was removed meanwhile. */
  private async write(): Promise<Entity | undefined> {
    const { service, derive } = this.options;
    const { opened } = this;
    let { uuid } = this;
    const record = this.record()!;
    const names = this.changedFields(uuid ? this.stored() : undefined);
    const derived = derive?.(record, new Set(names)) ?? {};
    if (uuid) {
      if (!(await this.read(uuid))) return undefined;
      const changes = { ...Object.fromEntries(names.map((name) => [name, Reflect.get(record, name)])), ...derived };
      if (Object.keys(changes).length) {
        // One statement, so that a row that goes at this very moment is not stored anew with these few fields.
        if (!(await service.updateLocal(uuid, changes))) return undefined;
        service.notifyUpdatedData([{ uuid }]);
        await this.send(uuid);
      }
    } else {
      ({ uuid } = await service.upsertLocalP({ ...record, ...derived }));
      await this.send(uuid);
    }
    const written = this.entity({ ...record, ...derived, uuid });
    if (opened !== this.opened) return written;
    this.uuid = uuid;
    // A read that began before does not know these values.
    this.reading++;
    this.stored.set(written);
    await this.refresh();
    return written;
  }

  private send(uuid: string): Promise<void> {
    const { service, leaves = 'with the synchronisation' } = this.options;
    return this.savedRecords.send({ table: service.getTableName(), uuid }, leaves);
  }

  /** Columns that differ from what was before. An empty text and no value are the same. */
  private changedFields(before: Entity | undefined): string[] {
    const record = this.record();
    const columns = [...this.options.service.getRepository().info.places.keys()];
    return columns.filter((name) => valueIn(record, name) !== valueIn(before, name));
  }

  private read(uuid: string): Promise<Entity | null> {
    return this.options.service.findOneLocalP({ uuid, deleted_at: null }, this.options.relations);
  }

  private entity(values: object): Entity {
    return new this.options.service.modelType(values);
  }

  private reset(): void {
    this.opened++;
    this.reading++;
    this.uuid = undefined;
    this.stored.set(undefined);
    this.cancel();
  }

  private tell(key: string, color: string): void {
    this.utility.presentI18nToast({ key, color });
  }
}

/** Call it where a field of the screen is declared. */
export const recordEditor = <Entity extends SyncableEntity>(options: RecordEditorOptions<Entity>) =>
  new RecordEditor(options);

const valueIn = (record: object | undefined, name: string): unknown => (record && Reflect.get(record, name)) ?? '';

const isMissing = (value: unknown) => value == null || (typeof value === 'string' && !value.trim());
