import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CurrentUser } from '../../session/current-user';
import { Permission } from '../../session/permission';

/** The number by which its user knows a product: some know the EAN, the others that of the order system. */
@Component({
  selector: 'product-external-id-component',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `@if (text(); as text) {
    {{ text | translate }}
  }`,
})
export class ProductExternalIdComponent {
  private readonly currentUser = inject(CurrentUser);
  readonly external_id = input<string | null>();
  readonly ean_number = input<string | null>();

  protected readonly text = computed(() =>
    this.currentUser.may(Permission.ORDER_DETAIL_PRODUCT_SHOW_EAN_PELLIX_SFA_APP)
      ? this.ean_number() || 'products.eanMissing'
      : this.external_id(),
  );
}
