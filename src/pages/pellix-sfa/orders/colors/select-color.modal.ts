import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { ProductColor } from '../../../../database/entities/products/product-color';
import { NOT_DELETED, type WhereQuery } from '../../../../database/where-query';
import { ProductColorService } from '../../../../services/products/product-color.service';
import { ProductProductColorService } from '../../../../services/products/product-product-color.service';
import { nameColumn } from '../../../../shared/lists/list-column';
import { pagedList } from '../../../../shared/lists/paged-list';
import { ListModalComponent } from '../../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';

/** The colours of a product, or of a list. Without either, all of them. */
@Component({
  selector: 'app-select-color',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="orderDetail.selectColorModal.label"
    searchHint="orderDetail.selectColorModal.searchColor"
    empty="orderDetail.selectColorModal.noColorsFound"
    [list]="list"
    [columns]="columns"
    [open]="close"
    (closed)="close()"
  />`,
})
export class SelectColorModal {
  private readonly links = inject(ProductProductColorService);

  readonly productId = input<number>();
  /** Ids of the only colours to choose from. */
  readonly filterByIds = input<number[]>();
  readonly close = closeOwnModal<ProductColor>();

  protected readonly columns = nameColumn<ProductColor>(({ name }) => name);
  protected readonly list = pagedList({
    service: inject(ProductColorService),
    where: (): WhereQuery => {
      // Asked here, so that the list follows them.
      this.productId();
      this.filterByIds();
      return { condition: 'AND', rules: [NOT_DELETED], orderBy: { sort: 'name' } };
    },
    complete: async (where) => {
      const productId = this.productId();
      const ids = productId ? await this.links.findProductColorIdsByProduct({ productId }) : this.filterByIds();
      return ids ? { ...where, rules: [...where.rules, { property: 'id', operator: 'in', value: ids }] } : where;
    },
    searchColumns: ['id', 'name'],
  });
}
