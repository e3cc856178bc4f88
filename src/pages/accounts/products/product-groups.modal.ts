/*
 * Lets the user pick one product group from a list and closes the modal with it.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ProductGroup } from '../../../database/entities/products/product-group';
import { ProductGroupService } from '../../../services/products/product-group.service';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { namesOf } from '../../../shared/pickers/names-of';
import { closeOwnModal } from '../../../shared/pickers/own-modal';

@Component({
  selector: 'page-product-groups',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="directOrders.labels.productGroup"
    loadingMore="products.messages.loadMoreProductGroups"
    [list]="names.list"
    [columns]="names.columns"
    [open]="close"
    (closed)="close()"
  />`,
})
export class ProductGroupsModal {
  /**
   * Serves both ends of the list: as `open` it is handed over to be called with a group, and on
   * `closed` it runs without one, so the opener gets undefined.
   */
  readonly close = closeOwnModal<ProductGroup>();

  /**
   * Supplies the list and its columns together, both built on the product group service.
   */
  protected readonly names = namesOf(inject(ProductGroupService));
}
