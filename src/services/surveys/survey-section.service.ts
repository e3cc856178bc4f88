import { Injectable } from '@angular/core';
import { SurveySection } from '../../database/entities/surveys/survey-section';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { LOCAL_STORE_SURVEYS } from './local-surveys';

/** The titled groups of questions, which only store surveys have. */
@Injectable({ providedIn: 'root' })
export class SurveySectionService extends BaseRemoteModelService<SurveySection> {
  readonly modelType = SurveySection;
  readonly tableAlias = 'survey_section';
  readonly modelApiPath = 'survey-sections';
  readonly modelStorageKey = 'survey-sections';

  protected override parents(): ParentRows {
    return { field: 'survey_id', ids: LOCAL_STORE_SURVEYS };
  }
}
