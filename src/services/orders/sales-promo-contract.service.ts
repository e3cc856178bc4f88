/*
 * Sets up the shared remote model service for sales promotion contracts, adding no logic of its
 * own beyond the settings and the parents.
 */
import { Injectable } from '@angular/core';
import { SalesPromoContract } from '../../database/entities/orders/sales-promo-contract';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { LOCAL_ACCOUNTS } from '../accounts/local-accounts';

@Injectable({ providedIn: 'root' })
export class SalesPromoContractService extends BaseRemoteModelService<SalesPromoContract> {
  readonly modelType = SalesPromoContract;
  readonly tableAlias = 'sales_promo_contract';
  readonly modelApiPath = 'sales-promo-contracts';
  readonly modelStorageKey = 'sales-promo-contracts';
  override readonly limit = 500;

  /**
   * Uses the shared account rule as it is, so a change to that constant also changes this service.
   */
  protected override parents(): ParentRows {
    return LOCAL_ACCOUNTS;
  }
}
