import { Injectable } from '@angular/core';
import { Opportunity } from '../../database/entities/opportunities/opportunity';
import type { User } from '../../database/entities/users/user';
import { joinById } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { RemoteRow } from '../../sync/remote-api.service';
import { and, changedSince, rule } from '../../sync/remote-query';

/** Everything that an opportunity refers to. */
export const OPPORTUNITY_RELATIONS = [
  ...joinById('accounts', ['account', 'originating_lead']),
  ...joinById('projects', ['project']),
  { table: 'competitors', alias: 'competitor', property: 'id', joinProperty: 'competitor_brand_id' },
  ...joinById('std_list_items', [
    'phase',
    'status',
    'market_segment_level_1',
    'currency',
    'ibp_demand_plan',
    'sub_bu_owner',
    'product_category',
    'product_sub_category',
    'function',
    'chemistry',
    'solvent_technology',
    'curing_technology',
  ]),
  ...joinById('users', ['owner', 'created_by', 'modified_by']),
];

@Injectable({ providedIn: 'root' })
export class OpportunityService extends BaseRemoteModelService<Opportunity> {
  readonly modelType = Opportunity;
  readonly tableAlias = 'account_opportunity';
  readonly modelApiPath = 'account-opportunities';
  readonly modelStorageKey = 'account-opportunities';

  protected override stays(user: User) {
    return [rule('owner_id', 'equal', user.id)];
  }

  protected override window(since: string, user: User) {
    return and(...this.stays(user), changedSince(since));
  }

  /** Competitors travel as a list. What is none would clear them there, so it stays here. */
  protected override toRemote({ competitors_ids, ...row }: RemoteRow): RemoteRow {
    if (!competitors_ids) return { ...row, competitors_ids: null };
    try {
      return { ...row, competitors_ids: JSON.parse(competitors_ids as string) };
    } catch {
      return row;
    }
  }
}
