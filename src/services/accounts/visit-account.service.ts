import { Injectable } from '@angular/core';
import { Account } from '../../database/entities/accounts/account';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

/** The accounts that are visited, also those that the user does not work with otherwise. They are only read. */
@Injectable({ providedIn: 'root' })
export class VisitAccountService extends BaseRemoteModelService<Account> {
  readonly modelType = Account;
  readonly tableAlias = 'account';
  readonly modelApiPath = 'accounts';
  readonly modelStorageKey = 'visit-accounts';

  protected override parents(): ParentRows {
    return {
      field: 'id',
      type: 'string',
      ids: 'SELECT DISTINCT account_id AS id FROM visits WHERE account_id IS NOT NULL AND deleted_at IS NULL',
    };
  }
}
