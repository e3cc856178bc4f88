/*
 * Writes one surface together with its new pre-treatments, its filter options and, for a first
 * surface, the version of its specification. The save method hands saveWorkedOut a callback that
 * reads what the device has stored, works out the records for four tables from it and adds the
 * deletions of filter rows. Private helpers supply the building part, the maintenance schemes and
 * the filter rows, and write nothing themselves. Once the write is through, the views are told
 * which rows changed, and the caller learns whether the version was among them.
 */
import { inject, Injectable } from '@angular/core';
import { DatabaseService } from '../../database/database.service';
import { Specification, SpecificationSystemSet } from '../../database/entities/specifications/specification';
import { SpecificationSurface } from '../../database/entities/specifications/specification-surface';
import { SpecificationSurfaceFilter } from '../../database/entities/specifications/specification-surface-filter';
import { SpecificationSurfacePreTreatment } from '../../database/entities/specifications/specification-surface-pre-treatment';
import { LocalTable } from '../../database/local-table';
import { saveWorkedOut } from '../../database/save-records';
import { ViewUpdateService } from '../../database/view-update.service';
import { freeUuid, sharedUuid } from './shared-uuid';
import { SpecificationBuildingPartService } from './specification-building-part.service';
import { SpecificationSurfacePreTreatmentService } from './specification-surface-pre-treatment.service';
import { SpecificationSurfaceService } from './specification-surface.service';

/** What is saved of a surface at once. */
export interface SurfaceChanges {
  /** Its changed columns, of a new one all. */
  surface: { uuid: string };
  /** New ones. */
  preTreatments: readonly SpecificationSurfacePreTreatment[];
  /** By which its painting system was picked. Without a new pick those before stay. */
  filterOptions?: readonly number[];
}

/** Saves surfaces with what was chosen for them. */
@Injectable({ providedIn: 'root' })
export class SurfaceSavingService {
  private readonly buildingParts = inject(SpecificationBuildingPartService);
  private readonly database = inject(DatabaseService);
  private readonly preTreatments = inject(SpecificationSurfacePreTreatmentService);
  private readonly surfaces = inject(SpecificationSurfaceService);
  private readonly updates = inject(ViewUpdateService);

  /**
   * Stores everything or nothing. The first surface gives a specification its version: true when that was written, too.
   */
  async save(specification: Specification, changes: SurfaceChanges): Promise<boolean> {
    const { preTreatments } = changes;
    const { uuid: specification_surface_uuid } = changes.surface;
    // The results come in the order of the tables below: the skipped places are the surface and
    // its filter rows. Whoever reorders the tables must reorder these names, too.
    const [, treatments, , specifications] = await saveWorkedOut(this.database, async () => {
      const stored = await this.surfaces.findOneLocalP({ uuid: specification_surface_uuid });
      // The surface was deleted meanwhile. Its changed columns alone would make a new one without a building part.
      if (!stored && !('specification_building_part_uuid' in changes.surface)) {
        // Thrown before the callback returns any records, so the save rejects with nothing handed
        // over for writing.
        throw new Error(`Surface ${specification_surface_uuid} was removed while it was saved`);
      }
      // Later spreads win. The current building part replaces the one in the changes, and a newly
      // derived scheme replaces a scheme that came with them. Without a derived one, the scheme in
      // the changes stays.
      const surface = {
        ...changes.surface,
        ...(!stored && (await this.currentPart(changes.surface))),
        ...(await this.newSchemes(specification, stored, changes.surface)),
      };
      const { statements, added } = await this.filters(changes);
      // The loose comparison takes null and undefined alike. The record below carries only uuid
      // and version, so other edits on the passed specification are not stored along with it.
      const isFirst = !stored && specification.version == null;
      return {
        statements,
        tables: [
          { type: SpecificationSurface, records: [surface] },
          {
            type: SpecificationSurfacePreTreatment,
            records: await this.preTreatments.toStore(specification_surface_uuid, preTreatments),
          },
          { type: SpecificationSurfaceFilter, records: added },
          {
            type: Specification,
            records: isFirst ? [{ uuid: specification.uuid, version: SpecificationSystemSet.PS2 }] : [],
          },
        ],
      };
    });
    // The specifications key is left out unless a version was written: a length of 0 spreads to
    // nothing.
    this.updates.wrote({
      specification_surface_pre_treatment: treatments.map(({ uuid }) => uuid),
      ...(specifications.length && { specifications: [specification.uuid] }),
    });
    return specifications.length > 0;
  }

  /**
   * Asked only for a surface that is not stored yet. A missing part is passed on as it is, without
   * a lookup.
   */
  private async currentPart({ specification_building_part_uuid: part }: Partial<SpecificationSurface>) {
    return { specification_building_part_uuid: part && (await this.buildingParts.currentUuid(part)) };
  }

  /** Only a new painting system brings a new scheme: any other change would wipe what was set by hand. */
  private async newSchemes(
    specification: Specification,
    stored: SpecificationSurface | null,
    changes: object,
  ): Promise<Partial<SpecificationSurface>> {
    // Stored columns lie under the changed ones, so a change that doesn't mention a painting
    // system compares as equal to the stored one.
    const after = new SpecificationSurface({ ...stored, ...changes });
    const { painting_system_id: system, alternative_painting_system_id: alternative } = after;
    // The same system counts as kept only if it already has a scheme. With system 1 and a scheme
    // stored, sending 1 again keeps it and sending 2 derives a new one; with system 1 and no
    // scheme, sending 1 derives one.
    const isKept = system === stored?.painting_system_id && stored?.maintenance_years;
    const isAlternativeKept =
      alternative === stored?.alternative_painting_system_id && stored?.alternative_maintenance_years;
    // A throwaway surface that names only the systems in need of a scheme. createMaintenanceScheme
    // fills in its columns, which are read right after, so the call has to be awaited first.
    const derived = new SpecificationSurface({
      painting_system_id: isKept ? null : system,
      alternative_painting_system_id: isAlternativeKept ? null : alternative,
    });
    await this.surfaces.createMaintenanceScheme(specification, derived);
    const { maintenance_years, alternative_maintenance_years } = derived;
    // Empty columns are left out, as they would otherwise overwrite a kept scheme when spread into
    // the record.
    return {
      ...(maintenance_years && { maintenance_years }),
      ...(alternative_maintenance_years && { alternative_maintenance_years }),
    };
  }

  /**
   * Compares the complete new choice with the stored rows: with 1 and 4 stored and 4 and 5 chosen,
   * 1 is deleted, 5 is added and 4 is left alone. An empty list deletes them all, while a missing
   * one touches nothing.
   */
  private async filters({ surface, filterOptions }: SurfaceChanges) {
    if (!filterOptions) return { statements: [], added: [] };
    const table = new LocalTable(this.database, SpecificationSurfaceFilter, 't');
    const { uuid: specification_surface_uuid } = surface;
    // Deleted rows are needed here as well: they don't count as chosen, but freeUuid must see them
    // to avoid their uuids.
    const rows = await table.find({ specification_surface_uuid });
    const stored = rows.filter((row) => !row.deleted_at);
    const known = new Set(stored.map((row) => row.painting_system_filter_option_id));
    const gone = stored.filter((row) => !filterOptions.includes(row.painting_system_filter_option_id!));
    return {
      statements: gone.length ? table.deletion(gone.map(({ uuid }) => uuid)) : [],
      added: filterOptions
        .filter((id) => !known.has(id))
        .map((painting_system_filter_option_id) => ({
          // Negative, since the pre-treatments of the surface get their uuids from the positive numbers.
          uuid: freeUuid(sharedUuid(specification_surface_uuid, -painting_system_filter_option_id), rows),
          specification_surface_uuid,
          painting_system_filter_option_id,
        })),
    };
  }
}
