import { Injectable } from '@angular/core';
import { VisitPlanTemplate } from '../../database/entities/visits/visit-plan-template';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';

/** Weeks of store visits from which plans are made. */
@Injectable({ providedIn: 'root' })
export class VisitPlanTemplateService extends BaseRemoteModelService<VisitPlanTemplate> {
  readonly modelType = VisitPlanTemplate;
  readonly tableAlias = 'visit_plan_template';
  readonly modelApiPath = 'visit-plan-templates';
  readonly modelStorageKey = 'visit-plan-templates';
}
