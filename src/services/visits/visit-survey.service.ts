import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { VisitSurvey } from '../../database/entities/visits/visit-survey';
import { joinById } from '../../database/where-query';

/** Which surveys belong to which visit. The links come with the surveys. */
@Injectable({ providedIn: 'root' })
export class VisitSurveyService extends BaseLocalModelService<VisitSurvey> {
  readonly modelType = VisitSurvey;
  readonly tableAlias = 'visit_survey';

  /** Those that still exist, each with its survey, whose columns begin with "survey_". */
  getSurveysByVisit(visitId: number): Promise<VisitSurvey[]> {
    const rules = [
      { property: 'visit_id', operator: '=', value: visitId },
      { property: 'survey.uuid', operator: '!=', value: null },
      { property: 'survey.deleted_at', operator: '=', value: null },
    ];
    return this.findLocalWhereP({ condition: 'AND', rules }, joinById('surveys', ['survey']));
  }
}
