import { Injectable } from '@angular/core';
import { AccountAccountGroup } from '../../database/entities/accounts/account-account-group';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';

@Injectable({ providedIn: 'root' })
export class AccountAccountGroupService extends BaseRemoteModelService<AccountAccountGroup> {
  readonly modelType = AccountAccountGroup;
  readonly tableAlias = 'account_account_group';
  readonly modelApiPath = 'account-account-groups';
  readonly modelStorageKey = 'account-account-groups';
  override readonly limit = 1000;
  override readonly appends = ['false'];
  protected override readonly findsGone = 'by ids';
}
