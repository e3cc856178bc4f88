/*
 * Shows the name of a product, chosen between two spellings by the user's permissions. The same
 * computed flag drives both the star and the colour of the host, so the two cannot disagree.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { star } from 'ionicons/icons';
import { CurrentUser } from '../../session/current-user';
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
  private readonly currentUser = inject(CurrentUser);
  readonly product = input.required<{ name: string; native_name?: string | null; sap_vmsta?: string | null }>();

  /**
   * The permission is the one by which `ProductExternalIdComponent` shows the EAN, so changing who
   * holds it affects both.
   */
  protected readonly isABookmarkProduct = computed(
    () =>
      this.product().sap_vmsta === 'ZS' &&
      this.currentUser.may(Permission.ORDER_DETAIL_PRODUCT_SHOW_EAN_PELLIX_SFA_APP),
  );
  protected readonly name = computed(() => {
    const { name, native_name } = this.product();
    // Without the permission, or when `native_name` is null or empty, the plain `name` is used.
    return (this.currentUser.may(Permission.SHOW_POLISH_PRODUCT_NAME_PELLIX_SFA_APP) && native_name) || name;
  });

  constructor() {
    // The template asks for the icon by name, which works only once its drawing is registered.
    addIcons({ star });
  }
}
