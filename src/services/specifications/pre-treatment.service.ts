import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { PreTreatment } from '../../database/entities/specifications/pre-treatment';
import { byCodeAndName } from './by-code-and-name';

/** The pre-treatments of the catalogue. */
@Injectable({ providedIn: 'root' })
export class PreTreatmentService extends BaseLocalModelService<PreTreatment> {
  readonly modelType = PreTreatment;
  readonly tableAlias = 'pre_treatment';

  /** The active ones that are offered for a building part, by code and name. */
  async getPreTreatments(buildingPartId: number): Promise<PreTreatment[]> {
    const sql =
      'deleted_at IS NULL AND active = 1 AND id IN (SELECT pre_treatment_id FROM building_part_pre_treatment ' +
      'AS link WHERE link.building_part_id = ? AND link.deleted_at IS NULL)';
    return (await this.findLocalP({ sql, values: [buildingPartId] })).sort(byCodeAndName);
  }
}
