import { Injectable } from '@angular/core';
import type { ParentRows } from '../../sync/known-parents';
import { LOCAL_STORE_SURVEYS } from './local-surveys';
import { SurveyQuestionService } from './survey-question.service';

@Injectable({ providedIn: 'root' })
export class StoreSurveyQuestionService extends SurveyQuestionService {
  override readonly modelStorageKey = 'store-survey-questions';

  protected override parents(): ParentRows {
    return { ...super.parents(), ids: LOCAL_STORE_SURVEYS };
  }
}
