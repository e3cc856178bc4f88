/*
 * Shows the accounts of the user or of chosen colleagues, and lets him call, start an order or
 * open the details. The filter list supplies the rows and passes them through withLastOrders,
 * which attaches the last submission to each. What a row then shows depends on signals: the
 * permission to order, the scope of the filter and whether price lists are there. A change of
 * scope therefore hides or shows last orders without touching the rows.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { alertCircle, callOutline, cartOutline, warning } from 'ionicons/icons';
import { Launcher } from '../../../../platform/launcher';
import { AccountScope } from '../../../../services/accounts/accounts-filter';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { CurrentUser } from '../../../../session/current-user';
import { HasPermissionDirective } from '../../../../session/has-permission.directive';
import { Permission } from '../../../../session/permission';
import { AccountIconComponent } from '../../../../shared/accounts/account-icon.component';
import { accountsFilterList, type ListedAccount } from '../../../../shared/accounts/accounts-filter-list';
import { liveRead } from '../../../../shared/lists/live-read';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { ResyncDataComponent } from '../../../../shared/lists/resync-data.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { NewOrderService } from '../../../../shared/orders/new-order.service';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { FilterActionComponent } from '../../../../shared/ui/filter-action.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { SyncSection } from '../../../../sync/sync-section';
import { lastOrder, type LastOrder } from './last-order';

/**
 * The last order is optional because the rows come from the list without it and get it in
 * withLastOrders.
 */
type AccountCard = ListedAccount & { lastOrder?: LastOrder };

/** The accounts that the user works with: who they are, and who has not ordered for long. */
@Component({
  selector: 'app-my-accounts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AccountIconComponent,
    ActionBarComponent,
    FactComponent,
    FilterActionComponent,
    HasPermissionDirective,
    IonButton,
    IonIcon,
    PagedListComponent,
    PageComponent,
    ResyncDataComponent,
    RowComponent,
    RowDirective,
    TranslatePipe,
  ],
  templateUrl: './my-accounts.page.html',
  styleUrl: './my-accounts.page.scss',
})
export class MyAccountsPage {
  private readonly launcher = inject(Launcher);
  private readonly newOrders = inject(NewOrderService);
  private readonly orders = inject(DirectOrderService);
  private readonly router = inject(Router);
  private readonly user = inject(CurrentUser);

  protected readonly syncType = SyncSection.ACCOUNTS;
  protected readonly permissions = Permission;
  protected readonly icons = { bad: alertCircle, wait: warning, call: callOutline, cart: cartOutline };

  protected readonly accounts = accountsFilterList({
    // Wrapped in an arrow function so that withLastOrders keeps its `this` when the list calls it.
    prepare: (accounts) => this.withLastOrders(accounts),
    tables: ['direct_orders'],
  });
  /**
   * Read as a live value because the answer can change while the page is open, when rows of
   * pricelists change. It has no value until the first read is done.
   */
  private readonly hasPricelists = liveRead({ read: () => this.newOrders.isReady(), tables: ['pricelists'] });
  private readonly mayOrder = computed(() => this.user.may(Permission.ORDERING_PELLIX_SFA_APP));
  /**
   * True only for the scope of chosen users; lastOrder and open both depend on it.
   */
  private readonly isOfOthers = computed(() => this.accounts.filter().showAccounts === AccountScope.USER);

  /**
   * The two actions take different arguments but share the key 'my-accounts'.
   */
  protected readonly call = singleAction((phone: string) => this.launcher.dial(phone), 'my-accounts');
  protected readonly newOrder = singleAction((accountId: number) => this.newOrders.start({ accountId }), 'my-accounts');

  /** What others agreed with their customers is not on this device. */
  protected lastOrder({ is_prospect, lastOrder }: AccountCard): LastOrder | undefined {
    // All three conditions must hold: with the permission and the own scope, a customer shows his
    // last order, while a prospect shows nothing. The value stays on the row, so switching back to
    // the own scope shows it again.
    return this.mayOrder() && !this.isOfOthers() && !is_prospect ? lastOrder : undefined;
  }

  protected takesOrders({ id, is_prospect }: AccountCard): boolean {
    // An order is started by the local id, so a row without one can't take any. The double
    // negation also turns a price list answer that is not there yet into false, so nothing is
    // offered before it is known.
    return !!id && !is_prospect && this.mayOrder() && !!this.hasPricelists.value();
  }

  protected open({ uuid, owner_id }: AccountCard): void {
    // The owner is passed on only when looking at the accounts of others and the owner is known;
    // otherwise the empty object adds nothing to the address.
    const filteredUser = this.isOfOthers() && owner_id ? { filteredUser: owner_id } : {};
    // The router turns an object among the commands into matrix parameters: owner 12 of account
    // abc gives /sfa-talu/account-detail/abc;filteredUser=12.
    void this.router.navigate(['/sfa-talu/account-detail', uuid, filteredUser]);
  }

  private async withLastOrders(accounts: AccountCard[]): Promise<AccountCard[]> {
    // Asks for all the rows of the batch at once instead of once per account.
    const submissions = await this.orders.lastSubmissions(accounts.map(({ id }) => id));
    // Writes into the rows it was given and returns the same array. An account without an entry in
    // the map gets undefined, which lastOrder answers with 'accountList.never' and the warning
    // 'bad'.
    for (const account of accounts) account.lastOrder = lastOrder(submissions.get(account.id!));
    return accounts;
  }
}
