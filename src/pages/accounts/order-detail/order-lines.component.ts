/*
 * Draws the lines of an order as rows with a quantity stepper, followed by a row of totals, and
 * lets the user add products through a picker. Rows, totals and loading state all come from the
 * `EditedLines` object that the parent passes in, and a changed quantity goes back to it through
 * `change`. Adding takes another path: the chosen products are stored at once, and `added` tells
 * the parent so. The columns depend on whether the order has a campaign.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline } from 'ionicons/icons';
import type { DirectOrder } from '../../../database/entities/orders/direct-order';
import { drawnInBatches } from '../../../shared/lists/drawn-in-batches';
import { QuantityStepperComponent } from '../../../shared/orders/quantity-stepper.component';
import { PickerService } from '../../../shared/pickers/picker.service';
import { MoneyPipe } from '../../../shared/pipes/money.pipe';
import { ProductExternalNameComponent } from '../../../shared/products/product-external-name.component';
import { CardComponent } from '../../../shared/ui/card.component';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent, type Column } from '../../../shared/ui/rows.component';
import { singleAction } from '../../../shared/ui/single-action';
import { ProductsModal } from '../products/products.modal';
import type { EditedLines } from './edited-lines';

/**
 * The cells of a row in the template stand in the order name, price, promotion, quantity. Whoever
 * moves or adds a column has to change the product rows and the totals row as well.
 */
const NAME: Column = { label: 'directOrders.labels.productName', width: 6 };
const PRICE: Column = { label: 'directOrders.labels.listPrice', width: 3 };
const PROMOTION: Column = { label: 'directOrders.labels.indicativePromotionPrice', width: 3 };
const QUANTITY: Column = { label: 'directOrders.labels.quantity', width: 4 };

/** The products of an order of "Quorvane", with their quantities and totals. */
@Component({
  selector: 'app-order-lines',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    MoneyPipe,
    ProductExternalNameComponent,
    QuantityStepperComponent,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  template: `<app-card title="directOrders.products">
    <ion-button slot="actions" size="small" fill="clear" [disabled]="adding.running()" (click)="adding.start()">
      <ion-icon slot="start" [icon]="addIcon" aria-hidden="true" />{{ 'buttons.add' | translate }}
    </ion-button>
    @if (lines().rows().length) {
      <app-rows [columns]="columns()">
        @for (row of drawn(); track row.line.uuid) {
          @let line = row.line;
          <app-row>
            <strong>
              @if (row.product; as product) {
                <product-external-name-component [product]="product" />
              } @else {
                {{ 'common.na' | translate }}
              }
            </strong>
            <span detail>{{ line.product_listprice | money: line.product_listprice_currency }}</span>
            @if (hasCampaign()) {
              <span>-</span>
            }
            <span end>
              <app-quantity-stepper
                live
                cut
                [pack]="1"
                [quantity]="row.quantity"
                (changed)="lines().change(line, $event)"
              />
            </span>
          </app-row>
        }
        <app-row class="totals">
          <strong>{{ 'directOrders.labels.totals' | translate }}</strong>
          <strong detail>
            @for (total of lines().totals().amounts; track total.currency) {
              <div>{{ total.amount | money: total.currency }}</div>
            }
          </strong>
          @if (hasCampaign()) {
            <span>-</span>
          }
          <strong end>{{ lines().totals().pieces }}</strong>
        </app-row>
      </app-rows>
    } @else {
      <app-list-state [state]="lines().state()" text="directOrders.messages.noProducts" (retry)="lines().reload()" />
    }
  </app-card>`,
  styles: `
    :host {
      font-variant-numeric: tabular-nums;
    }
    .totals [end] {
      width: 156px;
      text-align: center;
    }
  `,
})
export class OrderLinesComponent {
  private readonly pickers = inject(PickerService);

  readonly order = input.required<DirectOrder>();
  /**
   * Owned by the parent, which also saves it; this component holds no copy of the quantities.
   */
  readonly lines = input.required<EditedLines>();
  /** New lines are stored already. */
  readonly added = output<void>();

  protected readonly addIcon = addOutline;
  /**
   * An order without a campaign id, be it null or 0, counts as having no campaign.
   */
  protected readonly hasCampaign = computed(() => !!this.order().campaign_id);
  /**
   * Three columns without a campaign, four with one. The template adds its "-" cell under the same
   * condition, in the product rows and in the totals, so that the quantity stays under its
   * heading.
   */
  protected readonly columns = computed(() => [NAME, PRICE, ...(this.hasCampaign() ? [PROMOTION] : []), QUANTITY]);
  /**
   * Affects the product rows alone. The totals are taken from the line store, so they do not
   * depend on how many rows have been drawn so far.
   */
  protected readonly drawn = drawnInBatches(() => this.lines().rows());
  /**
   * The add button is disabled while this runs, from the opening of the picker until the new lines
   * are stored.
   */
  protected readonly adding = singleAction(async () => {
    // Read once, before the picker opens: the price list and the stored lines then belong to the
    // same order, even if the input changes while the user is choosing.
    const order = this.order();
    const products = await this.pickers.open(ProductsModal, { pricelistId: order.pricelist_id });
    // A picker closed without a choice and an empty choice end alike: nothing is stored and
    // `added` stays silent.
    if (!products?.length) return;
    await this.lines().add(order, products);
    // Comes after the await, so a failed `add` emits nothing. The order page answers by raising
    // its `isChanged`, which makes the next save hand the order over again.
    this.added.emit();
  }, 'direct-order');
}
