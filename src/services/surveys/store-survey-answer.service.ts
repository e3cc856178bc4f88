import { Injectable } from '@angular/core';
import { LOCAL_STORE_SURVEYS } from './local-surveys';
import { SurveyAnswerService } from './survey-answer.service';

/** The answers to store surveys, in the same table as all others. */
@Injectable({ providedIn: 'root' })
export class StoreSurveyAnswerService extends SurveyAnswerService {
  override readonly modelStorageKey = 'store-survey-answers';
  protected override readonly surveys = LOCAL_STORE_SURVEYS;
}
