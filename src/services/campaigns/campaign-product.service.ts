import { Injectable } from '@angular/core';
import { CampaignProduct } from '../../database/entities/campaigns/campaign-product';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { LOCAL_CAMPAIGNS } from './local-campaigns';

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
