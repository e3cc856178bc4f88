import { Injectable } from '@angular/core';
import { LOCAL_STORE_SURVEYS } from './local-surveys';
import { SurveyResponseService } from './survey-response.service';

/** The user's fillings-in of store surveys, in the same table as all others. */
@Injectable({ providedIn: 'root' })
export class StoreSurveyResponseService extends SurveyResponseService {
  override readonly modelStorageKey = 'store-survey-responses';
  protected override readonly surveys = LOCAL_STORE_SURVEYS;
}
