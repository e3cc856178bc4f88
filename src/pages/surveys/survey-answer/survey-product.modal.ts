/*
 * Lets the user pick one product from a searchable list sorted by name, and closes with the tapped
 * product as its result. The price list of the question narrows the query, which starts from the
 * products that are not deleted.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { Product } from '../../../database/entities/products/product';
import { NOT_DELETED } from '../../../database/where-query';
import { PricelistService } from '../../../services/products/pricelist.service';
import { ProductService } from '../../../services/products/product.service';
import { pagedList } from '../../../shared/lists/paged-list';
import { RowDirective } from '../../../shared/lists/row.directive';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { ProductExternalNameComponent } from '../../../shared/products/product-external-name.component';
import { RowComponent } from '../../../shared/ui/row.component';

/** The products with which a question can be answered: those of its price list, or all. */
@Component({
  selector: 'modal-survey-product',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent, ProductExternalNameComponent, RowComponent, RowDirective],
  template: `<app-list-modal title="products.label" [list]="list" (closed)="close()">
    <app-row *appRow="let product of list" (tapped)="close(product)">
      <product-external-name-component [product]="product" />
    </app-row>
  </app-list-modal>`,
})
export class SurveyProductModal {
  private readonly pricelists = inject(PricelistService);

  readonly pricelistId = input<number | null>();
  /**
   * Called without a product when the list is closed, so whoever opened the modal must expect an
   * empty result and leave the answer alone.
   */
  readonly close = closeOwnModal<Product>();

  protected readonly list = pagedList({
    service: inject(ProductService),
    where: { condition: 'AND', rules: [NOT_DELETED], orderBy: { sort: 'name' } },
    // Passed as a function because the input has no value yet while the fields are initialised.
    // Reading `pricelistId` directly here would miss the list of the question.
    complete: (where) => this.pricelists.narrow(where, this.pricelistId()),
    searchColumns: ['id', 'name'],
  });
}
