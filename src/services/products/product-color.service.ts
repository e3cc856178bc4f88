import { Injectable } from '@angular/core';
import { ProductColor } from '../../database/entities/products/product-color';
import type { User } from '../../database/entities/users/user';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';
import { and, changedSince, rule } from '../../sync/remote-query';

@Injectable({ providedIn: 'root' })
export class ProductColorService extends BaseValidityModelService<ProductColor> {
  readonly modelType = ProductColor;
  readonly tableAlias = 'product_color';
  readonly modelApiPath = 'product-colors';
  readonly modelStorageKey = 'product-color';
  override readonly limit = 1000;
  override readonly appends = ['false'];
  protected override readonly findsGone = 'by ids';
  protected override readonly isNamedElsewhere = true;

  protected override stays(user: User) {
    return [rule('country_id', 'equal', user.country_id)];
  }

  protected override window(since: string, user: User) {
    return and(...this.stays(user), changedSince(since));
  }
}
