import { Injectable } from '@angular/core';
import { AccountType3 } from '../../database/entities/accounts/account';
import { AccountAccountGroup } from '../../database/entities/accounts/account-account-group';
import { AccountGroup } from '../../database/entities/accounts/account-group';
import { AccountRelationship } from '../../database/entities/accounts/account-relationship';
import { AccountTeamMember } from '../../database/entities/accounts/account-team-member';
import { RelationshipType } from '../../database/entities/accounts/relationship-type';
import type { User } from '../../database/entities/users/user';
import { AccountStockHistory } from '../../database/entities/visits/account-stock-history';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { and, changedSince, rule } from '../../sync/remote-query';
import type { RowSource } from '../../sync/row-source';
import { LOCAL_ACCOUNTS } from './local-accounts';

@Injectable({ providedIn: 'root' })
export class AccountGroupService extends BaseValidityModelService<AccountGroup> {
  readonly modelType = AccountGroup;
  readonly tableAlias = 'account_group';
  readonly modelApiPath = 'account-groups';
  readonly modelStorageKey = 'account_groups';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}

@Injectable({ providedIn: 'root' })
export class AccountAccountGroupService extends BaseRemoteModelService<AccountAccountGroup> {
  readonly modelType = AccountAccountGroup;
  readonly tableAlias = 'account_account_group';
  readonly modelApiPath = 'account-account-groups';
  readonly modelStorageKey = 'account-account-groups';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}

@Injectable({ providedIn: 'root' })
export class RelationshipTypeService extends BaseRemoteModelService<RelationshipType> {
  readonly modelType = RelationshipType;
  readonly tableAlias = 'relationship_types';
  readonly modelApiPath = 'relationship-types';
  readonly modelStorageKey = 'relationship-types';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}

@Injectable({ providedIn: 'root' })
export class AccountRelationshipService extends BaseRemoteModelService<AccountRelationship> {
  readonly modelType = AccountRelationship;
  readonly tableAlias = 'account_relationship';
  readonly modelApiPath = 'account-relationships';
  readonly modelStorageKey = 'account-relationships';
  override readonly limit = 1000;
  override readonly appends = ['false'];

  /** Those of accounts that are only delivered to are not read. */
  protected override parents(): ParentRows {
    const types = Object.values(AccountType3).filter((type) => typeof type === 'number');
    return {
      field: 'account_id',
      ids:
        'SELECT id FROM accounts WHERE id IS NOT NULL ' +
        'AND ocf_account_type_3_id IN (SELECT value FROM json_each(?))',
      values: [JSON.stringify(types)],
    };
  }

  /** All of them at each run. */
  protected override window(): undefined {
    return undefined;
  }
}

@Injectable({ providedIn: 'root' })
export class AccountStockHistoryService extends BaseRemoteModelService<AccountStockHistory> {
  readonly modelType = AccountStockHistory;
  readonly tableAlias = 'account_stock_history';
  readonly modelApiPath = 'account-stock-histories';
  readonly modelStorageKey = 'account-stock-history';
  override readonly limit = 500;

  protected override parents(): ParentRows {
    return LOCAL_ACCOUNTS;
  }
}

@Injectable({ providedIn: 'root' })
export class AccountTeammembersService extends BaseRemoteModelService<AccountTeamMember> {
  readonly modelType = AccountTeamMember;
  readonly tableAlias = 'account-teammember';
  readonly modelApiPath = 'account-team-members';
  readonly modelStorageKey = 'account-teammembers';
  override readonly apiIncludes = ['account'];

  protected override window(since: string, user: User) {
    return and(rule('user_id', 'equal', user.id), changedSince(since));
  }

  protected override source(): RowSource {
    return { table: this.getTableName(), includes: [{ include: 'account', table: 'accounts' }] };
  }
}
