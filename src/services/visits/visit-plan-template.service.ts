import { Injectable } from '@angular/core';
import { columnValues } from '../../database/connection';
import { VisitPlanTemplate } from '../../database/entities/visits/visit-plan-template';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';

/** Weeks of store visits from which plans are made. */
@Injectable({ providedIn: 'root' })
export class VisitPlanTemplateService extends BaseRemoteModelService<VisitPlanTemplate> {
  readonly modelType = VisitPlanTemplate;
  readonly tableAlias = 'visit_plan_template';
  readonly modelApiPath = 'visit-plan-templates';
  readonly modelStorageKey = 'visit-plan-templates';
  protected override readonly findsGone = 'by ids';

  /** The templates with a store on one of the weekdays at least. */
  uuidsWithStoresOn(weekdays: readonly number[]): Promise<string[]> {
    const days = "json_each(iif(json_valid(details), details, '[]')) AS day";
    const sql =
      `SELECT uuid FROM visit_plan_templates WHERE EXISTS (SELECT 1 FROM ${days} ` +
      "WHERE day.value->>'weekday' IN (SELECT value FROM json_each(?)) " +
      "AND json_array_length(day.value, '$.account_ids') > 0)";
    return columnValues<string>(this.databaseService, { sql, values: [JSON.stringify(weekdays)] });
  }
}
