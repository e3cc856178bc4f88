import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { VisitSurvey } from '../../database/entities/visits/visit-survey';
import { joinById } from '../../database/where-query';

/** Which surveys belong to which visit. The links come with the surveys. */
@Injectable({ providedIn: 'root' })
export class VisitSurveyService extends BaseLocalModelService<VisitSurvey> {
  readonly modelType = VisitSurvey;
  readonly tableAlias = 'visit_survey';

  /** Each with its survey, whose columns begin with "survey_". */
  getSurveysByVisit(visitId: number): Promise<VisitSurvey[]> {
    return this.findLocalP({ visit_id: visitId }, joinById('surveys', ['survey']));
  }
}
