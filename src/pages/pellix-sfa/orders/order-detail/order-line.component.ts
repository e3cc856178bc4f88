import { booleanAttribute, ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { brushOutline, closeOutline, cubeOutline } from 'ionicons/icons';
import type { DirectOrderProduct } from '../../../../database/entities/orders/direct-order-product';
import type { Stock } from '../../../../services/orders/distributor.service';
import { discountOf, unitPrice } from '../../../../services/orders/order-amounts';
import type { LineFaults } from '../../../../services/orders/order-lines';
import type { ProductLine } from '../../../../services/orders/order-readiness.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { QuantityStepperComponent } from '../../../../shared/orders/quantity-stepper.component';
import { MoneyPipe } from '../../../../shared/pipes/money.pipe';
import { ProductExternalIdComponent } from '../../../../shared/products/product-external-id.component';
import { StockQuantityComponent } from '../distributors/stock-quantity.component';
import { ProductNameComponent } from '../product-name.component';
import { LinePromoComponent, type OrderPromo } from '../promotion/line-promo.component';
import { DiscountStepperComponent } from './discount-stepper.component';

/** One product of an order: what it costs, its colour, discount and quantity. */
@Component({
  selector: 'app-order-line',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    DiscountStepperComponent,
    IonIcon,
    LinePromoComponent,
    MoneyPipe,
    ProductExternalIdComponent,
    ProductNameComponent,
    QuantityStepperComponent,
    StockQuantityComponent,
    TranslatePipe,
  ],
  templateUrl: './order-line.component.html',
  styleUrl: './order-line.component.scss',
  host: { role: 'listitem' },
})
export class OrderLineComponent {
  private readonly currentUser = inject(CurrentUser);

  readonly line = input.required<ProductLine>();
  readonly faults = input.required<LineFaults>();
  readonly stock = input.required<Stock>();
  readonly promo = input<OrderPromo>();
  /** The order is open, and nothing of it travels just now. */
  readonly editable = input(false, { transform: booleanAttribute });
  /** The order is approved or rejected: today's catalogue says nothing about it. */
  readonly decided = input(false, { transform: booleanAttribute });
  readonly changed = output<Partial<DirectOrderProduct>>();
  readonly removed = output<void>();
  readonly colorAsked = output<void>();

  protected readonly icons = { brushOutline, closeOutline, cubeOutline };
  protected readonly showsDiscount = computed(() =>
    this.currentUser.may(Permission.ORDER_DETAIL_PRODUCT_SHOW_DISCOUNT_PELLIX_SFA_APP),
  );
  /** Benefits are given as they are. */
  protected readonly canChange = computed(() => this.editable() && !this.line().is_benefit);
  protected readonly canDiscount = computed(
    () =>
      this.canChange() &&
      !!this.line().product_user_discount_allowed &&
      this.currentUser.may(Permission.ORDER_DISCOUNT_PELLIX_SFA_APP),
  );
  protected readonly discount = computed(() => discountOf(this.line()));
  protected readonly price = computed(() => unitPrice(this.line()));
  protected readonly listPrice = computed(
    () => (this.decided() ? null : this.line().product_listprice) ?? this.line().price ?? 0,
  );
  protected readonly product = computed(() => {
    const line = this.line();
    return {
      name: line.product_name ?? String(line.product_id),
      native_name: line.product_native_name,
      sap_vmsta: line.product_sap_vmsta,
      description: line.product_description ?? undefined,
    };
  });

  protected changeQuantity(quantity: number): void {
    if (quantity) this.changed.emit({ quantity });
    else this.removed.emit();
  }
}
