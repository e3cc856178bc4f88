import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ProductGroup } from '../../../database/entities/products/product-group';
import { ProductGroupService } from '../../../services/products/product-group.service';
import { nameColumn } from '../../../shared/lists/list-column';
import { pagedList } from '../../../shared/lists/paged-list';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../shared/pickers/own-modal';

@Component({
  selector: 'page-product-groups',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="directOrders.labels.productGroup"
    loadingMore="products.messages.loadMoreProductGroups"
    [list]="list"
    [columns]="columns"
    [open]="close"
    (closed)="close()"
  />`,
})
export class ProductGroupsModal {
  readonly close = closeOwnModal<ProductGroup>();

  protected readonly columns = nameColumn<ProductGroup>(({ name }) => name);
  protected readonly list = pagedList({
    service: inject(ProductGroupService),
    where: {
      condition: 'AND',
      rules: [{ property: 'deleted_at', operator: '=', value: null }],
      orderBy: { sort: 'name' },
    },
    searchColumns: ['id', 'name'],
  });
}
