/*
 * Describes the list of direct orders shown for an account: its columns, how it reads, and what
 * opening and adding do. Adding stores a new open order on the device and then goes to the same
 * page as opening a row. The function injects the router and the service, so it has to be called
 * in an injection context.
 */
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { DateTimeHelper } from '../../../core/date-time-helper';
import type { Account } from '../../../database/entities/accounts/account';
import { DirectOrderStatus, type DirectOrder } from '../../../database/entities/orders/direct-order';
import { DirectOrderService, ORDER_RELATIONS } from '../../../services/orders/direct-order.service';
import { Permission } from '../../../session/permission';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { recordAddress } from '../../../shared/pages/record-address';
import { singleAction } from '../../../shared/ui/single-action';
import { orderStatus } from '../order-detail/order-status';

/** The orders of an account. */
export function orderList(): RelatedList<Account, DirectOrder> {
  const router = inject(Router);
  const service = inject(DirectOrderService);
  const open = (order: DirectOrder) =>
    router.navigate(['/accounts/detail/direct-order-detail'], { queryParams: { directOrder: recordAddress(order) } });
  /** Stored before it opens, so that the address names it and a reload begins no other one. */
  const create = singleAction(async ({ id }: Account) => {
    const order = {
      account_id: id,
      campaign_id: 0,
      pricelist_id: 0,
      order_date: DateTimeHelper.utcSqlDateString(),
      status_id: DirectOrderStatus.OPEN,
    };
    // The address is made from the record that the service gives back, as the object above has no
    // uuid of its own.
    await open(await service.upsertLocalP(order));
  }, 'direct-order');

  return {
    title: 'directOrders.label',
    empty: 'directOrders.messages.noDirectOrders',
    permission: Permission.ORDERING_QUORVANE_APP,
    readPermission: Permission.READ_DIRECT_ORDERS,
    columns: [
      { label: 'directOrders.labels.orderNumber', width: 3, value: ({ paddedId }) => paddedId },
      { label: 'directOrders.labels.date', width: 3, value: ({ orderDate }) => orderDate, phone: 'detail' },
      {
        label: 'directOrders.labels.campaign',
        width: 4,
        value: ({ campaign_name }) => campaign_name,
        empty: 'common.na',
      },
      {
        label: 'directOrders.labels.priceList',
        width: 4,
        value: ({ pricelist_name }) => pricelist_name,
        empty: 'common.na',
      },
      {
        label: 'directOrders.labels.status',
        width: 3,
        value: ({ status_id }) => orderStatus(status_id)?.text,
        isKey: true,
        // A status that `orderStatus` doesn't know shows no text and takes the tone `open`.
        tone: ({ status_id }) => orderStatus(status_id)?.tone ?? 'open',
      },
    ],
    service,
    // Orders are matched by the id of the account. An account whose id is still null gets an empty
    // list without a query. `ORDER_RELATIONS` goes along with the query.
    read: async ({ id }) =>
      id === null ? [] : service.findLocalP({ account_id: id, deleted_at: null }, ORDER_RELATIONS),
    open,
    // Goes through `singleAction` rather than calling the function directly, since each run stores
    // another order.
    add: (account) => create.start(account),
  };
}
