import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { AccountShipToType } from '../../database/entities/accounts/account';
import { RelationshipTypeName } from '../../database/entities/accounts/relationship-type';
import type { User } from '../../database/entities/users/user';
import { like } from '../../database/like';
import type { ColumnValue } from '../../database/table-info';
import type { WhereGroup, WhereRule } from '../../database/where-query';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { Permission } from '../../session/permission';
import { RUNNING_DELEGATIONS } from '../users/owner-delegation.service';
import { UserService } from '../users/user.service';
import { AccountService } from './account.service';
import { AccountScope, TimeSinceLastOrder, type AccountsFilter } from './accounts-filter';
import { TeammemberService } from './teammember.service';

type Rules = (WhereRule | WhereGroup)[];

const ids = (list: (number | null)[]): WhereRule => ({ property: 'id', operator: 'in', value: list });
const ownedBy = (users: (number | null)[]): WhereRule => ({ property: 'owner_id', operator: 'in', value: users });
const anyOf = (rules: Rules): WhereGroup => ({ condition: 'OR', rules });

/** The accounts that have one of the ship-to accounts `ship_to`, which the end of the statement narrows. */
const DELIVERED_TO =
  'SELECT DISTINCT relationship.account_id FROM account_relationships AS relationship ' +
  `JOIN relationship_types AS type ON type.id = relationship.relationship_type_id AND type.name = '${RelationshipTypeName.SHIP_TO}' ` +
  'JOIN accounts AS ship_to ON ship_to.id = relationship.rel_account_id AND ship_to.deleted_at IS NULL ' +
  `AND ship_to.ocf_account_type_3_id = ${AccountShipToType.SHIP_TO} WHERE relationship.deleted_at IS NULL AND `;
const DELEGATED =
  `EXISTS (SELECT 1 FROM (${RUNNING_DELEGATIONS}) AS delegation WHERE delegation.source_user_id = ship_to.owner_id ` +
  'AND delegation.source_user_id IN (SELECT value FROM json_each(?2)) AND delegation.target_user_id = ?3 ' +
  'AND (delegation.all_accounts OR delegation.id IN (SELECT owner_delegation_id FROM account_owner_delegation ' +
  'WHERE account_id = ship_to.id AND deleted_at IS NULL)))';
const MAIN_ADDRESS = 'SELECT account_id FROM addresses WHERE deleted_at IS NULL AND main_address = 1 AND ';

/**
 * Turns what a user narrows a list of accounts to into conditions on the accounts alone. What other tables know becomes
 * lists of ids: joined, they would repeat accounts and make each page of a long list several times slower.
 */
@Injectable({ providedIn: 'root' })
export class AccountsFilterService {
  private readonly accounts = inject(AccountService);
  private readonly database = inject(DatabaseService);
  private readonly teammembers = inject(TeammemberService);
  private readonly users = inject(UserService);
  private readonly authenticatedUser = inject(AuthenticatedUserService);

  async rules(filter: AccountsFilter): Promise<Rules> {
    const me = await this.authenticatedUser.getAuthenticatedUserP();
    if (!me) return [ids([])];
    const parts = await Promise.all([this.scope(filter, me), this.places(filter), this.withoutOrders(filter)]);
    return [...(usesShipTo(me) ? NO_SHIP_TO : []), ...parts.flat(), ...segments(filter)];
  }

  /** The largest engagement target of the accounts here. */
  async largestEngagementTarget(): Promise<number> {
    const [largest] = await this.ids('SELECT ifnull(max(engagement_target), 0) FROM accounts WHERE deleted_at IS NULL');
    return largest;
  }

  private async scope({ showAccounts, selectedUsers }: AccountsFilter, me: User): Promise<Rules> {
    const chosen = selectedUsers.map(({ id }) => id);
    switch (showAccounts) {
      case AccountScope.MINE:
        return [anyOf([ownedBy([me.id]), ...(await this.deliveredTo(me, 'ship_to.owner_id = ?', [me.id]))])];
      case AccountScope.USER: {
        const values = [DateTimeHelper.localSqlDateString(), JSON.stringify(chosen), me.id];
        return [anyOf([ownedBy(chosen), ...(await this.deliveredTo(me, DELEGATED, values))])];
      }
      case AccountScope.TEAM: {
        const reports = await this.users.getMinionList(me);
        return [{ property: 'owner_id', operator: 'is not', value: me.id }, ownedBy(reports.map(({ id }) => id))];
      }
      case AccountScope.TEAM_MEMBER: {
        const places = await this.teammembers.findLocalAccountTeammembers(me.id);
        const sql = 'SELECT account_id FROM account_teammembers WHERE user_id = ? AND deleted_at IS NULL';
        return [ids([...places.map(({ targetable_id }) => targetable_id), ...(await this.ids(sql, [me.id]))])];
      }
    }
  }

  private async deliveredTo(me: User, shipTo: string, values: ColumnValue[]): Promise<Rules> {
    return usesShipTo(me) ? [ids(await this.ids(DELIVERED_TO + shipTo, values))] : [];
  }

  /** Where an account is and what it is a target of: one of the answers is enough. */
  private async places({ city, route, postalCode, selectedCampaigns }: AccountsFilter): Promise<Rules> {
    const rules: Rules = [];
    if (city) rules.push(ids(await this.at('city', city)));
    if (route) rules.push({ property: 'route', operator: 'like', value: `%${route}%` });
    if (postalCode) rules.push(ids(await this.at('postalcode', postalCode)));
    if (selectedCampaigns.length) {
      const sql =
        'SELECT DISTINCT targetable_id FROM campaign_targets WHERE deleted_at IS NULL ' +
        'AND campaign_id IN (SELECT value FROM json_each(?))';
      rules.push(ids(await this.ids(sql, [JSON.stringify(selectedCampaigns.map(({ id }) => id))])));
    }
    return rules.length ? [anyOf(rules)] : [];
  }

  /** The accounts whose main address has the text in one of its columns. */
  private at(column: 'city' | 'postalcode', text: string): Promise<number[]> {
    const { sql, values } = like(column, `%${text}%`);
    return this.ids(MAIN_ADDRESS + sql, values);
  }

  private async withoutOrders({ timeSinceLastOrder }: AccountsFilter): Promise<Rules> {
    if (!timeSinceLastOrder) return [];
    const [late, never] = await Promise.all([
      timeSinceLastOrder === TimeSinceLastOrder.ONE_WEEK
        ? this.accounts.getAccountsWithNoOrdersLastWeek()
        : this.accounts.getAccountsWithNoOrdersLastMonth(),
      this.accounts.getAccountsWithNoOrders(),
    ]);
    return [ids([...late, ...never].map(({ id }) => id))];
  }

  private async ids(sql: string, values: ColumnValue[] = []): Promise<number[]> {
    return columnValues<number>(this.database, { sql, values });
  }
}

const usesShipTo = (user: User) => user.hasPermissions([Permission.USE_SHIP_TO_ACCOUNTS_PELLIX_SFA_APP]);

/** Who works with ship-to accounts sees them at their customers only. */
const NO_SHIP_TO: Rules = [AccountShipToType.SHIP_TO, null, 0].map((value) => ({
  property: 'ocf_account_type_3_id',
  operator: 'is not',
  value,
}));

function segments({ localSegmentationThreeIds, engagementTargetValues }: AccountsFilter): Rules {
  const rules: Rules = [];
  if (localSegmentationThreeIds.length) {
    rules.push({ property: 'specifier_local_segmentation_three_id', operator: 'in', value: localSegmentationThreeIds });
  }
  if (engagementTargetValues.length) {
    const target = (operator: string, value: unknown) => ({ property: 'engagement_target', operator, value });
    // Without a target is as good as a target of 0.
    const none = engagementTargetValues.includes(0) ? [target('=', 0), target('=', null)] : [];
    rules.push(anyOf([target('in', engagementTargetValues), ...none]));
  }
  return rules;
}
