import { Injectable } from '@angular/core';
import { AccountOwnerDelegation } from '../../database/entities/accounts/account-owner-delegation';
import { liveIds } from '../../database/sql';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

/** The accounts of delegations that do not cover all of them. */
@Injectable({ providedIn: 'root' })
export class AccountOwnerDelegationService extends BaseRemoteModelService<AccountOwnerDelegation> {
  readonly modelType = AccountOwnerDelegation;
  readonly tableAlias = 'account_owner_delegation';
  readonly modelApiPath = 'account-owner-delegations';
  readonly modelStorageKey = 'account-owner-delegations';
  override readonly appends = ['false'];

  protected override parents(): ParentRows {
    return {
      field: 'owner_delegation_id',
      ids: liveIds('owner_delegations'),
    };
  }

  override synchronizeOneWayP(): Promise<void> {
    return this.synchronizeFirst(new Set());
  }
}
