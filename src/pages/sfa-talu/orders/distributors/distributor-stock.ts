import { computed, inject, type Signal } from '@angular/core';
import { DistributorService, type Stock } from '../../../../services/orders/distributor.service';
import { liveRead } from '../../../../shared/lists/live-read';

/** What the distributor of an order has, for `app-stock-quantity`. Call it where a field is declared. */
export function distributorStock(distributorId: () => number | null | undefined): Signal<Stock> {
  const distributors = inject(DistributorService);
  const stock = liveRead({ read: () => distributors.stockOf(distributorId()), tables: ['distributor_stocks'] });
  return computed(() => stock.value() ?? new Map());
}
