/*
 * Shows the orders of one account in a card, with a button that starts a new order for it. The
 * paged list reads the orders by the account's id, and a tap on a row opens that order. For
 * accounts of others the list is left out, while the button stays. The button depends on a
 * permission, on there being pricelists, and on no start being under way.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { cartOutline } from 'ionicons/icons';
import type { Account } from '../../../../database/entities/accounts/account';
import type { DirectOrder } from '../../../../database/entities/orders/direct-order';
import { NOT_DELETED } from '../../../../database/where-query';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { liveRead } from '../../../../shared/lists/live-read';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { NewOrderService } from '../../../../shared/orders/new-order.service';
import { OrderCardComponent } from '../../../../shared/orders/order-card.component';
import { CardComponent } from '../../../../shared/ui/card.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { singleAction } from '../../../../shared/ui/single-action';

/** The orders of an account, the one changed last first, and the start of a new one. */
@Component({
  selector: 'app-account-orders',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    IonButton,
    IonIcon,
    OrderCardComponent,
    PagedListComponent,
    RowComponent,
    RowDirective,
    TranslatePipe,
  ],
  template: `<app-card title="accountDetail.orders">
    <ng-container ngProjectAs="[slot=actions]">
      @if (mayStartOrders) {
        <ion-button
          size="small"
          fill="clear"
          [disabled]="hasPricelists.value() === false || newOrder.running()"
          (click)="newOrder.start()"
        >
          <ion-icon slot="start" [icon]="cart" aria-hidden="true" />{{ 'accountDetail.newOrder' | translate }}
        </ion-button>
      }
    </ng-container>
    @if (!isOfOthers()) {
      <app-paged-list [list]="orders" [searchable]="false" empty="directOrders.messages.noDirectOrders">
        <app-row *appRow="let order of orders" (tapped)="open(order)">
          <app-order-card [order]="order" [currency]="account().currency_i18n_key" />
        </app-row>
      </app-paged-list>
    }
  </app-card>`,
})
export class AccountOrdersComponent {
  private readonly newOrders = inject(NewOrderService);
  private readonly router = inject(Router);

  readonly account = input.required<Account>();
  /** Their orders are not on this device, but the user may take one for them. */
  readonly isOfOthers = input(false);

  protected readonly cart = cartOutline;
  /**
   * This permission takes away instead of granting, hence the negation. It is read once, when the
   * component is created.
   */
  protected readonly mayStartOrders = !inject(CurrentUser).may(Permission.HIDE_CREATE_ORDER_BUTTON_PELLIX_SFA_APP);
  /**
   * Tied to the pricelists table, so that the button can follow a change there. The template
   * disables it only on false, so it is not blocked while the first answer is still undefined.
   */
  protected readonly hasPricelists = liveRead({ read: () => this.newOrders.isReady(), tables: ['pricelists'] });
  protected readonly orders = pagedList<DirectOrder>({
    service: inject(DirectOrderService),
    // A function, because the required account input has no value yet when this field is
    // initialised; it is read when the list asks for its condition.
    where: () => ({
      condition: 'AND',
      rules: [NOT_DELETED, { property: 'account_id', operator: '=', value: this.account().id }],
      orderBy: { sort: 'updated_at', order: 'DESC' },
    }),
  });
  /**
   * While a start is running, running() disables the button, so a second tap does not begin
   * another order. The id is asserted, so the account handed in must have one.
   */
  protected readonly newOrder = singleAction(
    () => this.newOrders.start({ accountId: this.account().id! }),
    'account-detail',
  );

  /**
   * The uuid is a path segment of its own here, not a named parameter. The result of the
   * navigation is not waited for.
   */
  protected open({ uuid }: DirectOrder): void {
    void this.router.navigate(['/sfa-talu/order-detail', uuid]);
  }
}
