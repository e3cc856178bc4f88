/*
 * Edits the stock level and price of each product a campaign asks about. What is shown comes from
 * two layers: the numbers typed in this form, and below them the count already stored today, which
 * comes with the product. Typing cleans the text, turns it into a number and puts a whole `Count`
 * into the form under the product id. Saving passes the products and these typed counts to the
 * service, which writes a row for each product that has an entry.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';
import type { TargetWithCampaign } from '../../../../services/campaigns/campaign.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { MoneyPipe } from '../../../../shared/pipes/money.pipe';
import { ProductExternalIdComponent } from '../../../../shared/products/product-external-id.component';
import { ProductExternalNameComponent } from '../../../../shared/products/product-external-name.component';
import { CardComponent } from '../../../../shared/ui/card.component';
import { correctInput } from '../../../../shared/ui/correct-input';
import { FieldComponent } from '../../../../shared/ui/field.component';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { StockCountsService, type Count, type CountedProduct, type CountPlace } from './stock-counts.service';

/**
 * Fills the half that was not typed: a product with a first level of 7 and no price gets the price
 * 0, so that a count is never half empty.
 */
const NOTHING: Count = { stock_level: 0, product_price: 0 };

/** Takes down what is on the shelf of an account, and at what price. Products that nobody touched are not counted. */
@Component({
  selector: 'app-account-stock-history-info',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    FieldComponent,
    FormModalComponent,
    IonInput,
    ListStateComponent,
    MoneyPipe,
    ProductExternalIdComponent,
    ProductExternalNameComponent,
    TranslatePipe,
  ],
  template: `<app-form-modal wide title="visitPlanningTalu.AccountStockHistory.label" [form]="form" (closed)="close()">
    <app-list-state [state]="products.state()" (retry)="products.reload()" />
    @for (product of products.value(); track product.id) {
      <app-card>
        <h3><product-external-name-component [product]="product" /></h3>
        <p>
          <product-external-id-component [ean_number]="product.ean_number" [external_id]="product.external_id" />
          <span>{{ product.listprice | money: product.listprice_currency }}</span>
          <span
            >{{ product.pack_size || ('common.na' | translate) }} /
            {{ 'visitPlanningTalu.AccountStockHistory.pack' | translate }}</span
          >
        </p>
        <div class="count">
          <app-field label="visitPlanningTalu.AccountStockHistory.quantity">
            <ion-input
              inputmode="numeric"
              placeholder="0"
              [value]="level(product)"
              (ionFocus)="select($event)"
              (ionInput)="typeLevel(product, $event)"
            />
          </app-field>
          <app-field
            [label]="
              ('visitPlanningTalu.AccountStockHistory.value' | translate) + ' (' + product.listprice_currency + ')'
            "
          >
            <ion-input
              inputmode="numeric"
              placeholder="0.00"
              [value]="price(product)"
              (ionFocus)="select($event)"
              (ionInput)="typePrice(product, $event)"
            />
          </app-field>
        </div>
      </app-card>
    }
  </app-form-modal>`,
  styles: `
    h3 {
      margin: 0;
      font-size: 1rem;
      font-weight: 600;
    }
    p {
      display: flex;
      flex-wrap: wrap;
      gap: 2px 16px;
      margin: 4px 0 14px;
      color: var(--muted);
      font-size: 0.875rem;
    }
    .count {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: 28px;
      padding-bottom: 8px;
    }
  `,
})
export class StockCountModal {
  private readonly counts = inject(StockCountsService);

  readonly campaign = input.required<TargetWithCampaign>();
  readonly place = input.required<CountPlace>();
  readonly close = closeOwnModal<void>();

  protected readonly products = liveRead({ read: () => this.counts.productsOf(this.campaign(), this.place()) });
  /** By the id of the product: also a shelf that was found empty is a count. */
  protected readonly form = editedCopy({
    values: (): { counts: Record<number, Count> } => ({ counts: {} }),
    // Visit and campaign together, since one visit can have counts for several campaigns and their
    // entries must not share a key.
    keptFor: () => `${this.place().visitUuid} ${this.place().campaignId}`,
    save: async ({ counts }) => {
      // The products go along because they carry the uuid of an earlier count, with which the
      // service updates the row instead of adding another. The modal closes after the save has
      // gone through; if it throws, it stays open.
      await this.counts.save(this.products.value() ?? [], counts, this.place());
      this.close();
    },
  });

  protected level(product: CountedProduct): string {
    // `??` and not `||`, here and in `countOf`: a counted 0 has to show as 0, unlike a product
    // without a count.
    return String(this.countOf(product)?.stock_level ?? '');
  }

  protected price(product: CountedProduct): string {
    return this.countOf(product)?.product_price.toFixed(2) ?? '';
  }

  /** What is typed replaces the number, wherever the field was touched. */
  protected select({ detail }: CustomEvent<FocusEvent>): void {
    const field = detail.target as HTMLInputElement;
    // `select()` would focus it again, and again behind a dialog that keeps the focus.
    field.setSelectionRange(0, field.value.length);
  }

  protected typeLevel(product: CountedProduct, event: Event): void {
    // Everything but digits is dropped, so a level is a whole number and never negative: "1a2"
    // becomes 12. Text without a digit counts as 0.
    this.change(product, { stock_level: Number(correctInput(event, digitsIn)) });
  }

  /** The last two digits are the decimals: the price shifts in from the right. */
  protected typePrice(product: CountedProduct, event: Event): void {
    // With "2.50" in the field, typing a 5 gives "2.505", its digits are 2505, and the price
    // becomes 25.05. Deleting a digit shifts back: "2.5" is 25 and becomes 0.25. Fifteen digits
    // stay below the largest integer that a number holds exactly, about 9.007e15.
    const price = correctInput(event, (typed) => (Number(digitsIn(typed)) / 100).toFixed(2));
    this.change(product, { product_price: Number(price) });
  }

  private countOf({ id, count }: CountedProduct): Count | undefined {
    // What was typed wins over what is stored. Both number fields and `change` read through here,
    // so they agree on the current count.
    return this.form.record().counts[id!] ?? count;
  }

  private change(product: CountedProduct, values: Partial<Count>): void {
    // The order matters: zeros, then the current count, then the new value. With 7 pieces at 2.50
    // stored, typing level 6 gives 6 at 2.50; the price is kept.
    const count = { ...NOTHING, ...this.countOf(product), ...values };
    // Makes a new object and leaves the one in the form as it is, with the entries of the other
    // products copied over.
    this.form.change('counts', { ...this.form.record().counts, [product.id!]: count });
  }
}

/** As many as a number keeps exactly. */
const digitsIn = (text: string): string => text.replace(/\D/g, '').slice(0, 15);
