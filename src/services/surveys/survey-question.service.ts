import { Injectable } from '@angular/core';
import { SurveyQuestion } from '../../database/entities/surveys/survey-question';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { LOCAL_SURVEYS } from './local-surveys';

/** The questions of the surveys here. */
@Injectable({ providedIn: 'root' })
export class SurveyQuestionService extends BaseRemoteModelService<SurveyQuestion> {
  readonly modelType = SurveyQuestion;
  readonly tableAlias = 'survey_question';
  readonly modelApiPath = 'survey-questions';
  readonly modelStorageKey: string = 'survey-questions';
  protected override readonly isNamedElsewhere = true;

  protected override parents(): ParentRows {
    return { field: 'survey_id', type: 'string', ids: LOCAL_SURVEYS };
  }

  /** In the order in which they are asked, also those that are asked no more; the columns of the section begin with "section_". */
  findSurveyQuestions(surveyId: number): Promise<SurveyQuestion[]> {
    return this.findLocalWhereP(
      {
        condition: 'AND',
        rules: [{ property: 'survey_id', operator: '=', value: surveyId }],
        orderBy: { sort: 'section.sort_order, sort_order' },
      },
      [{ table: 'survey_sections', alias: 'section', property: 'id', joinProperty: 'survey_section_id' }],
    );
  }
}
