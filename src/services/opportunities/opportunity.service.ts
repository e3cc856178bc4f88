import { inject, Injectable } from '@angular/core';
import { Opportunity } from '../../database/entities/opportunities/opportunity';
import type { StandardListItem } from '../../database/entities/system/standard-list-item';
import type { User } from '../../database/entities/users/user';
import { joinById } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { RemoteRow } from '../../sync/remote-api.service';
import { and, changedSince, rule } from '../../sync/remote-query';
import { StandardListService } from '../system/standard-list.service';

const TYPE = 'SelectionOpportunityType';
const CLASSIFICATION = 'SelectionOpportunityClassification';

const REQUIRED = [
  'type_id',
  'planned_closing_date',
  'name',
  'currency_id',
  'estimated_yearly_value',
  'commercial_probability_percentage',
  'ibp_demand_plan_id',
] as const;

const RELATIONS = [
  ...joinById('std_list_items', ['phase', 'sales_method']),
  ...joinById('accounts', ['account']),
  ...joinById('projects', ['project']),
  { table: 'competitors', alias: 'competitor', property: 'id', joinProperty: 'competitor_brand_id' },
  ...joinById('std_list_items', [
    'market_segment_level_1',
    'currency',
    'volume_unit',
    'ibp_demand_plan',
    'sub_bu_owner',
    'product_category',
    'product_sub_category',
    'function',
    'chemistry',
    'solvent_technology',
    'curing_technology',
  ]),
  ...joinById('users', ['created_by']),
  ...joinById('std_list_items', ['status']),
  ...joinById('users', ['owner']),
  ...joinById('accounts', ['originating_lead']),
];

@Injectable({ providedIn: 'root' })
export class OpportunityService extends BaseRemoteModelService<Opportunity> {
  private readonly stdListService = inject(StandardListService);

  readonly modelType = Opportunity;
  readonly tableAlias = 'account_opportunity';
  readonly modelApiPath = 'account-opportunities';
  readonly modelStorageKey = 'account-opportunities';

  protected override window(since: string, user: User) {
    return and(rule('owner_id', 'equal', user.id), changedSince(since));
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

  /** The choices of the detail screen. */
  async getOpportunityStdLists(): Promise<Record<typeof TYPE | typeof CLASSIFICATION, StandardListItem[]>> {
    const [types, classifications] = await Promise.all([
      this.stdListService.findLocalStdListP(TYPE),
      this.stdListService.findLocalStdListP(CLASSIFICATION),
    ]);
    return { [TYPE]: types, [CLASSIFICATION]: classifications };
  }

  /** Whether the opportunity has what it cannot be saved without. */
  validate(opportunity: Partial<Opportunity>): boolean {
    return REQUIRED.every((name) => opportunity[name] != null);
  }

  /** The opportunity, deleted or not, with everything that it refers to. */
  findOpportunityByUuidP(uuid: string): Promise<Opportunity | null> {
    return this.findOneLocalP({ uuid }, RELATIONS);
  }
}
