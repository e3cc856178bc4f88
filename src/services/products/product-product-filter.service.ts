import { Injectable } from '@angular/core';
import { ProductProductFilter } from '../../database/entities/products/product-filter';
import type { User } from '../../database/entities/users/user';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';
import { and, changedSince } from '../../sync/remote-query';
import { ofCountry } from './of-country';

@Injectable({ providedIn: 'root' })
export class ProductProductFilterService extends BaseValidityModelService<ProductProductFilter> {
  readonly modelType = ProductProductFilter;
  readonly tableAlias = 'product_product_filter';
  readonly modelApiPath = 'product-product-filters';
  readonly modelStorageKey = 'product-product-filters';
  override readonly limit = 1000;
  override readonly appends = ['false'];
  protected override readonly findsGone = 'by ids';

  protected override stays(user: User) {
    return [ofCountry('productFilter', 'product_filters', user)];
  }

  protected override window(since: string, user: User) {
    return and(...this.stays(user), changedSince(since));
  }
}
