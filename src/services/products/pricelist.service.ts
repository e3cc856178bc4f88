import { Injectable } from '@angular/core';
import { Pricelist, PricelistStatus } from '../../database/entities/products/pricelist';
import { ProductSegment } from '../../database/entities/products/product';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';
import { and, changedSince, rule } from '../../sync/remote-query';

@Injectable({ providedIn: 'root' })
export class PricelistService extends BaseValidityModelService<Pricelist> {
  readonly modelType = Pricelist;
  readonly tableAlias = 'pricelist';
  readonly modelApiPath = 'pricelists';
  readonly modelStorageKey = 'pricelists';
  override readonly limit = 200;
  protected override stays() {
    return [rule('status_id', 'not_equal', PricelistStatus.INACTIVE)];
  }

  protected override window(since: string) {
    return and(...this.stays(), changedSince(since));
  }

  /** The price list that orders are created with and whose products they offer. */
  findSfaPricelist(): Promise<Pricelist | null> {
    return this.findOneLocalP({ type_id: ProductSegment.SFA_APP, deleted_at: null });
  }
}
