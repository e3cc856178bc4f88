/*
 * Keeps the items of distribution surveys, read by the survey they belong to. The surveys have no
 * reading of their own but come with visits, so an item can be asked for once its survey is stored
 * here.
 */
import { Injectable } from '@angular/core';
import { DistributionSurveyItem } from '../../database/entities/visits/distribution-survey-item';
import { liveIds } from '../../database/sql';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

@Injectable({ providedIn: 'root' })
export class DistributionSurveyItemService extends BaseRemoteModelService<DistributionSurveyItem> {
  readonly modelType = DistributionSurveyItem;
  readonly tableAlias = 'distribution_survey_item';
  readonly modelApiPath = 'distribution-survey-items';
  readonly modelStorageKey = 'distribution-survey-items';

  protected override parents(): ParentRows {
    return { field: 'distribution_survey_id', ids: liveIds('distribution_surveys') };
  }
}
