import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { PricingSurvey } from '../../database/entities/visits/pricing-survey';

/** What products cost in a store. They come with their visits. */
@Injectable({ providedIn: 'root' })
export class PricingSurveyService extends BaseLocalModelService<PricingSurvey> {
  readonly modelType = PricingSurvey;
  readonly tableAlias = 'pricing_survey';
}
