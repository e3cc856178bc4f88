import { Injectable } from '@angular/core';
import { AccountGroup } from '../../database/entities/accounts/account-group';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';

@Injectable({ providedIn: 'root' })
export class AccountGroupService extends BaseValidityModelService<AccountGroup> {
  readonly modelType = AccountGroup;
  readonly tableAlias = 'account_group';
  readonly modelApiPath = 'account-groups';
  readonly modelStorageKey = 'account_groups';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}
