import { Injectable } from '@angular/core';
import { AccountProductClusterService } from './account-product-cluster.service';

/** Those of the user's accounts. */
@Injectable({ providedIn: 'root' })
export class MyAccountProductClusterService extends AccountProductClusterService {
  override readonly readPath = 'mobile-app/my-account-product-clusters';
  override readonly modelStorageKey = 'my-account-product-clusters';
}
