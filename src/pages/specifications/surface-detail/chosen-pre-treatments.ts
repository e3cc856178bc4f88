import { computed, inject, signal } from '@angular/core';
import { UtilityService } from '../../../core/utility.service';
import { WriteLock } from '../../../database/connection';
import type { PreTreatment } from '../../../database/entities/specifications/pre-treatment';
import { SpecificationSurfacePreTreatment } from '../../../database/entities/specifications/specification-surface-pre-treatment';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { rowToTakeBack } from '../../../services/specifications/row-to-take-back';
import {
  inOrder,
  SpecificationSurfacePreTreatmentService,
} from '../../../services/specifications/specification-surface-pre-treatment.service';
import { liveRead } from '../../../shared/lists/live-read';
import { OpenSpecification } from '../open-specification';

const TABLE = 'specification_surface_pre_treatment';

export type PreTreatmentText = Pick<SpecificationSurfacePreTreatment, 'uuid'> &
  Partial<Pick<SpecificationSurfacePreTreatment, 'name' | 'description'>>;

/**
 * The pre-treatments of one surface. Stored ones are restored, removed and rewritten at once; new ones wait until the
 * surface is saved. For field initialisers.
 */
export class ChosenPreTreatments {
  private readonly changes = new WriteLock();
  private readonly open = inject(OpenSpecification);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly service = inject(SpecificationSurfacePreTreatmentService);
  private readonly utility = inject(UtilityService);
  private readonly stored = liveRead({
    read: async () => {
      const uuid = this.surface();
      return uuid ? this.service.getSpecificationSurfacePreTreatments([uuid]) : [];
    },
    tables: [TABLE, 'pre_treatments'],
  });

  /** New ones. */
  readonly added = signal<readonly SpecificationSurfacePreTreatment[]>([]);
  /** What another device has chosen as well may come before the new one is stored. */
  readonly rows = computed(() => {
    const added = this.added();
    const stored = (this.stored.value() ?? []).filter((row) => added.every(({ uuid }) => uuid !== row.uuid));
    return [...stored, ...added].sort(inOrder);
  });

  constructor(private readonly surface: () => string | undefined) {}

  /** Taps follow each other quickly: each gets its turn, and a second one on the same finds it chosen. */
  choose(preTreatment: PreTreatment): Promise<void> {
    return this.changes.run(async () => {
      const { id: pre_treatment_id } = preTreatment;
      if (this.rows().some((row) => row.pre_treatment_id === pre_treatment_id)) return;
      const link = { specification_surface_uuid: this.surface()!, pre_treatment_id };
      const before = rowToTakeBack(await this.service.findLocalP(link));
      if (before) {
        if (await this.open.mayChangeContent()) await this.store([{ uuid: before.uuid, deleted_at: null }]);
        return;
      }
      const row = await this.service.copyFor(this.surface()!, preTreatment);
      this.added.update((rows) => [...rows, row]);
    });
  }

  remove(row: SpecificationSurfacePreTreatment): Promise<void> {
    return this.changes.run(async () => {
      if (this.added().includes(row)) return this.added.update((rows) => rows.filter((other) => other !== row));
      if (!(await this.open.mayChangeContent())) return;
      await this.service.deleteP(row);
      await this.sendStored([row]);
    });
  }

  /** False when the specification was locked or one of them was removed meanwhile, of which the user has been told. */
  async rewrite(texts: readonly PreTreatmentText[]): Promise<boolean> {
    const textOf = new Map(texts.map((text) => [text.uuid, text]));
    const isNew = ({ uuid }: PreTreatmentText) => this.added().some((row) => row.uuid === uuid);
    const stored = texts.filter((text) => !isNew(text));
    if (stored.length) {
      if (!(await this.open.mayChangeContent())) return false;
      if (!(await this.store(stored))) return false;
    }
    this.added.update((rows) =>
      rows.map((row) => new SpecificationSurfacePreTreatment({ ...row, ...textOf.get(row.uuid) })),
    );
    return true;
  }

  /** Whether all of them are still there: what was removed meanwhile must not be stored anew. */
  private async store(
    rows: readonly (Partial<SpecificationSurfacePreTreatment> & { uuid: string })[],
  ): Promise<boolean> {
    const found = await Promise.all(rows.map(({ uuid, ...changes }) => this.service.updateLocal(uuid, changes)));
    await this.sendStored(rows.filter((_, place) => found[place]));
    const areThere = found.every(Boolean);
    if (!areThere) this.utility.presentI18nToast({ key: 'records.removed', color: 'danger' });
    return areThere;
  }

  private async sendStored(rows: readonly { uuid: string }[]): Promise<void> {
    const records = rows.map(({ uuid }) => ({ table: TABLE, uuid }));
    await Promise.all([this.stored.reload(), this.savedRecords.send(records, 'at once')]);
  }
}
