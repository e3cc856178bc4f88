import { computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { UtilityService } from '../../../core/utility.service';
import type { SpecificationSection } from '../../../database/entities/specifications/specification-section';
import { ViewUpdateService, type RenewedRow } from '../../../database/view-update.service';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { SpecificationSectionService } from '../../../services/specifications/specification-section.service';
import { liveRead } from '../../../shared/lists/live-read';
import { keepInput } from '../../../shared/pages/kept-input';
import { joinedEdits, overtakenEdits, valuesOf } from '../../../shared/pages/overtaken-edits';
import { UnsavedInputService, type OpenForm } from '../../../shared/pages/unsaved-input.service';
import { NewerTexts, type TypedTexts } from '../newer-texts.service';
import { OpenSpecification } from '../open-specification';

type Text = Partial<Pick<SpecificationSection, 'name' | 'description'>>;
type Texts = ReadonlyMap<string, Text>;

/** As it is kept for the case that the system ends the app. */
interface KeptTexts {
  edits: Texts;
  begun?: Texts;
  order: readonly string[];
}

/**
 * The texts of one group of the open specification, which are edited and put in order together. What is typed and moved
 * is kept apart from the stored rows, since these may change meanwhile.
 */
export class GroupTexts implements OpenForm {
  private readonly newer = inject(NewerTexts);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly sections = inject(SpecificationSectionService);
  private readonly specification = inject(OpenSpecification);
  private readonly utility = inject(UtilityService);
  private readonly edits = signal<Texts>(new Map());
  /** What was stored in place of the edits when the user began them. */
  private readonly begun = signal<Texts>(new Map());
  private readonly order = signal<readonly string[]>([]);
  private readonly editing = signal(false);
  private readonly saving = signal(false);
  /** Rows that are still shown under the uuid that they had before. */
  private renewed: RenewedRow[] = [];

  readonly isEditing = this.editing.asReadonly();
  readonly isSaving = this.saving.asReadonly();
  readonly stored = liveRead({
    read: () => this.read(),
    isReady: () => this.specification.isRead() && this.groupId() !== undefined,
    tables: ['specification_section', 'sections'],
  });
  /** With what was typed, in the order that the user made. What was added meanwhile stands at the end. */
  readonly rows = computed(() => {
    const order = this.order();
    const place = ({ uuid }: SpecificationSection) => (order.includes(uuid) ? order.indexOf(uuid) : order.length);
    return (this.stored.value() ?? [])
      .map((row) => (this.edits().has(row.uuid) ? Object.assign({}, row, this.edits().get(row.uuid)) : row))
      .sort((a, b) => place(a) - place(b));
  });
  readonly isChanged = computed(() => {
    const stored = this.stored.value() ?? [];
    const isSame = ({ uuid, name, description }: SpecificationSection, place: number) =>
      stored[place].uuid === uuid && stored[place].name === name && stored[place].description === description;
    return !this.rows().every(isSame);
  });

  /** For each row, which of its edits stand over a text that was stored meanwhile, by a colleague or another device. */
  readonly editors = computed(() => {
    const editorOf = (row: SpecificationSection) => {
      const [edits, begun] = [this.edits(), this.begun()].map(
        (texts) => new Map(Object.entries(texts.get(row.uuid) ?? {})),
      );
      const overtaken = new Set(overtakenEdits(edits, begun, row));
      return {
        storedRecord: () => row,
        overtaken: () => overtaken,
        toSave: () => Object.fromEntries(joinedEdits(edits, begun, row)),
        merge: (text: Text) => this.change(row.uuid, text),
      };
    };
    return new Map(this.stored.value()?.map((row) => [row.uuid, editorOf(row)]));
  });

  /** The id is undefined as long as the group is not read. */
  constructor(private readonly groupId: () => number | null | undefined) {
    inject(UnsavedInputService).watch(this, inject(DestroyRef));
    inject(ViewUpdateService)
      .renewed$.pipe(takeUntilDestroyed())
      .subscribe((row) => this.renewed.push(row));
    keepInput<KeptTexts>({
      name: () =>
        this.stored.value()?.length ? `${this.specification.specification()?.uuid} ${this.groupId()}` : undefined,
      isChanged: this.isChanged,
      typed: () => ({ edits: this.edits(), begun: this.begun(), order: this.order() }),
      isReady: () => !this.specification.isContentLocked(),
      restore: ({ edits, begun = new Map(), order }) => {
        this.begun.update((newer) => new Map([...begun, ...newer]));
        this.edits.update((newer) => new Map([...edits, ...newer]));
        if (!this.order().length) this.order.set(order);
        this.editing.set(this.isChanged());
      },
    });
  }

  isOvertaken(uuid: string): boolean {
    return !!this.editors().get(uuid)?.overtaken().size;
  }

  edit(): void {
    this.editing.set(true);
  }

  cancel(): void {
    this.edits.set(new Map());
    this.begun.set(new Map());
    this.order.set([]);
    this.editing.set(false);
  }

  change(uuid: string, text: Text): void {
    const row = this.stored.value()?.find((row) => row.uuid === uuid);
    const before = Object.fromEntries(valuesOf(row, Object.keys(text)));
    this.begun.update((begun) => new Map(begun).set(uuid, { ...before, ...begun.get(uuid) }));
    this.edits.update((edits) => new Map(edits).set(uuid, { ...edits.get(uuid), ...text }));
    this.newer.lookSoon(this.typed());
  }

  reorder(rows: readonly SpecificationSection[]): void {
    this.order.set(rows.map(({ uuid }) => uuid));
  }

  /** Numbers all of them anew. What is typed while it runs waits for the next save. */
  async save(): Promise<void> {
    if (this.saving()) return;
    this.saving.set(true);
    try {
      if (await this.newer.areThere(this.typed())) return await this.stored.reload();
      if (!(await this.specification.mayChangeContent())) return;
      // What was deleted meanwhile must not be stored anew.
      await this.stored.reload();
      const [edits, order] = [this.edits(), this.order()];
      const rows = this.rows().map(({ uuid }, place) => ({
        ...{ uuid, weight: place + 1 },
        ...this.editors().get(uuid)!.toSave(),
      }));
      await this.sections.upsertLocalP(rows);
      const records = rows.map(({ uuid }) => ({ table: 'specification_section', uuid }));
      await Promise.all([this.stored.reload(), this.savedRecords.send(records, 'at once')]);
      this.settle(edits, order);
      this.utility.presentI18nToast({
        key: 'sections.message.info.sectionsSavedSucceed',
        color: 'success',
        ends: [this],
      });
    } catch (error) {
      void this.utility.handleError(error, 'section-group', undefined, this);
    } finally {
      this.saving.set(false);
    }
  }

  private typed(): TypedTexts[] {
    return (this.stored.value() ?? []).flatMap((shown) => {
      const text = this.edits().get(shown.uuid);
      return text ? [{ shown, typed: new Map(Object.entries(text)) }] : [];
    });
  }

  /** These are stored. Only what was typed and moved since then is still to be saved. */
  private settle(edits: Texts, order: readonly string[]): void {
    if (this.edits() === edits && this.order() === order) return this.cancel();
    this.begun.update((begun) => new Map([...begun].map(([uuid, text]) => [uuid, { ...text, ...edits.get(uuid) }])));
    this.edits.update((newer) => new Map([...newer].filter(([uuid, text]) => edits.get(uuid) !== text)));
  }

  private async read(): Promise<SpecificationSection[]> {
    const specificationId = this.specification.specification()?.id;
    const sectionGroupId = this.groupId();
    if (!specificationId || !sectionGroupId) return [];
    const rows = await this.sections.getSelectedSections({ specificationId, sectionGroupId });
    this.follow(rows);
    return rows;
  }

  /** What was typed and moved stays with its row when that comes under another uuid. */
  private follow(rows: readonly SpecificationSection[]): void {
    for (const row of this.renewed.filter(({ now }) => rows.some(({ uuid }) => uuid === now))) {
      const uuidNow = (uuid: string) => (uuid === row.before ? row.now : uuid);
      this.renewed = this.renewed.filter((other) => other !== row);
      for (const texts of [this.edits, this.begun])
        texts.update((before) => new Map([...before].map(([uuid, text]) => [uuidNow(uuid), text])));
      this.order.update((order) => order.map(uuidNow));
    }
  }
}
