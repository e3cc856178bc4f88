import { Location } from '@angular/common';
import { computed, DestroyRef, inject, signal, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { LoggerService } from '../../core/logger.service';
import { UtilityService } from '../../core/utility.service';
import type { SyncableEntity } from '../../database/entity';
import { ViewUpdateService } from '../../database/view-update.service';
import { SavedRecordsService } from '../../jobs/saved-records.service';
import { afterWrites, touches } from '../lists/after-writes';
import { EditedColumns } from './edited-columns';
import { isMissing, requiredOf, type EditedValues } from './edited-values';
import { KeptInput } from './kept-input';
import type { ChangedRow, Check, Fields, RecordEditorOptions } from './record-editor-options';
import { joinedEdits } from './overtaken-edits';
import { TypedValues, type KeptValues } from './typed-values';
import { UnsavedInputService, type OpenForm } from './unsaved-input.service';

/** All input that is not saved yet, as it is kept for the case that the system ends the app. */
interface KeptRecord extends KeptValues {
  /** The input that the screen keeps itself: `typed` of the companions. */
  further: unknown;
  /** The uuid that a new record gets with its first save. */
  newUuid: string;
}

export type EditorState = 'loading' | 'missing' | 'failed' | 'ready';
export type SaveResult = 'saved' | 'incomplete' | 'refused' | 'removed' | 'failed';

/**
 * A record that is viewed or edited. The edits are kept apart from the stored values, so that a refresh renews what
 * the user has not touched, and a save writes nothing but the edits.
 */
export class RecordEditor<Entity extends SyncableEntity> implements EditedValues<Entity>, OpenForm {
  private readonly location = inject(Location);
  private readonly logger = inject(LoggerService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);
  private readonly columns: EditedColumns;
  private readonly incomplete: string;
  private readonly stored = signal<Entity | undefined>(undefined);
  private readonly editing = signal(false);
  private readonly writing = signal(false);
  private readonly refused = signal(0);
  private readonly progress = signal<EditorState>('loading');
  private readonly typed: TypedValues<Entity>;
  private readonly kept: KeptInput<KeptRecord>;
  private uuid?: string;
  /**
   * The uuid that a new record gets. It is kept with the input: where the app ends after the first save but before the
   * kept input is removed, the restored input changes that same record instead of making a second one.
   */
  private newUuid = crypto.randomUUID() as string;
  /** Number of the newest read; an older answer is dropped. */
  private reading = 0;
  /** Goes up with each record that is opened, so that a save that ends later leaves the next record alone. */
  private opened = 0;

  readonly state = this.progress.asReadonly();
  readonly isEditing = computed(
    () => this.editing() || (!!this.options.alwaysEdited && !!this.stored() && !this.isReadonly()),
  );
  readonly isSaving = this.writing.asReadonly();
  /** The record without the edits, for what must follow only what is saved. */
  readonly storedRecord = this.stored.asReadonly();
  /** The record as the user sees it, with his edits. */
  readonly record: Signal<Entity | undefined>;
  readonly overtaken: Signal<ReadonlySet<string>>;
  readonly isReadonly = computed(() => !!this.options.readonly?.());
  readonly isChanged = computed(
    () =>
      !this.options.isKept?.() &&
      (this.columns.changed(this.record(), this.stored()).length > 0 || this.hasFurtherInput()),
  );
  readonly requiredFields = computed(() => requiredOf(this.options.required, this.record()));
  readonly missingFields = computed(() => this.requiredFields().filter((name) => isMissing(this.record()?.[name])));
  readonly refusals = this.refused.asReadonly();
  readonly survives: OpenForm['survives'];
  readonly leave: OpenForm['leave'];
  readonly question: OpenForm['question'];

  constructor(private readonly options: RecordEditorOptions<Entity>) {
    const { service, relations = [], companions, savesWhenLeft, survives, question } = options;
    this.columns = new EditedColumns(service.modelType, relations, companions?.joined ?? []);
    this.typed = new TypedValues(service.modelType, this.columns, this.stored);
    ({ record: this.record, overtaken: this.overtaken } = this.typed);
    this.incomplete = options.messages?.incomplete ?? 'records.incomplete';
    this.survives = survives;
    this.leave = savesWhenLeft && (async () => this.missingFields().length || (await this.save()));
    this.question = question;
    inject(UnsavedInputService).watch(this, inject(DestroyRef));
    this.kept = new KeptInput<KeptRecord>({
      name: () => this.place(),
      isChanged: this.isChanged,
      typed: () => ({ ...this.typed.kept(), further: companions?.input?.typed?.(), newUuid: this.newUuid }),
      isReady: () => !!this.stored() && !this.isReadonly(),
      restore: (kept) => this.restore(kept),
    });
    const joined = relations.map(({ table }) => table);
    afterWrites(
      // Where many rows were written, only their table is told.
      (written) =>
        !!this.uuid && (this.uuid in written || service.getTableName() in written || touches(written, joined)),
      () => void this.refresh(),
    );
    inject(ViewUpdateService)
      .renewed$.pipe(takeUntilDestroyed())
      .subscribe(({ before, now }) => {
        if (this.uuid !== before) return;
        this.uuid = now;
        void this.refresh();
      });
  }

  /** Shows a stored record. Another one than before drops the edits. */
  async load(uuid: string | undefined): Promise<void> {
    const isOther = !uuid || uuid !== this.uuid;
    if (isOther) this.reset();
    this.uuid = uuid;
    if (!this.stored()) this.progress.set(uuid ? 'loading' : 'missing');
    await this.refresh();
    if (isOther && uuid) await this.kept.find();
  }

  /** Begins a record that its first save stores. */
  create(values: Fields<Entity> = {}): void {
    this.reset();
    this.stored.set(this.entity(values));
    this.progress.set('ready');
    this.editing.set(true);
    void this.kept.find();
  }

  /** Brings back the input that was kept when the app ended. */
  private restore({ further, newUuid, ...values }: KeptRecord): void {
    this.newUuid = newUuid;
    const wasEditing = this.editing();
    this.editing.set(true);
    this.typed.restore(values);
    const input = this.options.companions?.input;
    if (further && !input?.isChanged()) input?.typed?.set(further);
    if (!this.isChanged()) this.editing.set(wasEditing);
  }

  /**
   * Reads the stored values again. Edits stay. A record that is being edited stays on the screen although its row is
   * gone.
   */
  async refresh(): Promise<void> {
    const { uuid } = this;
    if (!uuid) return;
    const turn = ++this.reading;
    try {
      const found = await this.read(uuid);
      if (turn !== this.reading) return;
      if (found) this.stored.set(found);
      else if (!this.editing() && !this.hasFurtherInput()) this.stored.set(undefined);
      this.progress.set(this.stored() ? 'ready' : 'missing');
    } catch (error) {
      if (turn !== this.reading) return;
      void this.logger.error('A record could not be read.', { section: 'record-editor', uuid, error: String(error) });
      if (!this.stored()) this.progress.set('failed');
    }
  }

  edit(): void {
    if (this.stored() && !this.isReadonly()) this.editing.set(true);
  }

  cancel(): void {
    this.typed.clear();
    this.options.companions?.input?.cancel();
    this.refused.set(0);
    this.editing.set(false);
  }

  /** Whether a save stores what stands under this name: a column, or an accessor that sets one. */
  stores(name: string): boolean {
    return this.columns.has(name);
  }

  change<Name extends keyof Entity & string>(field: Name, value: Entity[Name] | null): void {
    this.merge({ [field]: value });
  }

  /**
   * Edits several fields at once, joined ones included, as a picker gives them. In view mode nothing changes. Fails
   * when a save would store none of the values: the user would be told that they were saved.
   */
  merge(values: object): void {
    const names = Object.keys(values);
    if (names.length && !names.some((name) => this.stores(name)))
      throw new Error(`Nothing stores ${names.join(', ')}.`);
    if (!names.length || !this.isEditing()) return;
    this.editing.set(true);
    this.typed.add(values);
    if (!this.refused()) return;
    const complaint = this.complaint(this.record()!);
    this.utility.endNotices([this.incomplete, 'records.problem'].filter((told) => told !== complaint));
  }

  /** What keeps the record from being saved, as the user is told. */
  private complaint(record: Entity): string | undefined {
    if (this.missingFields().length) return this.incomplete;
    return this.columns.hasProblem(record, this.changedNames(record)) ? 'records.problem' : undefined;
  }

  /** Stores the edits and tells the user how it went. Unless it succeeds, the input stays and can be saved again. */
  async save(): Promise<SaveResult | undefined> {
    const record = this.record();
    if (this.writing() || !record) return undefined;
    const complaint = this.complaint(record);
    if (complaint) {
      this.refused.update((times) => times + 1);
      this.tell(complaint, 'danger');
      return 'incomplete';
    }
    this.writing.set(true);
    const place = this.place();
    // What is typed from now on waits for the next save.
    const edits = this.typed.edits();
    try {
      const { opened } = this;
      if (this.options.check && (await this.isHeldBack(record, this.options.check))) return 'refused';
      if (opened !== this.opened) return undefined;
      const written = await this.write(edits);
      if (!written) {
        this.tell('records.removed', 'danger');
        return 'removed';
      }
      if (opened === this.opened) {
        this.editing.set(this.typed.edits().size > 0 || this.hasFurtherInput());
        this.refused.set(0);
      }
      this.utility.endNotices([place, this.incomplete, 'records.problem']);
      if (this.options.messages?.saved) this.tell(this.options.messages.saved, 'success');
      this.options.saved?.(written);
      return 'saved';
    } catch (error) {
      void this.utility.handleError(error, 'record-editor', undefined, place);
      return 'failed';
    } finally {
      this.writing.set(false);
    }
  }

  /**
   * Writes these columns at once, such as the status that a button sets. What is typed waits for its own save. `write`
   * stores them together with rows of other tables. False when nothing was written: the user has been told.
   */
  async store(values: Fields<Entity>, write?: (changes: ChangedRow) => Promise<unknown>): Promise<boolean> {
    const { uuid, opened } = this;
    if (this.writing() || !uuid) return false;
    this.writing.set(true);
    const place = [this.place(), ...Object.keys(values)].join();
    try {
      if (!(await this.update(uuid, values, write))) {
        this.tell('records.removed', 'danger');
        return false;
      }
      if (opened === this.opened) {
        this.typed.replaced(Object.keys(values));
        await this.refresh();
      }
      this.utility.endNotices([place]);
      return true;
    } catch (error) {
      void this.utility.handleError(error, 'record-editor', undefined, place);
      return false;
    } finally {
      this.writing.set(false);
    }
  }

  /** Whether the check stops the save. If so, the stored values are read again and shown beside the edits. */
  private async isHeldBack(record: Entity, check: Check<Entity>): Promise<boolean> {
    const answer = await check(record, new Set(this.changedNames(record)));
    if (answer === true) return false;
    await this.refresh();
    this.typed.lock(answer || []);
    this.refused.update((times) => times + 1);
    return true;
  }

  /** The record as it was written; nothing when its row was removed meanwhile. */
  private async write(edits: ReadonlyMap<string, unknown>): Promise<Entity | undefined> {
    const { service, derive, companions } = this.options;
    const { opened } = this;
    let { uuid } = this;
    const isNew = !uuid;
    const shown = this.typed.over(edits)!;
    const names = this.changedNames(shown);
    const { begun } = this.typed.kept();
    const found = uuid ? await this.read(uuid) : undefined;
    if (found === null) return undefined;
    // Others may have written into the same texts a moment ago.
    const record = this.entity({ ...shown, ...Object.fromEntries(joinedEdits(edits, begun, found)) });
    const derived = derive?.(record, new Set(names)) ?? {};
    const { own, joined } = this.columns.rows(record, names);
    const changes = { ...own, ...derived };
    if (companions) {
      uuid ??= record.uuid || this.newUuid;
      const isChanged = isNew || names.length || Object.keys(derived).length || this.hasFurtherInput();
      if (isChanged || companions.hasNewRows?.()) {
        await companions.save({ ...changes, uuid }, joined);
        service.notifyUpdatedData([{ uuid }]);
        await this.send(uuid);
      }
    } else if (!uuid) {
      ({ uuid } = await service.upsertLocalP({ ...record, ...derived, uuid: record.uuid || this.newUuid }));
      await this.send(uuid);
    } else if (Object.keys(changes).length && !(await this.update(uuid, changes))) {
      return undefined;
    }
    const written = this.entity({ ...record, ...derived, uuid });
    if (opened !== this.opened) return written;
    this.uuid = uuid;
    // The answer of a read that began before this save would bring the old values back.
    this.reading++;
    this.stored.set(written);
    this.typed.saved(edits);
    await this.refresh();
    return written;
  }

  /**
   * Changes these columns only if the row still exists: an ordinary save would store a row that was just deleted anew,
   * with nothing but them.
   */
  private async update(
    uuid: string,
    changes: object,
    write?: (changes: ChangedRow) => Promise<unknown>,
  ): Promise<boolean> {
    const { service } = this.options;
    if (write) {
      if (!(await this.read(uuid))) return false;
      await write({ ...changes, uuid });
    } else if (!(await service.updateLocal(uuid, { ...changes }))) return false;
    service.notifyUpdatedData([{ uuid }]);
    await this.send(uuid);
    return true;
  }

  private async send(uuid: string): Promise<void> {
    const { service, leaves = 'with the synchronisation' } = this.options;
    if (leaves !== 'by the screen') {
      await this.savedRecords.send({ table: service.getTableName(), uuid }, leaves);
    }
  }

  /** What a save would write: of a new record all that it has. */
  private changedNames(record: Entity): string[] {
    return this.columns.changed(record, this.uuid ? this.stored() : undefined);
  }

  /**
   * Whether the screen's own input was changed. With `alwaysEdited` that counts even when the record has become
   * read-only meanwhile: the user decides what becomes of his input.
   */
  private hasFurtherInput(): boolean {
    return (this.isEditing() || !!this.options.alwaysEdited) && !!this.options.companions?.input?.isChanged();
  }

  private read(uuid: string): Promise<Entity | null> {
    const { service, relations, showsDeleted } = this.options;
    return service.findOneLocalP({ uuid, ...(showsDeleted ? {} : { deleted_at: null }) }, relations);
  }

  private entity(values: object): Entity {
    return new this.options.service.modelType(values);
  }

  private reset(): void {
    this.opened++;
    this.reading++;
    this.uuid = undefined;
    this.newUuid = crypto.randomUUID();
    this.stored.set(undefined);
    this.cancel();
  }

  /** Names the record in notices and for kept input. A new one is named by the address of its screen. */
  private place(): string {
    return `${this.options.service.getTableName()}.${this.uuid ?? this.location.path()}`;
  }

  private tell(key: string, color: string): void {
    this.utility.presentI18nToast({ key, color });
  }
}

/** Call it where a field of the screen is declared. */
export const recordEditor = <Entity extends SyncableEntity>(options: RecordEditorOptions<Entity>) =>
  new RecordEditor(options);
