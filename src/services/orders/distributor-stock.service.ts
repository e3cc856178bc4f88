import { Injectable } from '@angular/core';
import { DistributorStock } from '../../database/entities/orders/distributor-stock';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { RowSource } from '../../sync/row-source';

/** How much of each product the distributors have. */
@Injectable({ providedIn: 'root' })
export class DistributorStockService extends BaseRemoteModelService<DistributorStock> {
  readonly modelType = DistributorStock;
  readonly tableAlias = 'distributor-stock';
  readonly modelApiPath = 'distributor-stocks';
  readonly modelStorageKey = 'distributor-stocks';
  override readonly readPath = 'mobile-app/my-distributor-stocks';
  override readonly limit = 200;

  /** A stock is known by its id, whatever uuid an answer gives it. */
  protected override source(): RowSource {
    return {
      table: this.getTableName(),
      columns: { uuid: (at) => `format('00000000-0000-4000-8000-%012d', ${at('id')})` },
    };
  }
}
