import { Injectable } from '@angular/core';
import { Account } from '../../database/entities/accounts/account';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

/** The accounts of the opportunities here, whoever owns them; all at each run. */
@Injectable({ providedIn: 'root' })
export class AccountOpportunityService extends BaseRemoteModelService<Account> {
  readonly modelType = Account;
  readonly tableAlias = 'account';
  readonly modelApiPath = 'accounts';
  readonly modelStorageKey = 'account-opportunities.accounts';

  protected override parents(): ParentRows {
    return {
      field: 'id',
      ids: 'SELECT DISTINCT account_id AS id FROM opportunities WHERE account_id IS NOT NULL AND deleted_at IS NULL',
    };
  }

  protected override window(): undefined {
    return undefined;
  }
}
