import { Injectable } from '@angular/core';
import { ProductFilter } from '../../database/entities/products/product-filter';
import type { User } from '../../database/entities/users/user';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';
import { and, changedSince, rule } from '../../sync/remote-query';

/** The filters by which products are found: a tree under each root filter. */
@Injectable({ providedIn: 'root' })
export class ProductFilterService extends BaseValidityModelService<ProductFilter> {
  readonly modelType = ProductFilter;
  readonly tableAlias = 'product_filter';
  readonly modelApiPath = 'product-filters';
  readonly modelStorageKey = 'product-filters';
  override readonly limit = 1000;
  override readonly appends = ['false'];
  protected override readonly findsGone = 'by ids';

  protected override stays(user: User) {
    return [rule('country_id', 'equal', user.country_id)];
  }

  protected override window(since: string, user: User) {
    return and(...this.stays(user), changedSince(since));
  }
}
