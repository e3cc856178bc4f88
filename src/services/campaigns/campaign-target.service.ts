import { Injectable } from '@angular/core';
import { CampaignTarget } from '../../database/entities/campaigns/campaign-target';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { and, changedSince, rule } from '../../sync/remote-query';
import type { RowSource } from '../../sync/row-source';
import { LOCAL_ACCOUNTS } from '../accounts/local-accounts';
import { modelType } from '../system/model-type';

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
