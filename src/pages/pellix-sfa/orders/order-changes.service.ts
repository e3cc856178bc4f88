import { inject, Injectable } from '@angular/core';
import { UtilityService } from '../../../core/utility.service';
import { DatabaseService } from '../../../database/database.service';
import { ViewUpdateService } from '../../../database/view-update.service';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { DIRECT_ORDER } from '../../../services/approvals/approvables';
import { ApprovalRequests } from '../../../services/approvals/approval-requests.service';
import { saveOrder, type OrderChanges } from '../../../services/orders/save-order';

/** Saves what users change of open orders and their lines: the one way for screens. */
@Injectable({ providedIn: 'root' })
export class OrderChangesService {
  private readonly database = inject(DatabaseService);
  private readonly requests = inject(ApprovalRequests);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);
  private readonly views = inject(ViewUpdateService);

  /**
   * Resolves to whether the order was still open; otherwise nothing is saved, and the user is told of a change that is
   * lost. The order itself leaves when its screen says so, others that lost benefits by this change leave at once. What
   * was submitted before it has to be submitted again, of which the user is told.
   */
  async save(uuid: string, changes: OrderChanges): Promise<boolean> {
    const { written, takenBack, hasLostBenefits } = await saveOrder(this.database, uuid, changes);
    if (!written.length) {
      // Its submission may have left while a dialog was open.
      if (changes.lines?.length || changes.removed?.length || changes.order) {
        this.utility.presentI18nToast({
          key: 'orderDetail.message.info.changeNotSaved',
          color: 'warning',
          stays: true,
        });
      }
      return false;
    }
    this.views.wrote({ direct_orders: written, direct_order_products: [] });
    if (hasLostBenefits) {
      this.utility.presentI18nToast({ key: 'orderDetail.message.info.benefitsRemoved', color: 'warning' });
    }
    this.utility.endNotices(takenBack);
    if (takenBack.length) this.requests.tellTakenBack(DIRECT_ORDER);
    const others = written.filter((each) => each !== uuid);
    if (others.length) await this.savedRecords.send(others.map((each) => ({ table: 'direct_orders', uuid: each })), 'at once'); // prettier-ignore
    return true;
  }
}
