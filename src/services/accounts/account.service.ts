import { Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues, write } from '../../database/connection';
import { Account, AccountStatus, AccountType3 } from '../../database/entities/accounts/account';
import type { User } from '../../database/entities/users/user';
import type { ColumnValue } from '../../database/table-info';
import type { JoinRelation } from '../../database/where-query';
import { Permission } from '../../session/permission';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { hiding } from '../../sync/hidden-rows';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';
import { unsent } from '../../sync/row-markers';
import type { RowSource } from '../../sync/row-source';

const CLOSED = [AccountStatus.DORMANT, AccountStatus.CLOSED, AccountStatus.REJECTED, AccountStatus.INACTIVE];

/** Accounts of this `type_id` and prospects are not expected to order. */
const ORDERS = 'account.type_id <> 90003 AND account.is_prospect = 0 AND account.deleted_at IS NULL';
const STORES = `ocf_account_type_3_id = ${AccountType3.SSO} AND deleted_at IS NULL`;
/** The visits of a plan, each with its account. */
const PLANNED =
  'FROM visits AS visit JOIN accounts AS account ON account.id = visit.account_id AND account.deleted_at IS NULL ' +
  'WHERE visit.visit_plan_uuid = ? AND visit.deleted_at IS NULL AND account.owner_id = ?';

const listItem = (alias: string, joinProperty: string): JoinRelation => ({
  table: 'std_list_items',
  alias,
  property: 'id',
  joinProperty,
});
/** The texts of its lists. */
export const ACCOUNT_RELATIONS = [
  listItem('account_type', 'type_id'),
  listItem('status', 'status_id'),
  listItem('subtype', 'sub_type_id'),
  listItem('approval_status', 'approval_status_id'),
  listItem('primary_nrv_brand', 'primary_nrv_brand_id'),
];

@Injectable({ providedIn: 'root' })
export class AccountService extends BaseRemoteModelService<Account> {
  readonly modelType = Account;
  readonly tableAlias = 'account';
  readonly modelApiPath = 'accounts';
  readonly modelStorageKey: string = 'accounts';
  override readonly apiIncludes = ['primaryAddress'];
  override readonly appends = ['false'];
  protected override readonly isNamedElsewhere = true;
  protected override readonly notAdded: string | null = `status_id IN (${CLOSED.join()})`;

  /**
   * Whoever approves visit plans works with the accounts of every owner. Only a first read leaves closed ones out, or those
   * that are here would stay open.
   */
  protected override async window(since: string, user: User): Promise<RemoteQuery> {
    const isApprover = user.hasPermissions([Permission.VISIT_PLAN_APPROVAL_PELLIX_SFA_APP]);
    const isFirst = await this.isFirstRead(since);
    return and(
      ...(isFirst ? [rule('status_id', 'not_in', CLOSED)] : []),
      changedSince(since),
      ...(isApprover ? [] : [rule('owner_id', 'equal', user.id)]),
    );
  }

  protected override source(): RowSource {
    return {
      table: this.getTableName(),
      columns: {
        primary_address: 'primaryAddress.data.address',
        primary_address_lat: 'primaryAddress.data.lat',
        primary_address_lon: 'primaryAddress.data.lon',
      },
    };
  }

  getAccountById(id: number): Promise<Account | null> {
    return this.findOneLocalP({ id, deleted_at: null });
  }

  /** How many visits a month the accounts of each owner should get, by his id. */
  async engagementTargets(owners: number[]): Promise<Map<number, number>> {
    const rows = await this.databaseService.rows({
      sql:
        'SELECT owner_id, sum(engagement_target) FROM accounts WHERE owner_id IN (SELECT value FROM json_each(?)) ' +
        'AND deleted_at IS NULL AND engagement_target > 0 GROUP BY owner_id',
      values: [JSON.stringify(owners)],
    });
    return new Map(rows as [number, number][]);
  }

  /** The store types that occur among the stores here. */
  getAccountStoreTypes(): Promise<number[]> {
    return this.numbers(`SELECT DISTINCT store_type_id FROM accounts WHERE ${STORES} AND store_type_id IS NOT NULL`);
  }

  /** The statuses that occur among the stores here. */
  getAccountStatusTypes(): Promise<number[]> {
    return this.numbers(`SELECT DISTINCT status_id FROM accounts WHERE ${STORES} AND status_id IS NOT NULL`);
  }

  /** How many visits the accounts of an owner should get. */
  async getEngagementTarget(ownerId?: number | null): Promise<number> {
    const owner = ownerId ?? (await this.users.getAuthenticatedUserP())?.id ?? null;
    const sql = 'SELECT ifnull(sum(engagement_target), 0) FROM accounts WHERE owner_id = ? AND deleted_at IS NULL';
    return this.number(sql, [owner]);
  }

  /** How many accounts of an owner have a visit in the plan. */
  getPlannedAccounts(visitPlanUuid: string, ownerId: number): Promise<number> {
    return this.number(`SELECT count(DISTINCT account.id) ${PLANNED}`, [visitPlanUuid, ownerId]);
  }

  /** How many accounts of an owner have as many visits in the plan as they should get. */
  getFullyPlannedAccounts(visitPlanUuid: string, ownerId: number): Promise<number> {
    const sql =
      `SELECT count(*) FROM (SELECT account.id ${PLANNED} AND account.is_prospect = 0 ` +
      'AND account.engagement_target > 0 GROUP BY account.id HAVING count(*) >= account.engagement_target)';
    return this.number(sql, [visitPlanUuid, ownerId]);
  }

  /** Accounts whose last order is older than a week. */
  getAccountsWithNoOrdersLastWeek(): Promise<{ id: number }[]> {
    return this.lastOrderedBefore(8);
  }

  /** Accounts whose last order is older than four weeks. */
  getAccountsWithNoOrdersLastMonth(): Promise<{ id: number }[]> {
    return this.lastOrderedBefore(29);
  }

  /** Accounts that never ordered. */
  async getAccountsWithNoOrders(): Promise<{ id: number }[]> {
    const sql = `SELECT id FROM accounts AS account WHERE ${ORDERS} AND id NOT IN (SELECT account_id FROM direct_orders)`;
    return (await this.numbers(sql)).map((id) => ({ id }));
  }

  override async deleteLocalP(models: Account | Account[]): Promise<void> {
    const uuids = [models].flat().map(({ uuid }) => uuid);
    await this.removeHere(uuids);
    const model = this.getModelClassName();
    void this.logger.debug({ section: 'delete-local', model, uuid: uuids }, 'Deleted accounts and their relations');
  }

  /** With an account go its addresses and contacts, apart from changes that the back end does not have yet. */
  protected override async removeHere(uuids: string[]): Promise<void> {
    const gone = 'uuid IN (SELECT value FROM json_each(?))';
    const ofThem = `account_id IN (SELECT id FROM accounts WHERE ${gone})`;
    const statements = [
      `DELETE FROM addresses WHERE ${ofThem} AND NOT ${unsent('addresses')}`,
      `DELETE FROM contacts WHERE ${ofThem} AND NOT ${unsent('contacts')}`,
      `DELETE FROM accounts WHERE ${gone}`,
    ].map((sql) => ({ sql, values: [JSON.stringify(uuids)] }));
    await write(this.databaseService, statements);
    this.viewUpdateService.wrote({ accounts: uuids, addresses: [], contacts: [] });
  }

  protected override async hideHere(uuids: string[]): Promise<void> {
    const ofThem = 'account_id IN (SELECT id FROM accounts WHERE uuid IN (SELECT value FROM json_each(?2)))';
    await write(this.databaseService, [
      ...['addresses', 'contacts'].map((table) => hiding(table, uuids, ofThem)),
      hiding('accounts', uuids),
    ]);
    this.viewUpdateService.wrote({ accounts: uuids, addresses: [], contacts: [] });
  }

  /** Whole days of the user, back from the start of today. An order counts from its submission. */
  private async lastOrderedBefore(days: number): Promise<{ id: number }[]> {
    const today = DateTimeHelper.fromLocalToUtcSqlDateTimeString({
      localDateTimeString: `${DateTimeHelper.localSqlDateString()} 00:00:00`,
    });
    const sql =
      'SELECT account.id FROM accounts AS account JOIN direct_orders AS direct_order ' +
      'ON direct_order.account_id = account.id AND direct_order.deleted_at IS NULL ' +
      `AND ifnull(direct_order.sent_cancellation_at, '') = '' WHERE ${ORDERS} GROUP BY account.id ` +
      "HAVING max(ifnull(nullif(direct_order.submitted_at, ''), direct_order.created_at)) <= ?";
    const ids = await this.numbers(sql, [DateTimeHelper.addSeconds(today, -days * 24 * 60 * 60)]);
    return ids.map((id) => ({ id }));
  }

  private async numbers(sql: string, values: ColumnValue[] = []): Promise<number[]> {
    return columnValues<number>(this.databaseService, { sql, values });
  }

  private async number(sql: string, values: ColumnValue[]): Promise<number> {
    return (await this.numbers(sql, values))[0];
  }
}
