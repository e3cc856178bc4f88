/*
 * Keeps the items of pricing surveys and reads them through `pricing_survey_id`. The ids come from
 * the local `pricing_surveys` table, which is filled along with the visits, so those have to be
 * read before the items.
 */
import { Injectable } from '@angular/core';
import { PricingSurveyItem } from '../../database/entities/visits/pricing-survey-item';
import { liveIds } from '../../database/sql';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

@Injectable({ providedIn: 'root' })
export class PricingSurveyItemService extends BaseRemoteModelService<PricingSurveyItem> {
  readonly modelType = PricingSurveyItem;
  readonly tableAlias = 'pricing_survey_item';
  readonly modelApiPath = 'pricing-survey-items';
  readonly modelStorageKey = 'pricing-survey-items';

  protected override parents(): ParentRows {
    return { field: 'pricing_survey_id', ids: liveIds('pricing_surveys') };
  }
}
