import { Injectable } from '@angular/core';
import { ProductGroup } from '../../database/entities/products/product-group';
import { BaseValidityModelService } from '../../sync/base-validity-model.service';

@Injectable({ providedIn: 'root' })
export class ProductGroupService extends BaseValidityModelService<ProductGroup> {
  readonly modelType = ProductGroup;
  readonly tableAlias = 'product_group';
  readonly modelApiPath = 'product-groups';
  readonly modelStorageKey = 'product-groups';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}
