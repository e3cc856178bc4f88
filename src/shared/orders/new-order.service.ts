import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { UtilityService } from '../../core/utility.service';
import { SavedRecordsService } from '../../jobs/saved-records.service';
import { DirectOrderService, NO_PRICELIST, type OrderStart } from '../../services/orders/direct-order.service';
import { PricelistService } from '../../services/products/pricelist.service';
import { SyncDates } from '../../sync/sync-dates.service';

const NO_PRICELISTS_YET = 'directOrders.messages.noPricelistsYet';

/** Starts an order from wherever a user can. */
@Injectable({ providedIn: 'root' })
export class NewOrderService {
  private readonly dates = inject(SyncDates);
  private readonly orders = inject(DirectOrderService);
  private readonly pricelists = inject(PricelistService);
  private readonly router = inject(Router);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);

  /** Whether the price lists were ever read, without which no order can be taken. */
  async isReady(): Promise<boolean> {
    return !!(await this.dates.latest(this.pricelists.modelStorageKey));
  }

  /** Creates the order, lets it leave and opens it, or tells the user why there is none. */
  async start(order: OrderStart): Promise<void> {
    try {
      const { uuid, table } = await this.orders.createOrder(order);
      this.utility.endNotices(['new-order', NO_PRICELIST, NO_PRICELISTS_YET]);
      await this.savedRecords.send({ table, uuid }, 'at once');
      await this.router.navigate(['/sfa-talu/order-detail', uuid]);
    } catch (error) {
      await this.explain(error);
    }
  }

  private async explain(error: unknown): Promise<void> {
    if ((error as Error).message !== NO_PRICELIST) await this.utility.handleError(error, 'new-order');
    else if (await this.isReady()) await this.orders.handleErrorPricelist(error);
    else this.utility.presentI18nToast({ key: NO_PRICELISTS_YET, color: 'danger' });
  }
}
