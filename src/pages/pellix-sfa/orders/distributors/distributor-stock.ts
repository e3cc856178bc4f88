import { computed, inject, type Signal } from '@angular/core';
import { DistributorService, type Stock } from '../../../../services/orders/distributor.service';
import { liveRead } from '../../../../shared/lists/live-read';

/** What the distributor of an order has, for `app-stock-quantity`. Call it where a field is declared. */
export function distributorStock(distributorId: () => number | null | undefined): Signal<Stock> {
  const distributors = inject(DistributorService);
  // Read again for another distributor, not for each change of the order.
  const id = computed(distributorId);
  const stock = liveRead({ read: () => distributors.stockOf(id()), tables: ['distributor_stocks'] });
  return computed(() => stock.value() ?? new Map());
}
