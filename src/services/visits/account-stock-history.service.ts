/*
 * Keeps the stock history of accounts in the local database. What is read hangs on
 * `LOCAL_ACCOUNTS`, the parent rows that `parents` hands to the base service, so the choice of
 * accounts is made there and not here.
 */
import { Injectable } from '@angular/core';
import { AccountStockHistory } from '../../database/entities/visits/account-stock-history';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { LOCAL_ACCOUNTS } from '../accounts/local-accounts';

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
