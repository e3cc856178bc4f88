import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { brushOutline, businessOutline, cubeOutline, mapOutline, storefrontOutline } from 'ionicons/icons';
import { AccountShipToType, AccountType3 } from '../../database/entities/accounts/account';

const ICONS: Record<number, string | undefined> = {
  [AccountShipToType.SHIP_TO]: mapOutline,
  [AccountType3.SSO]: storefrontOutline,
  [AccountType3.SPECIFIER]: brushOutline,
  [AccountType3.E_TAIL]: brushOutline,
  [AccountType3.APPLICATOR_PAINTER_COATER_JOBBER]: brushOutline,
  [AccountType3.CONTRACTOR]: brushOutline,
  [AccountType3.WHOLESALER_DISTRIBUTOR]: cubeOutline,
  [AccountType3.WHOLESALER_RESELLER]: cubeOutline,
};

/** What kind of business an account is, by its `ocf_account_type_3_id`. */
@Component({
  selector: 'app-account-icon',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon],
  template: `<ion-icon [icon]="icon()" aria-hidden="true" />`,
  styles: `
    :host {
      display: grid;
      flex: none;
      place-items: center;
      width: 40px;
      height: 40px;
      border-radius: 10px;
      background: var(--pressed);
      color: var(--link);
      font-size: 1.375rem;
    }
  `,
})
export class AccountIconComponent {
  readonly type = input.required<number | null | undefined>();
  protected readonly icon = computed(() => ICONS[this.type() ?? 0] ?? businessOutline);
}
