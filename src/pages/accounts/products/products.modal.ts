/*
 * Offers products in a paged, searchable list from which several can be ticked, and closes with
 * the ticked ones. Two things narrow the list: a product group, which the user picks in a second
 * modal and which becomes part of the query, and a price list, which the opener passes in and
 * which `complete` applies to the finished condition. The ticked products are kept in `selection`,
 * apart from the list that is drawn.
 */
import { ChangeDetectionStrategy, Component, inject, input, signal } from '@angular/core';
import type { Product } from '../../../database/entities/products/product';
import type { ProductGroup } from '../../../database/entities/products/product-group';
import { NOT_DELETED } from '../../../database/where-query';
import { PricelistService } from '../../../services/products/pricelist.service';
import { ProductService } from '../../../services/products/product.service';
import { pagedList } from '../../../shared/lists/paged-list';
import { RowDirective } from '../../../shared/lists/row.directive';
import { selectMany } from '../../../shared/lists/selection';
import { ChosenRowsComponent } from '../../../shared/pickers/chosen-rows.component';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { PickerService } from '../../../shared/pickers/picker.service';
import { ProductExternalNameComponent } from '../../../shared/products/product-external-name.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { ProductGroupsModal } from './product-groups.modal';

/** Any number of products, of one price list or of all. */
@Component({
  selector: 'page-products',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChosenRowsComponent, ListModalComponent, ProductExternalNameComponent, RowComponent, RowDirective],
  template: `<app-list-modal
    title="products.label"
    loadingMore="products.messages.loadMoreProductGroups"
    [list]="list"
    [selection]="selection"
    (closed)="close($event)"
  >
    <app-chosen-rows
      slot="top"
      label="directOrders.labels.productGroup"
      [text]="nameOf"
      [pick]="pickGroup"
      [(rows)]="groups"
    />
    <app-row *appRow="let product of list" [checked]="selection.has(product)" (tapped)="selection.toggle(product)">
      <strong><product-external-name-component [product]="product" /></strong>
    </app-row>
  </app-list-modal>`,
})
export class ProductsModal {
  private readonly pickers = inject(PickerService);
  private readonly pricelists = inject(PricelistService);

  /** Only the products of this price list. */
  readonly pricelistId = input<number>();
  readonly close = closeOwnModal<Product[]>();

  /** One at most. */
  protected readonly groups = signal<ProductGroup[]>([]);
  /**
   * Handed to the template as a function that is called for a chosen group, hence an arrow without
   * `this`.
   */
  protected readonly nameOf = ({ name }: ProductGroup) => name;
  /**
   * Wraps the one group in an array, the form in which `groups` holds it. A picker that was
   * dismissed gives undefined instead of an empty array, so "nothing picked" differs from "no
   * group".
   */
  protected readonly pickGroup = async () => {
    const group = await this.pickers.open(ProductGroupsModal);
    return group && [group];
  };
  /**
   * Tapping a row toggles its product here, and the row's tick is read from here too.
   */
  protected readonly selection = selectMany<Product>();
  protected readonly list = pagedList({
    service: inject(ProductService),
    // Built from the present `groups`: without a group only the deleted products are left out,
    // while a group with id 7 adds `product_group_id = 7`. The rules are joined by AND, so two
    // groups would ask for a product in both at once and find none; that is why `groups` holds one
    // at most.
    where: () => ({
      condition: 'AND',
      rules: [
        NOT_DELETED,
        ...this.groups().map(({ id }) => ({ property: 'product_group_id', operator: '=', value: id })),
      ],
      orderBy: { sort: 'name' },
    }),
    // The price list goes through the service because it is no plain rule on a product column
    // here. The id is undefined where the opener gave none.
    complete: (where) => this.pricelists.narrow(where, this.pricelistId()),
    searchColumns: ['id', 'name'],
  });
}
