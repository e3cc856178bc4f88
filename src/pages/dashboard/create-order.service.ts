import { inject, Injectable } from '@angular/core';
import { AccountsFilterModal } from '../../shared/accounts/accounts-filter.modal';
import { NewOrderService } from '../../shared/orders/new-order.service';
import { PickerService } from '../../shared/pickers/picker.service';

/** Loaded with the first order: the home screen must not wait for it. */
@Injectable({ providedIn: 'root' })
export class CreateOrderService {
  private readonly newOrders = inject(NewOrderService);
  private readonly pickers = inject(PickerService);

  /** Lets the user choose who orders, and opens the order. */
  async start(): Promise<void> {
    const account = await this.pickers.open(AccountsFilterModal, { hideProspects: true });
    if (account?.id) await this.newOrders.start({ accountId: account.id });
  }
}
