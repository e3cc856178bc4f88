/*
 * Sets up the shared remote model service for the rows that link orders to contracts; the base
 * class does the work with these settings.
 */
import { Injectable } from '@angular/core';
import { SalesPromoContractOrder } from '../../database/entities/orders/sales-promo-contract';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

/** Which orders were taken under which contract. */
@Injectable({ providedIn: 'root' })
export class SalesPromoContractOrderService extends BaseRemoteModelService<SalesPromoContractOrder> {
  readonly modelType = SalesPromoContractOrder;
  readonly tableAlias = 'sales_promo_contract_order';
  readonly modelApiPath = 'sales-promo-contract-orders';
  readonly modelStorageKey = 'sales-promo-contract-orders';
  override readonly limit = 500;

  /**
   * Ties each row by `contract_uuid` to a contract that has an id and is not deleted. The uuid is
   * selected as `id` to match that field.
   */
  protected override parents(): ParentRows {
    return {
      field: 'contract_uuid',
      ids: 'SELECT uuid AS id FROM sales_promo_contracts WHERE id IS NOT NULL AND deleted_at IS NULL',
    };
  }
}
