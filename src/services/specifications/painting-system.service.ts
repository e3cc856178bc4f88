import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { PaintingSystem } from '../../database/entities/specifications/painting-system';

/** The painting systems of the catalogue. */
@Injectable({ providedIn: 'root' })
export class PaintingSystemService extends BaseLocalModelService<PaintingSystem> {
  readonly modelType = PaintingSystem;
  readonly tableAlias = 'painting_system';

  /** The active ones that are offered for a building part, in their order. */
  async getPaintingSystems(buildingPartId: number): Promise<PaintingSystem[]> {
    const sql =
      'deleted_at IS NULL AND active = 1 AND id IN (SELECT painting_system_id FROM building_part_painting_system ' +
      'AS link WHERE link.building_part_id = ? AND link.deleted_at IS NULL)';
    const systems = await this.findLocalP({ sql, values: [buildingPartId] });
    return systems.sort((a, b) => (a.sort_order ?? 0) - (b.sort_order ?? 0));
  }
}
