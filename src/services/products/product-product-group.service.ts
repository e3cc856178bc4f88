import { Injectable } from '@angular/core';
import { ProductProductGroup } from '../../database/entities/products/product-group';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';

@Injectable({ providedIn: 'root' })
export class ProductProductGroupService extends BaseRemoteModelService<ProductProductGroup> {
  readonly modelType = ProductProductGroup;
  readonly tableAlias = 'product_product_group';
  readonly modelApiPath = 'product-product-groups';
  readonly modelStorageKey = 'product-product-groups';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}
