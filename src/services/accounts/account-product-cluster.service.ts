import { Injectable } from '@angular/core';
import { AccountProductCluster } from '../../database/entities/accounts/account-product-cluster';
import { ProductCluster } from '../../database/entities/products/product-cluster';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { clustersToCheck } from '../products/product-clusters';

/** Which clusters a visit found in a store. */
@Injectable({ providedIn: 'root' })
export class AccountProductClusterService extends BaseRemoteModelService<AccountProductCluster> {
  readonly modelType = AccountProductCluster;
  readonly tableAlias = 'account_product_clusters';
  readonly modelApiPath = 'account-product-clusters';
  readonly modelStorageKey: string = 'account-product-clusters';
  override readonly limit = 1000;
  override readonly appends = ['false'];

  /** The clusters that a visit checks at the account, in their order. One that is not here is left out. */
  async getAccountProductClusters(accountId: number): Promise<ProductCluster[]> {
    const [account] = await this.databaseService.rows({
      sql: 'SELECT region_of_sales_id, specifier_local_segmentation_three_id FROM accounts WHERE id = ?',
      values: [accountId],
    });
    if (!account) return [];
    const names = clustersToCheck(account[0] as number | null, account[1] as number | null);
    const clusters = await this.databaseService.getRepository(ProductCluster).findWhere({
      condition: 'AND',
      rules: [{ property: 'name', operator: 'in', value: names, type: 'string' }],
    });
    return names.flatMap((name) => clusters.find((cluster) => cluster.name === name) ?? []);
  }
}
