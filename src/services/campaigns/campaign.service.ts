import { Injectable } from '@angular/core';
import { columnValues } from '../../database/connection';
import { Campaign, CampaignStatus } from '../../database/entities/campaigns/campaign';
import { CampaignTarget } from '../../database/entities/campaigns/campaign-target';
import { CampaignVisit } from '../../database/entities/campaigns/campaign-visit';
import type { User } from '../../database/entities/users/user';
import { NOT_DELETED, where, type WhereQuery } from '../../database/where-query';
import { Permission } from '../../session/permission';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { changedSince } from '../../sync/remote-query';
import type { IncludedRows, RowSource } from '../../sync/row-source';
import type { StagedRows } from '../../sync/staged-rows';

/** A campaign aimed at an account; the campaign's columns are named "campaign_" and the column. */
export type TargetWithCampaign = CampaignTarget & {
  [Name in keyof Campaign as `campaign_${string & Name}`]: Campaign[Name];
};
export type ActiveCampaign = TargetWithCampaign & { visits: CampaignVisit[] };

const CAMPAIGN = { table: 'campaigns', alias: 'campaign', property: 'id', joinProperty: 'campaign_id' };
const ACCOUNT = { table: 'accounts', alias: 'account', property: 'id', joinProperty: 'targetable_id' };

const ATTACHMENTS: IncludedRows = {
  include: 'attachments',
  table: 'attachments',
  many: true,
  columns: { remote_uuid: 'uuid', related_model_uuid: (_at, campaign) => campaign('uuid') },
};

/** Marketing and sales actions. All of them are read at each run, since their lists may change without them. */
@Injectable({ providedIn: 'root' })
export class CampaignService extends BaseRemoteModelService<Campaign> {
  readonly modelType = Campaign;
  readonly tableAlias = 'campaign';
  readonly modelApiPath = 'campaigns';
  readonly modelStorageKey = 'campaigns';
  override readonly apiIncludes = [
    'visits',
    'attachments',
    'targetAccountIds',
    'campaignProductIds',
    'campaignStockHistoryProductIds',
  ];
  override readonly limit = 100;
  protected override readonly isNamedElsewhere = true;
  protected override readonly findsGone = 'by rows';

  protected override window() {
    return changedSince(this.dates.initial);
  }

  /** Those of other markets come with the accounts of colleagues there, and are never on the list. */
  protected override async notBrought(rows: StagedRows): Promise<number[]> {
    const user = await this.users.getAuthenticatedUserP();
    const sql = 'SELECT id FROM campaigns WHERE country_id IN (0, ?) AND id IN (SELECT value FROM json_each(?))';
    const values = [user?.country_id ?? null, JSON.stringify(await super.notBrought(rows))];
    return columnValues<number>(this.databaseService, { sql, values });
  }

  protected override source(user: User): RowSource {
    const visits: IncludedRows = { include: 'visits', table: 'campaign_visits', many: true };
    return {
      table: this.getTableName(),
      columns: {
        products_ids_stringfied: 'campaignProductIds.data',
        stock_history_products_ids_stringfied: 'campaignStockHistoryProductIds.data',
        // Between asterisks, so that a search for "*12*" does not find 112.
        accounts_ids_stringfied: (at) =>
          `(SELECT json_group_array('*' || value || '*') FROM json_each(${at('targetAccountIds.data')}))`,
      },
      includes: user.hasPermissions([Permission.ACTIVITIES_QUORVANE_APP]) ? [visits, ATTACHMENTS] : [ATTACHMENTS],
    };
  }

  /** The campaigns aimed at an account, by name. */
  getCampaignsByAccountId(accountId: number): Promise<TargetWithCampaign[]> {
    const query: WhereQuery = {
      condition: 'AND',
      rules: [
        NOT_DELETED,
        where('targetable_id', '=', accountId),
        where('campaign.deleted_at', '=', null),
        // Not a target whose campaign is not here.
        where('campaign.uuid', '!=', null),
      ],
      orderBy: { sort: 'campaign.name' },
    };
    return this.targets().findWhere(query, [CAMPAIGN]) as Promise<TargetWithCampaign[]>;
  }

  /** The running campaigns aimed at an account, each with the visits that it plans. */
  async getActiveCampaignsByAccount(accountId: number): Promise<ActiveCampaign[]> {
    const query: WhereQuery = {
      condition: 'AND',
      rules: [
        NOT_DELETED,
        where('targetable_id', '=', accountId),
        where('campaign.status_id', '=', CampaignStatus.ACTIVE),
        where('campaign.deleted_at', '=', null),
      ],
    };
    const targets = (await this.targets().findWhere(query, [CAMPAIGN, ACCOUNT])) as TargetWithCampaign[];
    const visits = await this.databaseService.getRepository(CampaignVisit).findWhere({
      condition: 'AND',
      rules: [
        NOT_DELETED,
        { property: 'campaign_id', operator: 'in', value: targets.map(({ campaign_id }) => campaign_id) },
      ],
    });
    return targets.map((target) =>
      Object.assign(target, { visits: visits.filter((visit) => visit.campaign_id === target.campaign_id) }),
    );
  }

  private targets() {
    return this.databaseService.getRepository(CampaignTarget, 'campaign_target');
  }
}
