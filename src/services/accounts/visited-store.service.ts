import { Injectable } from '@angular/core';
import { VisitAccountService } from './visit-account.service';

/** The stores that were visited before they went to a colleague: past plans and visits go on naming them. */
@Injectable({ providedIn: 'root' })
export class VisitedStoreService extends VisitAccountService {
  override readonly modelStorageKey = 'visited-stores';

  protected override readsNames(): boolean {
    return true;
  }
}
