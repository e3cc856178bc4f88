/*
 * Reads and stores the surfaces of a specification's building parts and works out their
 * maintenance schemes. Reading goes through the building parts: their uuids select the surfaces,
 * which are then handed out to the parts. A scheme is first set on the surface in memory and
 * reaches the database only with a separate call that writes surfaces and specification together.
 * A surface that is still being entered stays outside the database, in the key-value storage,
 * under a key made from its building part.
 */
import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { PaintingSystem } from '../../database/entities/specifications/painting-system';
import { Specification } from '../../database/entities/specifications/specification';
import type { SpecificationBuildingPart } from '../../database/entities/specifications/specification-building-part';
import { SpecificationSurface } from '../../database/entities/specifications/specification-surface';
import { saveTogether } from '../../database/save-records';
import { NOT_DELETED } from '../../database/where-query';
import type { ParentRows } from '../../sync/known-parents';
import { maintenanceScheme } from './maintenance-scheme';
import { SpecificationBuildingPartService } from './specification-building-part.service';
import { WholeRecordService } from './whole-record.service';

export type BuildingPartWithSurfaces = SpecificationBuildingPart & { surfaces: SpecificationSurface[] };

type OfBuildingPart = Pick<SpecificationSurface, 'specification_building_part_uuid'>;

/** The surfaces of the building parts. Their pre-treatments, filter choices and photos go with them. */
@Injectable({ providedIn: 'root' })
export class SpecificationSurfaceService extends WholeRecordService<SpecificationSurface> {
  private readonly buildingParts = inject(SpecificationBuildingPartService);

  readonly modelType = SpecificationSurface;
  readonly tableAlias = 'specification_surface';
  readonly modelApiPath = 'specification-surfaces';
  readonly modelStorageKey = 'specification-surface';

  protected override parents(): ParentRows {
    // Surfaces refer to their building part by uuid, so the uuid is selected as `id` and compared
    // as a string. Parts marked as deleted do not count as parents.
    return {
      field: 'specification_building_part_uuid',
      type: 'string',
      ids: 'SELECT uuid AS id FROM specification_building_part WHERE deleted_at IS NULL',
    };
  }

  /** The building parts of a specification in the catalogue's order, each with its surfaces. */
  async getSpecificationBuildingPartSurfaces(specificationId: number): Promise<BuildingPartWithSurfaces[]> {
    const parts = await this.buildingParts.getSpecificationBuildingParts(specificationId);
    const uuids = parts.map(({ uuid }) => uuid);
    const surfaces = await this.findLocalWhereP({
      condition: 'AND',
      rules: [
        { property: 'specification_building_part_uuid', operator: 'in', type: 'string', value: uuids },
        NOT_DELETED,
      ],
    });
    // Oldest first. A surface without a date counts as '' and comes before the dated ones; with
    // equal dates the lower id comes first, and no id counts as 0.
    surfaces.sort((a, b) => (a.created_at ?? '').localeCompare(b.created_at ?? '') || (a.id ?? 0) - (b.id ?? 0));
    return parts.map((part) => {
      const own = surfaces.filter((surface) => surface.specification_building_part_uuid === part.uuid);
      // Adds the list to the part objects themselves, so they keep their class and methods. A part
      // without surfaces gets an empty list.
      return Object.assign(part, { surfaces: own });
    });
  }

  /**
   * Sets the maintenance schemes that follow from the painting systems of a surface, without saving it. Where the
   * catalogue does not have a system, its scheme stays.
   */
  async createMaintenanceScheme(specification: Specification, surface: SpecificationSurface): Promise<void> {
    const { painting_system_id, alternative_painting_system_id } = surface;
    // A null from `scheme` leaves the old value, which also happens when no painting system is
    // chosen.
    surface.maintenance_years = (await this.scheme(specification, painting_system_id)) ?? surface.maintenance_years;
    const alternative = await this.scheme(specification, alternative_painting_system_id);
    surface.alternative_maintenance_years = alternative ?? surface.alternative_maintenance_years;
  }

  /** Stores changed schemes together with the years of their specification, so that they never disagree. */
  async saveSchemes(surfaces: object[], specification: object): Promise<void> {
    const [, saved] = await saveTogether(this.databaseService, [
      { type: Specification, records: [specification] },
      { type: SpecificationSurface, records: surfaces },
    ]);
    // Only the surfaces written are announced from here; the first result, that of the
    // specification, is skipped.
    if (saved.length) this.notifyUpdatedData(saved);
  }

  /** Keeps a new surface that nobody has saved yet, one for each building part. */
  storeTemporarySurface(surface: SpecificationSurface): Promise<void> {
    // Stores a plain copy under the part's key, so a second surface for the same part replaces the
    // first. `getTemporarySurface` makes a class instance of it again.
    return this.storage.set(temporaryKey(surface), { ...surface });
  }

  async getTemporarySurface(of: OfBuildingPart): Promise<SpecificationSurface | null> {
    const surface = await this.storage.get<object>(temporaryKey(of));
    return surface && new SpecificationSurface(surface);
  }

  removeTemporarySurface(of: OfBuildingPart): Promise<void> {
    return this.storage.remove(temporaryKey(of));
  }

  private async scheme(specification: Specification, id: number | null): Promise<string | null> {
    const systems = this.databaseService.getRepository(PaintingSystem);
    const system = id ? await systems.findOne({ id }) : null;
    // The first four characters of the local date are the year: '2024-06-01' gives 2024.
    const thisYear = Number(DateTimeHelper.localSqlDateString().slice(0, 4));
    return system && maintenanceScheme(specification, system, thisYear);
  }
}

const temporaryKey = (of: OfBuildingPart) => `${of.specification_building_part_uuid}.surface.tmp`;
