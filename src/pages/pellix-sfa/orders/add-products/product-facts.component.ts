/*
 * Shows the name, numbers, list price, stock and pack size of one product, followed by whatever
 * the parent puts inside the element. It holds no state and loads nothing: everything comes from
 * the two inputs, and the price is formatted in the currency of the product. A pack size of null
 * or 0 is shown as the translated 'common.na'. The stock covers more than this product, so the id
 * is handed on with it.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Product } from '../../../../database/entities/products/product';
import type { Stock } from '../../../../services/orders/distributor.service';
import { MoneyPipe } from '../../../../shared/pipes/money.pipe';
import { ProductExternalIdComponent } from '../../../../shared/products/product-external-id.component';
import { StockQuantityComponent } from '../distributors/stock-quantity.component';
import { ProductNameComponent } from '../product-name.component';

/** What somebody has to know of a product before he orders it. More can stand in the element. */
@Component({
  selector: 'app-product-facts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [MoneyPipe, ProductExternalIdComponent, ProductNameComponent, StockQuantityComponent, TranslatePipe],
  template: `@let product = this.product();
    <app-product-name [product]="product" />
    <small>
      <product-external-id-component [external_id]="product.external_id" [ean_number]="product.ean_number" />
    </small>
    <div class="price">{{ product.listprice | money: product.listprice_currency }}</div>
    @if (stock(); as stock) {
      <app-stock-quantity [stock]="stock" [productId]="product.id" [benefit]="product.is_benefit" />
    }
    <small>{{ 'addProducts.pack' | translate }}: {{ product.pack_size || ('common.na' | translate) }}</small>
    <ng-content />`,
  styles: `
    :host {
      display: block;
    }
    .price {
      font-variant-numeric: tabular-nums;
    }
  `,
})
export class ProductFactsComponent {
  /**
   * Required, because the template reads its fields without a check for a missing product.
   */
  readonly product = input.required<Product>();
  /** Of the distributor; without it nothing is said of it. */
  readonly stock = input<Stock>();
}
