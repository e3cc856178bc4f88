import { computed, DestroyRef, inject, linkedSignal, signal, untracked } from '@angular/core';
import { UtilityService } from '../../../core/utility.service';
import { schemeIn, type SpecificationSurface } from '../../../database/entities/specifications/specification-surface';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { SpecificationSurfaceService } from '../../../services/specifications/specification-surface.service';
import { liveRead } from '../../../shared/lists/live-read';
import { keepInput } from '../../../shared/pages/kept-input';
import { UnsavedInputService, type OpenForm } from '../../../shared/pages/unsaved-input.service';
import { currentDay } from '../../../shared/ui/current-day';
import { OpenSpecification } from '../open-specification';
import { changedScheme, type SchemeYears } from './changed-scheme';

/** Years that a specification without own ones shows after the first. */
const COUNT = 20;
/** How many years a scheme can be moved on at once. */
const MOVES = 4;
export const SCHEMES = ['maintenance_years', 'alternative_maintenance_years'] as const;
export type SchemeName = (typeof SCHEMES)[number];

interface Edits {
  years: Partial<SchemeYears>;
  /** By surface and scheme, then by the place of the year. */
  marks: ReadonlyMap<string, ReadonlyMap<number, string>>;
}
const NONE: Edits = { years: {}, marks: new Map() };

/** The maintenance schemes of all surfaces of the open specification, which are edited and saved together. */
export class SchemeEdits implements OpenForm {
  private readonly open = inject(OpenSpecification);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly surfaces = inject(SpecificationSurfaceService);
  private readonly today = currentDay();
  private readonly utility = inject(UtilityService);
  private readonly edits = signal(NONE);
  private readonly editing = signal(false);
  private readonly saving = signal(false);
  private readonly id = computed(() => this.open.specification()?.id);

  readonly isSaving = this.saving.asReadonly();
  readonly isEditing = computed(() => this.editing() && !this.open.isContentLocked());
  readonly stored = liveRead({
    read: async () => {
      const id = this.id();
      // The specification itself is still being read.
      if (id === undefined) return null;
      return id ? this.surfaces.getSpecificationBuildingPartSurfaces(id) : [];
    },
    isReady: this.open.isRead,
    tables: ['building_parts', 'specification_building_part', 'specification_surfaces'],
  });

  private readonly thisYear = computed(() => Number(this.today().slice(0, 4)));
  private readonly markedYears = computed(() =>
    (this.stored.value() ?? [])
      .flatMap(({ surfaces }) => surfaces.flatMap((surface) => SCHEMES.map((name) => schemeIn(surface[name]))))
      .flatMap((scheme) => Object.keys(scheme ?? {}).map(Number))
      .filter(Boolean),
  );
  /** Without a first year of its own, a specification goes on with the one in which its schemes were made. */
  readonly storedYears = computed<SchemeYears>(() => {
    const { maintenance_start_year, maintenance_number_of_years } = this.open.specification() ?? {};
    const start = maintenance_start_year || Math.min(this.thisYear(), ...this.markedYears());
    return { start, count: maintenance_number_of_years || COUNT };
  });
  /**
   * From when to when a scheme can begin, as it was when the screen was opened: the first year can still be chosen after a
   * later one was saved. Old schemes of a specification without a first year of its own can begin anew today.
   */
  readonly startYears = linkedSignal({
    source: computed(() => this.open.specification()?.uuid),
    computation: () =>
      untracked(() => {
        const { start } = this.storedYears();
        const hasOwn = !!this.open.specification()?.maintenance_start_year;
        return { first: start, last: (hasOwn ? start : this.thisYear()) + MOVES };
      }),
  });
  readonly years = computed<SchemeYears>(() => ({ ...this.storedYears(), ...this.edits().years }));
  private readonly changedYears = computed(() => {
    const [before, now] = [this.storedYears(), this.years()];
    return {
      ...(now.start !== before.start && { maintenance_start_year: now.start }),
      ...(now.count !== before.count && { maintenance_number_of_years: now.count }),
    };
  });
  private readonly changedSurfaces = computed(() =>
    (this.stored.value() ?? [])
      .flatMap(({ surfaces }) => surfaces)
      .flatMap((surface) => {
        const changed = SCHEMES.filter((name) => this.scheme(surface, name) !== surface[name]);
        if (!changed.length) return [];
        return { uuid: surface.uuid, ...Object.fromEntries(changed.map((name) => [name, this.scheme(surface, name)])) };
      }),
  );
  readonly isChanged = computed(() => Object.keys(this.changedYears()).length > 0 || this.changedSurfaces().length > 0);

  constructor() {
    inject(UnsavedInputService).watch(this, inject(DestroyRef));
    keepInput({
      name: () => (this.stored.value()?.length ? this.open.specification()?.uuid : undefined),
      isChanged: this.isChanged,
      typed: this.edits,
      isReady: () => !this.open.isContentLocked(),
      restore: (edits) => {
        if (!this.isChanged()) this.edits.set(edits);
        this.editing.set(this.isChanged());
      },
    });
  }

  /** With what was changed. */
  scheme(surface: SpecificationSurface, name: SchemeName): string | null {
    const marks = this.edits().marks.get(surface.uuid + name);
    return changedScheme(surface[name], { before: this.storedYears(), now: this.years(), marks });
  }

  edit(): void {
    this.editing.set(true);
  }

  cancel(): void {
    this.edits.set(NONE);
    this.editing.set(false);
  }

  setYears(years: Partial<SchemeYears>): void {
    this.edits.update((edits) => ({ ...edits, years: { ...edits.years, ...years } }));
  }

  mark({ uuid }: SpecificationSurface, name: SchemeName, place: number, mark: string): void {
    this.edits.update(({ years, marks }) => {
      const own = new Map(marks.get(uuid + name)).set(place, mark);
      return { years, marks: new Map(marks).set(uuid + name, own) };
    });
  }

  /** Writes and sends only the surfaces that have changed, and of the specification nothing but the years. */
  async save(): Promise<void> {
    if (this.saving()) return;
    this.saving.set(true);
    try {
      if (!(await this.open.mayChangeContent())) return;
      // What was deleted meanwhile must not be stored anew.
      await this.stored.reload();
      const [years, surfaces] = [this.changedYears(), this.changedSurfaces()];
      if (Object.keys(years).length) {
        const write = (specification: object) => this.surfaces.saveSchemes(surfaces, specification);
        if (!(await this.open.editor.store(years, write))) return;
      } else if (surfaces.length) await this.surfaces.upsertLocalP(surfaces);
      const records = surfaces.map(({ uuid }) => ({ table: 'specification_surfaces', uuid }));
      await Promise.all([this.stored.reload(), this.savedRecords.send(records, 'at once')]);
      this.cancel();
      this.utility.presentI18nToast({
        key: 'maintenanceScheme.message.info.savedSucceed',
        color: 'success',
        ends: [this],
      });
    } catch (error) {
      void this.utility.handleError(error, 'maintenance-scheme', undefined, this);
    } finally {
      this.saving.set(false);
    }
  }
}
