import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Stock } from '../../../../services/orders/distributor.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';

/** How many of a product the order's distributor has. Who chooses no distributors sees nothing. */
@Component({
  selector: 'app-stock-quantity',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `@if (isShown()) {
    <span [class.there]="quantity()">{{ text() | translate: { available: quantity() } }}</span>
  }`,
  styles: `
    span {
      color: var(--bad);
      font-size: 0.8125rem;
      font-weight: 600;
    }
    .there {
      color: var(--good);
    }
  `,
})
export class StockQuantityComponent {
  private readonly currentUser = inject(CurrentUser);

  readonly stock = input.required<Stock>();
  readonly productId = input.required<number | null>();
  /** Whether the product itself is a benefit: of these nobody tells the stock. */
  readonly benefit = input<number | null>();

  protected readonly isShown = computed(
    () => !this.benefit() && this.currentUser.may(Permission.SHOW_DISTRIBUTOR_ON_ORDER_DETAIL_HEADER_PELLIX_SFA_APP),
  );
  protected readonly quantity = computed(() => Math.max(0, this.stock().get(this.productId()!) ?? 0));
  protected readonly text = computed(() => {
    const known = this.stock().get(this.productId()!);
    if (this.quantity()) return 'distributorStock.stock_available';
    return known === 0 ? 'distributorStock.out_of_stock' : 'distributorStock.stock_unavailable';
  });
}
