import { Injectable } from '@angular/core';
import { LOCAL_STORE_SURVEYS } from './local-surveys';
import { SurveyResponseService } from './survey-response.service';

/** The same for store surveys. */
@Injectable({ providedIn: 'root' })
export class StoreSurveyResponseService extends SurveyResponseService {
  override readonly modelStorageKey = 'store-survey-responses';
  protected override readonly surveys = LOCAL_STORE_SURVEYS;
}
