/*
 * Lists the orders stored on the device, narrowed by a tab and a filter and sorted by a choice
 * that is remembered. These three are signals which the where function of the list reads, so
 * changing one of them changes the query. The permissions of the user decide which tabs there are.
 * The filter modal gets a copy of filter and sort, and openFilter writes its result back to the
 * two signals.
 */
import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { barChartOutline, cartOutline } from 'ionicons/icons';
import type { DirectOrder } from '../../../../database/entities/orders/direct-order';
import { joinById, type JoinRelation, NOT_DELETED } from '../../../../database/where-query';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { CurrentUser } from '../../../../session/current-user';
import { HasPermissionDirective } from '../../../../session/has-permission.directive';
import { Permission } from '../../../../session/permission';
import { AccountsFilterModal } from '../../../../shared/accounts/accounts-filter.modal';
import { liveRead } from '../../../../shared/lists/live-read';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { ResyncDataComponent } from '../../../../shared/lists/resync-data.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { NewOrderService } from '../../../../shared/orders/new-order.service';
import { OrderCardComponent } from '../../../../shared/orders/order-card.component';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { FilterActionComponent } from '../../../../shared/ui/filter-action.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { SegmentsComponent } from '../../../../shared/ui/segments.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { storedChoice } from '../../../../shared/ui/stored-choice';
import { SyncSection } from '../../../../sync/sync-section';
import { choicesIn, filterRules, NO_FILTER, type OrderFilter, type OrderSort } from './order-filter';
import { OrderFilterModal } from './order-filter.modal';
import { IN_CANCELLATION, MAIL_TABS, ordersOf, SAP_TABS, type OrderTab } from './order-tabs';

/** An order with what its card tells of its account and its address. */
type ListedOrder = DirectOrder & {
  /**
   * The names follow the aliases in RELATIONS, account and address. They are optional because they
   * come from joins and an order may lack the joined row.
   */
  account_sap_id?: string | null;
  account_external_id?: string | null;
  address_street?: string | null;
  address_housenumber?: string | null;
  address_city?: string | null;
};

/**
 * The currency is found through account.currency_id, so the account has to be joined before it.
 * The address hangs on the order itself.
 */
const RELATIONS: JoinRelation[] = [
  ...joinById('accounts', ['account']),
  { table: 'std_list_items', alias: 'currency', property: 'id', joinProperty: 'account.currency_id' },
  { table: 'addresses', alias: 'address', property: 'id', joinProperty: 'delivery_address_id' },
];

/** The orders on this device, by how far they have come. */
@Component({
  selector: 'order-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    FactComponent,
    FilterActionComponent,
    HasPermissionDirective,
    OrderCardComponent,
    PagedListComponent,
    PageComponent,
    ResyncDataComponent,
    RowComponent,
    RowDirective,
    SegmentsComponent,
    TranslatePipe,
  ],
  templateUrl: './order-list.page.html',
  styleUrl: './order-list.page.scss',
})
export class OrderListPage {
  private readonly newOrders = inject(NewOrderService);
  private readonly orders = inject(DirectOrderService);
  private readonly pickers = inject(PickerService);
  private readonly router = inject(Router);
  private readonly user = inject(CurrentUser);

  /**
   * A template sees only the members of its class, so the enum is handed on here.
   */
  protected readonly permissions = Permission;
  protected readonly syncType = SyncSection.ORDERS;
  protected readonly icons = { barChartOutline, cartOutline };
  /**
   * This permission takes the button away, so it is the user without it who may start orders.
   */
  protected readonly mayStartOrders = computed(
    () => !this.user.may(Permission.HIDE_CREATE_ORDER_BUTTON_PELLIX_SFA_APP),
  );
  protected readonly goesToSap = computed(() => this.user.may(Permission.ORDER_INTEGRATION_SAP_DIRECT_ORDERS));

  /**
   * Counted apart from the list, so the tab for these orders can come and go whichever tab is
   * open.
   */
  private readonly inCancellation = liveRead({
    read: () => this.orders.countWhereP({ condition: 'AND', rules: [NOT_DELETED, ...ordersOf('inCancellation')] }),
    tables: ['direct_orders'],
  });
  /**
   * With both permissions e-mail wins over SAP, and with neither there are no tabs. The extra tab
   * joins only a row of tabs that exists: a SAP user with two orders in cancellation gets seven
   * tabs, and with a count of 0, or one not read yet, the usual six.
   */
  protected readonly tabs = computed(() => {
    const isMailed = this.user.may(Permission.ORDER_INTEGRATION_EMAIL_DIRECT_ORDERS);
    const tabs = isMailed ? MAIL_TABS : this.goesToSap() ? SAP_TABS : [];
    // Builds a new array instead of pushing, since MAIL_TABS and SAP_TABS are constants of their
    // module and would keep the addition.
    return tabs.length && this.inCancellation.value() ? [...tabs, IN_CANCELLATION] : tabs;
  });
  protected readonly tab = signal<OrderTab>('all');
  /**
   * Stored under its own key, so the sort outlives a change of tab, which resets the filter.
   */
  private readonly sort = storedChoice<OrderSort>('listOrderBy.tmp', 'updated_at');
  /** Another tab shows all of its orders. */
  protected readonly filter = linkedSignal<OrderTab, OrderFilter>({ source: this.tab, computation: () => NO_FILTER });
  /**
   * Built from the filter alone: a sort hides no order, so it is not among the texts.
   */
  protected readonly inForce = computed(() => choicesIn(this.filter()));

  /**
   * The accounts are named as a further table because the cards show fields of the account.
   */
  protected readonly list = pagedList<ListedOrder>({
    service: this.orders,
    relations: RELATIONS,
    tables: ['accounts'],
    // All rules are joined with AND, so the draft tab with account 7 asks for orders that are not
    // deleted, are drafts and belong to account 7. DESC puts the latest time first for either
    // sort.
    where: () => ({
      condition: 'AND',
      rules: [NOT_DELETED, ...ordersOf(this.tab()), ...filterRules(this.filter())],
      orderBy: { sort: this.sort(), order: 'DESC' },
    }),
  });

  protected readonly newOrder = singleAction(async () => {
    const account = await this.pickers.open(AccountsFilterModal, { hideProspects: true });
    // Closing the picker without a choice starts nothing. The type lets id be empty, and the !
    // relies on a picked account having one.
    if (account) await this.newOrders.start({ accountId: account.id! });
  }, 'order-list');

  protected async openFilter(): Promise<void> {
    // The modal takes filter and sort as one object, so they are merged into a new one and the
    // signals stay untouched while the user edits.
    const chosen = await this.pickers.open(OrderFilterModal, { listedBy: { ...this.filter(), sort: this.sort() } });
    // A form saved empty still comes back as an object and clears the filter. Without a result,
    // filter and sort stay as they were.
    if (!chosen) return;
    // Takes the sort out, so that what remains is a plain OrderFilter for the filter signal.
    const { sort, ...filter } = chosen;
    this.filter.set(filter);
    // An unchanged sort is not written to the stored choice again.
    if (sort !== this.sort()) this.sort.set(sort);
  }

  protected open({ uuid }: DirectOrder): void {
    void this.router.navigate(['/sfa-talu/order-detail', uuid]);
  }

  /**
   * Gives a translation key, not a text. An external_id is looked at first, so an order that has
   * both fields counts as received, one with just the sending time as sent, and one with neither
   * as not available.
   */
  protected sapStatus({ external_id, sent_to_external_at }: DirectOrder): string {
    return external_id
      ? 'directOrders.messages.receivedAtSAP'
      : sent_to_external_at
        ? 'directOrders.messages.senToSAP'
        : 'common.na';
  }

  /**
   * Empty parts are dropped before each join, so no separator is left over. Main Street, 5 and
   * Graz give "Main Street 5, Graz", the city alone gives "Graz", and an order without an address
   * gives an empty text.
   */
  protected address({ address_street, address_housenumber, address_city }: ListedOrder): string {
    const street = [address_street, address_housenumber].filter(Boolean).join(' ');
    return [street, address_city].filter(Boolean).join(', ');
  }
}
