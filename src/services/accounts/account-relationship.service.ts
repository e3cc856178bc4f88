import { Injectable } from '@angular/core';
import { AccountType3 } from '../../database/entities/accounts/account';
import { AccountRelationship } from '../../database/entities/accounts/account-relationship';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

@Injectable({ providedIn: 'root' })
export class AccountRelationshipService extends BaseRemoteModelService<AccountRelationship> {
  readonly modelType = AccountRelationship;
  readonly tableAlias = 'account_relationship';
  readonly modelApiPath = 'account-relationships';
  readonly modelStorageKey = 'account-relationships';
  override readonly limit = 1000;
  override readonly appends = ['false'];
  protected override readonly findsGone = 'by rows';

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

  /** Each synchronisation reads all of them, whenever they were changed. */
  protected override window(): undefined {
    return undefined;
  }
}
