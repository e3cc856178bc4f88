import { Injectable } from '@angular/core';
import { AccountType3 } from '../../database/entities/accounts/account';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';
import { AccountService } from './account.service';

@Injectable({ providedIn: 'root' })
export class AccountStoreService extends AccountService {
  override readonly readPath = 'mobile-app/account-stores';
  override readonly modelStorageKey = 'account-stores';
  override readonly appends = ['parent_name'];

  protected override window(since: string): RemoteQuery {
    return and(rule('ocf_account_type_3_id', 'equal', AccountType3.SSO), changedSince(since));
  }
}
