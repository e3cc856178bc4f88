import { Injectable } from '@angular/core';
import { ProductCluster } from '../../database/entities/products/product-cluster';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';

@Injectable({ providedIn: 'root' })
export class ProductClusterService extends BaseRemoteModelService<ProductCluster> {
  readonly modelType = ProductCluster;
  readonly tableAlias = 'product_clusters';
  readonly modelApiPath = 'product-clusters';
  readonly modelStorageKey = 'product-clusters';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}
