import { Injectable } from '@angular/core';
import { AccountProductClusterService } from './account-product-cluster.service';

/** The clusters that visits found in the stores of the user. */
@Injectable({ providedIn: 'root' })
export class MyAccountProductClusterService extends AccountProductClusterService {
  override readonly readPath = 'mobile-app/my-account-product-clusters';
  override readonly modelStorageKey = 'my-account-product-clusters';
}
