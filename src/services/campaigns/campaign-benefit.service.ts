import { Injectable } from '@angular/core';
import { CampaignBenefit } from '../../database/entities/campaigns/campaign-benefit';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { LOCAL_CAMPAIGNS } from './local-campaigns';

/** The products that a sales promotion gives on top. */
@Injectable({ providedIn: 'root' })
export class CampaignBenefitService extends BaseRemoteModelService<CampaignBenefit> {
  readonly modelType = CampaignBenefit;
  readonly tableAlias = 'campaign_benefit';
  readonly modelApiPath = 'campaign-benefits';
  readonly modelStorageKey = 'campaign-benefits';
  override readonly limit = 500;
  protected override readonly findsGone = 'by rows';

  protected override parents(): ParentRows {
    return LOCAL_CAMPAIGNS;
  }

  /** Each synchronisation reads all of them, whenever they were changed. */
  protected override window(): undefined {
    return undefined;
  }
}
