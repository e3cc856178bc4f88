/*
 * Shows the name of a product, with one computed flag behind both the star and the green colour of
 * the host. The flag and the name both ask `may`, which reads the user signal, so they are worked
 * out again when the product or the user changes.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { star } from 'ionicons/icons';
import { AuthService } from '../../session/auth.service';
import { Permission } from '../../session/permission';

/** The name of a product as its user knows it, with a star at products of the kind "ZS" where the user is to see them. */
@Component({
  selector: 'product-external-name-component',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon],
  template: `@if (isABookmarkProduct()) {
      <ion-icon name="star" color="warning" aria-hidden="true" />
    }
    {{ name() }}`,
  styles: `
    :host(.bookmark) {
      color: #556b2f;
    }
    ion-icon {
      vertical-align: -2px;
    }
  `,
  host: { '[class.bookmark]': 'isABookmarkProduct()' },
})
export class ProductExternalNameComponent {
  /**
   * Undefined until the observable has emitted: `may` then refuses, so there is no star and `name`
   * is shown.
   */
  private readonly user = toSignal(inject(AuthService).authenticatedUser$);
  readonly product = input.required<{ name: string; native_name?: string | null; sap_vmsta?: string | null }>();

  protected readonly isABookmarkProduct = computed(
    () => this.product().sap_vmsta === 'ZS' && this.may('order_detail_product_show_ean_pellix_sfa_app'),
  );
  protected readonly name = computed(() => {
    const { name, native_name } = this.product();
    // A missing permission, a null and an empty `native_name` all fall back to `name`, because of
    // `||`.
    return (this.may(Permission.SHOW_POLISH_PRODUCT_NAME_PELLIX_SFA_APP) && native_name) || name;
  });

  constructor() {
    addIcons({ star });
  }

  private may(permission: string): boolean {
    return !!this.user()?.hasPermissions([permission]);
  }
}
