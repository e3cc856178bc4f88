import { Injectable } from '@angular/core';
import { SalesPromoContract, SalesPromoContractOrder } from '../../database/entities/orders/sales-promo-contract';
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

  protected override parents(): ParentRows {
    return LOCAL_ACCOUNTS;
  }
}

/** Which orders were taken under which contract. */
@Injectable({ providedIn: 'root' })
export class SalesPromoContractOrderService extends BaseRemoteModelService<SalesPromoContractOrder> {
  readonly modelType = SalesPromoContractOrder;
  readonly tableAlias = 'sales_promo_contract_order';
  readonly modelApiPath = 'sales-promo-contract-orders';
  readonly modelStorageKey = 'sales-promo-contract-orders';
  override readonly limit = 500;

  protected override parents(): ParentRows {
    return {
      field: 'contract_uuid',
      ids: 'SELECT uuid AS id FROM sales_promo_contracts WHERE id IS NOT NULL AND deleted_at IS NULL',
    };
  }
}
