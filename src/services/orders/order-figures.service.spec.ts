/*
 * Checks the sales figures of a team against orders, plans and lines kept on a device. Nearly
 * every row differs from a valid order in one respect, so a condition missing from the queries
 * changes a count or a sum. The second test follows the lines of a single order into their
 * segments.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { User } from '../../database/entities/users/user';
import { OrderFiguresService } from './order-figures.service';

const HUF = 1;
const AT = '2024-05-10 10:00:00';

let device: Device;
let app: Injector;

beforeEach(async () => {
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('rep.sfa');
  await keepHere(app, 'std_list_items', [{ id: HUF, type: 'currency', value: 'huf' }]);
  // Account 3 has another currency than the user, so neither its orders nor its plans may count.
  await keepHere(app, 'accounts', [
    { id: 1, currency_id: HUF, owner_id: 7 },
    { id: 2, currency_id: HUF, owner_id: 8 },
    { id: 3, currency_id: 2, owner_id: 7 },
  ]);
});
afterEach(() => device.end());

/**
 * The user stays the same in every call and sets the currency; `userIds` alone decides whose
 * orders are read.
 */
const read = (userIds: number[]) =>
  app.get(OrderFiguresService).read({
    user: new User({ id: 7, currency_id: HUF }),
    userIds,
    from: '2024-05-01 00:00:00',
    to: '2024-05-10 23:59:59',
    withSegments: true,
  });

it('adds up the approved orders of a team in its currency, and apart from them the cancelled ones', async () => {
  const order = { account_id: 1, owner_id: 7, approval_status_id: 590003, submitted_at: AT, price: 0.1 };
  // The first three rows count: 0.1 + 0.2 + 0.1 = 0.4, two of them on the very edges of the
  // period. Then come a foreign currency, an owner outside the team, another status, a time too
  // early and a deleted order. Of the cancelled two, only the one created within the period
  // counts, although it was submitted before.
  const rows = [
    {},
    { price: 0.2, submitted_at: '2024-05-01 00:00:00' },
    { account_id: 2, owner_id: 8, submitted_at: '2024-05-10 23:59:59' },
    { account_id: 3 },
    { owner_id: 9 },
    { approval_status_id: 590002 },
    { submitted_at: '2024-04-30 23:59:59' },
    { deleted_at: AT },
    { sent_cancellation_at: AT, created_at: '2024-05-02 10:00:00', submitted_at: '2024-04-02 10:00:00', price: 5 },
    { sent_cancellation_at: AT, created_at: '2024-04-30 10:00:00' },
  ];
  await keepHere(app, 'direct_orders', rows.map((row, i) => ({ id: i + 1, ...order, ...row }))); // prettier-ignore
  const plan = { month: 3500005, year: 2024, account_id: 1, total_value: 1 };
  // Only the first plan fits both month and currency, so the target is 1 and 0.4 reaches 40
  // percent of it.
  await keepHere(app, 'assortment_plans', [plan, { ...plan, month: 3500004 }, { ...plan, account_id: 3 }]);

  expect(await read([7, 8])).toEqual({
    currency: 'stdlistitems.currency.huf',
    orders: 3,
    accounts: 2,
    total: 0.4,
    average: 0.4 / 3,
    cancelled: 1,
    cancelledTotal: 5,
    target: 1,
    reached: 40,
    segments: [],
  });
  // User 8 has one order, but no plan for his account: without a target, `reached` is 0.
  expect(await read([8])).toMatchObject({ orders: 1, total: 0.1, target: 0, reached: 0 });
  expect(await read([])).toMatchObject({ orders: 0, average: 0, segments: [] });
});

it('splits what was sold by segment, and counts unknown segments as others', async () => {
  const order = { account_id: 1, owner_id: 7, approval_status_id: 590003, submitted_at: AT, price: 300 };
  await keepHere(app, 'direct_orders', [{ id: 1, uuid: 'order', ...order }]);
  await keepHere(app, 'products', [410009, 410007, 5].map((segment_id, i) => ({ id: i + 1, segment_id }))); // prettier-ignore
  const line = { direct_order_uuid: 'order', quantity: 1, price: 100 };
  const half = { user_discount_percentage: 50, total_discount_percentage: 50 };
  // Each segment comes to 100. Product 2 costs 2 × 100 less 50 percent; the others get 60 from an
  // unknown segment and 40 from product 99, which has no row. The deleted line is ignored.
  await keepHere(app, 'direct_order_products', [
    { product_id: 1, ...line },
    { product_id: 2, ...line, quantity: 2, ...half },
    { product_id: 3, ...line, price: 60 },
    { product_id: 99, ...line, price: 40 },
    { product_id: 2, ...line, deleted_at: AT },
  ]);
  const { segments } = await read([7]);
  // The order is that of the service's own list of segments, not that of the lines or amounts.
  expect(segments.map(({ code, total, share }) => [code, total, share])).toEqual([
    ['PIP', 100, 33.33],
    ['WMC', 100, 33.33],
    ['OTH', 100, 33.33],
  ]);
});
