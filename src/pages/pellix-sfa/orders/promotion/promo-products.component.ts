/*
 * Lists the products of one kind, ten at a time, with a stepper for each. It keeps no quantities
 * itself: the steppers read from the shared `PromoQuantities` and write back through `choose`, so
 * the other list and the progress see the same figures. The query is made in two steps, a
 * synchronous one that reads the inputs and an asynchronous one that adds what is on offer.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { UtilityService } from '../../../../core/utility.service';
import type { Product } from '../../../../database/entities/products/product';
import type { Stock } from '../../../../services/orders/distributor.service';
import { ProductService } from '../../../../services/products/product.service';
import { VisitInstoreProductsService } from '../../../../services/products/visit-instore-products.service';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { QuantityStepperComponent } from '../../../../shared/orders/quantity-stepper.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { ProductFactsComponent } from '../add-products/product-facts.component';
import type { PromoKind, PromoQuantities } from './promo-quantities';

/** The products that a promotion asks for, or those that it gives, with their quantities on the order. */
@Component({
  selector: 'app-promo-products',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PagedListComponent, ProductFactsComponent, QuantityStepperComponent, RowComponent, RowDirective],
  template: `<app-paged-list
    searchHint="orderDetail.salesPromo.filterBy"
    empty="addProducts.noProdFound"
    loadingMore="products.messages.loadMoreProductGroups"
    [list]="list"
  >
    <app-row *appRow="let product of list">
      <app-product-facts [product]="product" [stock]="kind() === 'criteria' ? stock() : undefined" />
      <app-quantity-stepper
        slot="actions"
        [pack]="product.pack_size"
        [quantity]="quantities().quantityOf(kind(), product)"
        [disabled]="!editable()"
        [full]="kind() === 'benefits' && quantities().isFull(product)"
        (changed)="choose(product, $event)"
      />
    </app-row>
  </app-paged-list>`,
  styles: `
    app-quantity-stepper {
      margin-inline-end: 12px;
    }
  `,
})
export class PromoProductsComponent {
  private readonly products = inject(ProductService);
  private readonly utility = inject(UtilityService);

  readonly kind = input.required<PromoKind>();
  /**
   * The widest choice of the list. While the order is editable, `complete` narrows it further.
   */
  readonly productIds = input.required<number[]>();
  /**
   * The same object for both kinds, since a change to the criteria can take benefits away.
   */
  readonly quantities = input.required<PromoQuantities>();
  readonly stock = input.required<Stock>();
  readonly editable = input(false, { transform: booleanAttribute });

  protected readonly list = pagedList<Product>({
    service: inject(VisitInstoreProductsService),
    where: () => {
      // Read so that `where` depends on it. The value itself is used in `complete`, after this
      // function has returned.
      this.editable();
      const rules = [{ property: 'id', operator: 'in', value: this.productIds() }];
      return { condition: 'AND', rules, orderBy: { sort: 'name' }, limit: 10 };
    },
    // An order that can still change offers what is sold today. What it has already stays.
    complete: async (where) => {
      // An order that can no longer change shows all its promotion's products, whether or not they
      // are still offered.
      if (!this.editable()) return where;
      // These ids come from the order as it was read, not from what is typed. A product set to
      // zero therefore stays in the list and can be raised again.
      const ordered = { property: 'id', operator: 'in', value: this.quantities().orderedIds(this.kind()) };
      return {
        ...where,
        rules: [...where.rules, { condition: 'OR', rules: [await this.products.offered(), ordered] }],
      };
    },
    searchColumns: ['name', 'ean_number', 'native_name'],
  });

  /**
   * The quantity taken may be less than the one asked for: with room for 3 benefits and packs of
   * 2, asking for 9 gives 2. The stepper gets the result back through `quantityOf`.
   */
  protected choose(product: Product, quantity: number): void {
    const losesBenefits = this.quantities().choose(this.kind(), product, quantity);
    // They stand on the other tab.
    if (losesBenefits) {
      this.utility.presentI18nToast({ key: 'orderDetail.message.info.benefitsRemoved', color: 'warning' });
    }
  }
}
