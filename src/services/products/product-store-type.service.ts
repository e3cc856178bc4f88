import { Injectable } from '@angular/core';
import { ProductStoreType } from '../../database/entities/products/product-store-type';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';

/** The types of stores that a product may be sold in. */
@Injectable({ providedIn: 'root' })
export class ProductStoreTypeService extends BaseRemoteModelService<ProductStoreType> {
  readonly modelType = ProductStoreType;
  readonly tableAlias = 'product_store_types';
  readonly modelApiPath = 'product-store-types';
  readonly modelStorageKey = 'product-store-type';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}
