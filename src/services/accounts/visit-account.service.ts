import { inject, Injectable } from '@angular/core';
import { AppName, AppStateService } from '../../core/app-state.service';
import { Account } from '../../database/entities/accounts/account';
import { BEGUN } from '../../database/entities/visits/visit';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

const VISITED = 'SELECT DISTINCT account_id AS id FROM visits WHERE account_id IS NOT NULL AND deleted_at IS NULL';
const SOLD = 'SELECT account_id FROM direct_orders WHERE deleted_at IS NULL';
/** Where visits were made, or orders taken, that a colleague would make now. */
const LOST =
  `SELECT id FROM (${VISITED} AND status_id IN (${BEGUN.join()}) UNION ${SOLD}) ` +
  'WHERE id NOT IN (SELECT id FROM accounts WHERE id IS NOT NULL)';

/** The accounts that are visited or have ordered, also those that the user does not work with otherwise. They are only read. */
@Injectable({ providedIn: 'root' })
export class VisitAccountService extends BaseRemoteModelService<Account> {
  private readonly appState = inject(AppStateService);

  readonly modelType = Account;
  readonly tableAlias = 'account';
  readonly modelApiPath = 'accounts';
  readonly modelStorageKey: string = 'visit-accounts';

  protected override parents(): ParentRows {
    return { field: 'id', type: 'string', ids: this.readsNames() ? LOST : VISITED };
  }

  /** In "Pellix SFA" nothing new is done for the accounts of colleagues. */
  protected override readsNames(): boolean {
    return this.appState.state.appInfo?.name === AppName.SFA;
  }
}
