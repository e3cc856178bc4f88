import { Injectable } from '@angular/core';
import { BEGUN } from '../../database/entities/visits/visit';
import { liveIds } from '../../database/sql';
import type { ParentRows } from '../../sync/known-parents';
import { AccountProductClusterService } from './account-product-cluster.service';

/** The clusters that visits found in the stores of the user. */
@Injectable({ providedIn: 'root' })
export class MyAccountProductClusterService extends AccountProductClusterService {
  override readonly readPath = 'mobile-app/my-account-product-clusters';
  override readonly modelStorageKey = 'my-account-product-clusters';

  /** A visit that the user takes over from a colleague may have been checked long ago. */
  protected override parents(): ParentRows {
    const ids = `${liveIds('visits')} AND status_id IN (${BEGUN.join()})`;
    return { field: 'visit_id', ids, besides: true, knownWithoutNote: true };
  }
}
