import { Injectable } from '@angular/core';
import { ProductCluster } from '../../database/entities/products/product-cluster';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { clusterPicture } from './product-clusters';

@Injectable({ providedIn: 'root' })
export class ProductClusterService extends BaseRemoteModelService<ProductCluster> {
  readonly modelType = ProductCluster;
  readonly tableAlias = 'product_clusters';
  readonly modelApiPath = 'product-clusters';
  readonly modelStorageKey = 'product-clusters';
  override readonly limit = 1000;
  override readonly appends = ['false'];

  /** The file of the cluster's picture, in "assets/cluster-images/". */
  getImage(clusterName: string): string | undefined {
    return clusterPicture(clusterName);
  }
}
