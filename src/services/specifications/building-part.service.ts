/*
 * Reads building parts from the local database; the base class runs the queries, and this class
 * gives it the entity, the alias and one selection.
 */
import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { BuildingPart } from '../../database/entities/specifications/building-part';
import { NOT_DELETED } from '../../database/where-query';

/** The building parts that the catalogue knows. */
@Injectable({ providedIn: 'root' })
export class BuildingPartService extends BaseLocalModelService<BuildingPart> {
  readonly modelType = BuildingPart;
  readonly tableAlias = 'building_part';

  /** Those of a system set, in their order. */
  getBuildingParts(systemSetId: number | null): Promise<BuildingPart[]> {
    // Parts that are marked as deleted are left out, and the weight column decides the order.
    return this.findLocalWhereP({
      condition: 'AND',
      rules: [{ property: 'system_set_id', operator: '=', value: systemSetId }, NOT_DELETED],
      orderBy: { sort: 'weight' },
    });
  }
}
