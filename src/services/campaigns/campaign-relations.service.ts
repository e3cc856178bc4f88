import { Injectable } from '@angular/core';
import { CampaignBenefit } from '../../database/entities/campaigns/campaign-benefit';
import { CampaignProduct } from '../../database/entities/campaigns/campaign-product';
import { CampaignSurvey } from '../../database/entities/campaigns/campaign-survey';
import { CampaignTarget } from '../../database/entities/campaigns/campaign-target';
import { CampaignVisit } from '../../database/entities/campaigns/campaign-visit';
import { Survey } from '../../database/entities/surveys/survey';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { and, changedSince, rule } from '../../sync/remote-query';
import type { RowSource } from '../../sync/row-source';
import { LOCAL_ACCOUNTS } from '../accounts/local-accounts';
import { modelType } from '../system/model-type';

const LOCAL_CAMPAIGNS: ParentRows = {
  field: 'campaign_id',
  ids: 'SELECT id FROM campaigns WHERE id IS NOT NULL AND deleted_at IS NULL',
};

/** The accounts that campaigns are aimed at, each with its campaign. */
@Injectable({ providedIn: 'root' })
export class CampaignTargetService extends BaseRemoteModelService<CampaignTarget> {
  readonly modelType = CampaignTarget;
  readonly tableAlias = 'campaign_target';
  readonly modelApiPath = 'campaign-targets';
  readonly modelStorageKey = 'campaign-targets';
  override readonly apiIncludes = ['campaign'];
  override readonly limit = 1000;

  protected override parents(): ParentRows {
    return { ...LOCAL_ACCOUNTS, field: 'targetable_id' };
  }

  protected override window(since: string) {
    return and(rule('targetable_type', 'equal', modelType('Account'), 'string'), changedSince(since));
  }

  protected override source(): RowSource {
    return { table: this.getTableName(), includes: [{ include: 'campaign', table: 'campaigns' }] };
  }
}

/** The visits that campaigns plan, with the surveys that belong to them. */
@Injectable({ providedIn: 'root' })
export class CampaignVisitService extends BaseRemoteModelService<CampaignVisit> {
  readonly modelType = CampaignVisit;
  readonly tableAlias = 'campaign_visit';
  readonly modelApiPath = 'campaign-visits';
  readonly modelStorageKey = 'campaign-visit';
  override readonly apiIncludes = ['surveys', 'surveys.questions'];

  protected override parents(): ParentRows {
    return { ...LOCAL_CAMPAIGNS, ids: 'SELECT id FROM campaigns WHERE id IS NOT NULL' };
  }

  protected override source(): RowSource {
    const questions = { include: 'questions', table: 'survey_questions', many: true };
    return {
      table: this.getTableName(),
      includes: [
        { include: 'surveys', table: 'surveys', many: true, includes: [questions] },
        {
          include: 'surveys',
          table: 'campaign_surveys',
          many: true,
          columns: { campaign_id: (_at, visit) => visit('campaign_id'), survey_id: 'id' },
        },
      ],
    };
  }
}

@Injectable({ providedIn: 'root' })
export class CampaignProductService extends BaseRemoteModelService<CampaignProduct> {
  readonly modelType = CampaignProduct;
  readonly tableAlias = 'campaign_product';
  readonly modelApiPath = 'campaign-products';
  readonly modelStorageKey = 'campaign-products';
  override readonly limit = 500;

  protected override parents(): ParentRows {
    return LOCAL_CAMPAIGNS;
  }
}

/** The products that a sales promotion gives on top. */
@Injectable({ providedIn: 'root' })
export class CampaignBenefitService extends BaseRemoteModelService<CampaignBenefit> {
  readonly modelType = CampaignBenefit;
  readonly tableAlias = 'campaign_benefit';
  readonly modelApiPath = 'campaign-benefits';
  readonly modelStorageKey = 'campaign-benefits';
  override readonly limit = 500;

  protected override parents(): ParentRows {
    return LOCAL_CAMPAIGNS;
  }
}

/** Which surveys belong to which campaign. The links come with the visits of campaigns and of users. */
@Injectable({ providedIn: 'root' })
export class CampaignSurveyService extends BaseLocalModelService<CampaignSurvey> {
  readonly modelType = CampaignSurvey;
  readonly tableAlias = 'campaign_survey';

  getSurveysByCampaignId(campaignId: number): Promise<Survey[]> {
    return this.databaseService.getRepository(Survey).find({
      sql: 'surveys.id IN (SELECT survey_id FROM campaign_surveys WHERE campaign_id = ?)',
      values: [campaignId],
    });
  }
}
