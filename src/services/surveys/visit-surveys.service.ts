import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { DistributionSurvey } from '../../database/entities/visits/distribution-survey';
import { DistributionSurveyItem } from '../../database/entities/visits/distribution-survey-item';
import { PricingSurvey } from '../../database/entities/visits/pricing-survey';
import { PricingSurveyItem } from '../../database/entities/visits/pricing-survey-item';
import { VisitSurvey } from '../../database/entities/visits/visit-survey';
import { joinById } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

/** Which products a store had in stock. They come with their visits. */
@Injectable({ providedIn: 'root' })
export class DistributionSurveyService extends BaseLocalModelService<DistributionSurvey> {
  readonly modelType = DistributionSurvey;
  readonly tableAlias = 'distribution_survey';
}

/** What products cost in a store. They come with their visits. */
@Injectable({ providedIn: 'root' })
export class PricingSurveyService extends BaseLocalModelService<PricingSurvey> {
  readonly modelType = PricingSurvey;
  readonly tableAlias = 'pricing_survey';
}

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

const liveIds = (table: string) => `SELECT id FROM ${table} WHERE id IS NOT NULL AND deleted_at IS NULL`;
