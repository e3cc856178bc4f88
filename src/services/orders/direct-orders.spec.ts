/*
 * Exercises direct orders and their lines on a simulated device that talks to a simulated back
 * end, from the draft through the exchange to the order handling queue. Before each test, both are
 * built anew, a user is logged in, and the order service is taken from that device's injector.
 * Tests put rows on the device with keepHere or the services' upserts and rows on the server with
 * backend.data, then compare the two sides after a call. Where orders and lines are both
 * exchanged, orders go first, because a line reaches the server with its order's id.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { NoticesService } from '../../core/notices.service';
import { PricingRuleType } from '../../database/entities/products/pricing-rule';
import { KeyValueStore } from '../../platform/key-value-store';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { Permission } from '../../session/permission';
import { DirectOrderProductService } from './direct-order-product.service';
import { DirectOrderService } from './direct-order.service';

const USER = 'rep.quorvane';
const USER_ID = 1004;
/**
 * The queue is stored under the login name, so this key has to match the user who is logged in
 * below. Tests read it straight from the store to see what really persists.
 */
const LIST = `${USER}.direct-order-handling-list`;
const SFA_PRICELIST = { id: 5, type_id: 180008 };

let backend: Backend;
let device: Device;
let app: Injector;
let orders: DirectOrderService;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  // Starts without rows, so whole-table comparisons such as the list of handled orders see only
  // what a test put there.
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn(USER);
  orders = app.get(DirectOrderService);
});
afterEach(() => device.end());

it('creates a draft through the distributor chosen last, for whoever delegated the account', async () => {
  // No price list is stored yet, so creation has to fail before a draft is written.
  await expect(orders.createOrder({ accountId: 1 })).rejects.toThrow('directOrders.messages.pricelistErrorMessage');
  // Has the right type but is deleted, so the drafts must get price list 5 and not 4.
  const deleted = { id: 4, type_id: 180008, deleted_at: '2024-05-01 10:00:00' };
  await keepHere(app, 'pricelists', [deleted, { ...SFA_PRICELIST, valid_to: '2999-01-01' }]);
  await keepHere(app, 'accounts', [{ id: 1, owner_id: 77 }, { id: 2 }, { id: 31 }]);
  await keepHere(app, 'user_distributors', [{ id: 1, account_id: 31 }]);
  // User 77 owns account 1 and has handed over all accounts. An order for account 1 therefore
  // belongs to 77, while created_by_id stays with the logged-in user.
  const delegation = { id: 1, all_accounts: 1, source_user_id: 77, start_date: '2000-01-01', end_date: '2999-01-01' };
  await keepHere(app, 'owner_delegations', [delegation]);

  const own = { pricelist_id: 5, owner_id: USER_ID, created_by_id: USER_ID, approval_status_id: 590001 };
  // Neither a campaign nor an earlier distributor is given here, which yields campaign 0 and
  // distributor null.
  expect(await orders.createOrder({ accountId: 2 })).toMatchObject({ ...own, campaign_id: 0, distributor_id: null });
  // Stored as text, yet expected on the order as the number 31. Account 31 is also linked in
  // user_distributors above.
  await app.get(KeyValueStore).set(`${USER}:last_distributor_id`, '31');
  const delegated = await orders.createOrder({ accountId: 1, campaignId: 8, contractUuid: 'contract' });
  expect(delegated).toMatchObject({ ...own, owner_id: 77, campaign_id: 8, distributor_id: 31 });
  // Two drafts were made but only the second named a contract, so exactly one link may exist.
  const links = await localTable(app, 'sales_promo_contract_orders').find({});
  expect(links).toMatchObject([{ contract_uuid: 'contract', order_uuid: delegated.uuid }]);
});

it('finds the order of an account that was submitted last and stands', async () => {
  // For account 1, order 3 is cancelled, 4 is deleted and 5 was not submitted. That leaves 1 and
  // 2, and 2 is later. Its empty cancellation text must count as not cancelled, just like null.
  await keepHere(app, 'direct_orders', [
    { id: 1, account_id: 1, submitted_at: '2024-05-01 10:00:00' },
    { id: 2, account_id: 1, submitted_at: '2024-05-02 10:00:00', sent_cancellation_at: '' },
    { id: 3, account_id: 1, submitted_at: '2024-05-03 10:00:00', sent_cancellation_at: '2024-05-03 11:00:00' },
    { id: 4, account_id: 1, submitted_at: '2024-05-04 10:00:00', deleted_at: '2024-05-04 11:00:00' },
    { id: 5, account_id: 1 },
    { id: 6, account_id: 2, submitted_at: '2024-05-05 10:00:00' },
  ]);
  expect(await orders.getAccountLastOrder({ id: 1 })).toMatchObject([{ id: 2 }]);
  expect(await orders.getAccountLastOrder({ id: 3 })).toEqual([]);
  // An account without a matching order gets no entry at all, rather than an empty one, so callers
  // must expect a missing key.
  expect([...(await orders.lastSubmissions([1, 3]))].map(([id]) => id)).toEqual([1]);
});

it("prices new lines by the account's newest group and gives them their only colour", async () => {
  const lines = app.get(DirectOrderProductService);
  // Group 7 must win by its creation time although its row has the lower id. The pricing rule
  // below exists for group 7 alone, so picking group 6 would give no discount.
  await keepHere(app, 'account_account_groups', [
    { id: 1, account_id: 1, account_group_id: 7, created_at: '2024-05-02 10:00:00' },
    { id: 2, account_id: 1, account_group_id: 6 },
  ]);
  await keepHere(app, 'product_product_colors', [{ id: 1, product_id: 3, product_color_id: 9 }]);
  const days = {
    start_date: '2000-01-01',
    end_date: '2999-01-01',
    pricing_rule_type_id: PricingRuleType.PERCENTAGE_DISCOUNT,
  };
  await keepHere(app, 'pricing_rules', [{ id: 1, account_group_id: 7, product_id: 3, value: 10, ...days }]);

  const order = { id: 11, uuid: 'order', owner_id: 77, account_id: 1 };
  const products = [{ id: 3, listprice: 20, product_group_id: 1, quantity: 4 }];
  const line = { direct_order_id: 11, direct_order_uuid: 'order', owner_id: 77, product_color_id: 9, price: 20 };
  // Without the permission the rule is ignored. With it, further down, the discount becomes 10
  // while price stays at the list price of 20: the reduction is held in the percentage, not in the
  // price.
  expect(await lines.newLines(order, products)).toMatchObject([{ ...line, total_discount_percentage: 0 }]);

  const users = app.get(AuthenticatedUserService);
  const permissions = { data: [Permission.VERIFY_ORDER_PRICING_RULES_PELLIX_SFA_APP] };
  // The same service instance is used again, so the permission has to take effect without a new
  // login.
  await users.setAuthenticatedUserP(Object.assign((await users.getAuthenticatedUserP())!, { permissions }));
  expect(await lines.newLines(order, products)).toMatchObject([{ ...line, total_discount_percentage: 10 }]);
});

it('sends to order handling what is whole there, and keeps what could not get through', async () => {
  const { id: account_id } = backend.data.insert('accounts', record('accounts', {}));
  await keepHere(app, 'accounts', [{ id: account_id }]);
  const order = (uuid: string) => record('direct_orders', { uuid, account_id });
  await orders.upsertLocalP(['sent', 'refused', 'incomplete', 'failed', 'lost'].map(order));
  const line = { uuid: 'line', direct_order_uuid: 'incomplete' };
  // This line is not pushed by the orders' pushAll below, so its order is on the server but still
  // counts as unsent as a whole.
  await app.get(DirectOrderProductService).upsertLocalP(record('direct_order_products', line));
  await orders.pushAll();
  for (const uuid of ['gone', 'sent', 'sent', 'refused', 'incomplete', 'failed', 'lost']) {
    await orders.addDirectOrderToHandling({ uuid });
  }
  const list = async () => JSON.parse((await app.get(KeyValueStore).get<string>(LIST))!) as string[];
  // Adding twice lists an order once, and the order of adding is kept: gone, sent, refused,
  // incomplete, failed, lost.
  expect(await list()).toEqual(['gone', 'refused', 'incomplete', 'failed', 'lost'].toSpliced(1, 0, 'sent'));

  backend.refused.add('refused');
  const match = 'POST direct-orders/send-to-order-handling';
  // Both faults let two calls pass, those for "sent" and "refused"; "gone" and "incomplete" cause
  // no call. The next call gets the 500, which keeps "failed" listed and lets the loop go on. The
  // one after loses the connection, which ends the loop with an error.
  backend.faults.add({ kind: 500, match, after: 2, times: 1 });
  backend.faults.add({ kind: 'offline', match, after: 2, times: 1 });
  await expect(orders.sendOrdersToHandling()).rejects.toMatchObject({ status: -1 });
  expect(await list()).toEqual(['incomplete', 'failed', 'lost']);
  const handled = () => backend.data.rows('direct_orders').filter((row) => row['sent_to_external_at']).map(({ uuid }) => uuid); // prettier-ignore
  expect(handled()).toEqual(['sent']);
  // The toast is not awaited by the sending code, so it may appear later. Just one is expected:
  // the refusal tells the user, the 500 is only logged.
  await vi.waitFor(() => expect(app.get(NoticesService).errors()).toHaveLength(1));

  await app.get(DirectOrderProductService).pushAll();
  backend.refused.clear();
  // The refusal took it off the list, so it has to be added again. Once it is accepted, the notice
  // tied to its uuid ends, which the last check relies on.
  await orders.addDirectOrderToHandling({ uuid: 'refused' });
  await orders.sendOrdersToHandling();
  expect([await list(), handled().sort()]).toEqual([[], ['failed', 'incomplete', 'lost', 'refused', 'sent']]);
  expect(app.get(NoticesService).errors()).toEqual([]);
});

// Any answer that is not an error takes the order off the list, whatever its body. An error inside
// a successful response must keep it there.
it.each([
  { what: 'a yes of any form', answer: () => Response.json({ success: true }), left: [] },
  { what: 'a text', answer: () => new Response('OK'), left: [] },
  { what: 'an empty answer', answer: () => new Response(''), left: [] },
  { what: 'an error told as a success', answer: () => Response.json({ error: 'Busy' }), left: ['order'] },
])('after $what $left.length orders wait for order handling', async ({ answer, left }) => {
  // The original is taken out first, because the replacement passes other requests on to it and
  // would otherwise call itself.
  const { fetch } = backend;
  backend.fetch = async (request) => (request.url.endsWith('/send-to-order-handling') ? answer() : fetch(request));
  await keepHere(app, 'direct_orders', [{ id: 1, uuid: 'order' }]);
  await orders.addDirectOrderToHandling({ uuid: 'order' });
  await orders.sendOrdersToHandling();
  expect(JSON.parse((await app.get(KeyValueStore).get<string>(LIST))!)).toEqual(left);
});

it('keeps an order that is gone there as long as a line waits to be sent', async () => {
  await keepHere(app, 'direct_orders', [{ id: 1 }, { id: 2 }]);
  await keepHere(app, 'direct_order_products', [
    { id: 1, direct_order_uuid: 'direct_orders-1' },
    { id: 2, direct_order_uuid: 'direct_orders-2', updated_at: '2024-05-02 10:00:00' },
  ]);
  await orders.removeRemoteDeletedLocalData();
  expect(await localTable(app, 'direct_orders').find({})).toMatchObject([{ id: 2 }]);
  expect(await localTable(app, 'direct_order_products').find({})).toMatchObject([{ id: 2 }]);
});

it('exchanges orders with their lines, which wait as long as their order is refused', async () => {
  const { id: account_id, uuid } = backend.data.insert('accounts', record('accounts', {}));
  await keepHere(app, 'accounts', [{ id: account_id, uuid }]);
  const lines = app.get(DirectOrderProductService);
  // Orders before lines: a line can only be sent once its order is accepted, so the reverse would
  // leave new lines waiting for another round.
  const synchronise = async () => {
    await orders.synchronizeP();
    await lines.synchronizeP();
  };
  for (const name of ['a', 'b']) {
    await orders.upsertLocalP(record('direct_orders', { uuid: name, account_id }));
    await lines.upsertLocalP(record('direct_order_products', { uuid: `line-${name}`, direct_order_uuid: name }));
  }
  backend.refused.add('b');
  await synchronise();
  const there = () => backend.data.rows('direct_order_products').map((row) => [row.uuid, row['direct_order_id']]);
  const idOf = (name: string) => backend.data.row('direct_orders', name)?.id;
  expect(there()).toEqual([['line-a', idOf('a')]]);
  expect(await orders.unsentUuids()).toEqual(['b']);

  backend.refused.clear();
  // The second order belongs to an account that this device does not hold, so neither it nor its
  // line may arrive here.
  const [order, foreign] = [account_id, account_id + 1].map((account) =>
    backend.data.insert('direct_orders', record('direct_orders', { account_id: account })),
  );
  for (const { uuid: direct_order_uuid } of [order, foreign]) {
    backend.data.insert('direct_order_products', record('direct_order_products', { direct_order_uuid }));
  }
  await synchronise();
  expect(there()).toContainEqual(['line-b', idOf('b')]);
  expect((await orders.findLocalP()).map((row) => row.uuid).sort()).toEqual(['a', 'b', order.uuid].sort());
  expect(await lines.findLocalP({ direct_order_uuid: order.uuid })).toHaveLength(1);
  // Made up of line-a, line-b and the line of the fetched order.
  expect(await lines.findLocalP()).toHaveLength(3);
  expect(await orders.unsentUuids()).toEqual([]);
});

it('shows no line that was taken off an order before another device submitted it', async () => {
  const { id: account_id, uuid } = backend.data.insert('accounts', record('accounts', {}));
  await keepHere(app, 'accounts', [{ id: account_id, uuid }]);
  const order = backend.data.insert('direct_orders', record('direct_orders', { account_id }));
  const ofOrder = { direct_order_id: order.id, direct_order_uuid: order.uuid };
  const [gone, kept] = [1, 2].map((product_id) =>
    backend.data.insert('direct_order_products', record('direct_order_products', { ...ofOrder, product_id })),
  );
  const lines = app.get(DirectOrderProductService);
  const read = async () => {
    await orders.synchronizeOneWayP();
    await lines.synchronizeOneWayP();
    return (await lines.findLocalP()).map((line) => line.uuid).sort();
  };
  expect(await read()).toEqual([gone.uuid, kept.uuid].sort());
  // The line is removed on the server only. The next one-way read has to drop it here while
  // keeping its sibling, with nothing deleted locally by the test.
  backend.data.remove('direct_order_products', gone.uuid);
  backend.data.change('direct_orders', order.uuid, { approval_status_id: 590002 });
  expect(await read()).toEqual([kept.uuid]);
});
