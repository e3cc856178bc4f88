/*
 * Tests the order page on a simulated device whose backend starts empty, together with the cards,
 * order handling and totals it uses. Before each test the device logs in and gets one order, one
 * product and three lines, one of them deleted. `open` constructs the page without rendering it
 * and returns its editor and lines, with a `save` that also waits for the message to the user. The
 * tests of price lists and totals call plain functions and need no page.
 */
import { runInInjectionContext, type Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere, SENT } from '../../../../testing/local-rows';
import { UtilityService } from '../../../core/utility.service';
import { DatabaseService } from '../../../database/database.service';
import type { Campaign } from '../../../database/entities/campaigns/campaign';
import type { DirectOrder } from '../../../database/entities/orders/direct-order';
import type { Pricelist } from '../../../database/entities/products/pricelist';
import { DirectOrderProductService } from '../../../services/orders/direct-order-product.service';
import { DirectOrderService } from '../../../services/orders/direct-order.service';
import { OrderHandlingList } from '../../../services/orders/order-handling-list.service';
import { AuthenticatedUserService } from '../../../session/authenticated-user.service';
import { Permission } from '../../../session/permission';
import type { RecordEditor } from '../../../shared/pages/record-editor';
import { JobQueueService } from '../../../sync/queue/job-queue.service';
import { totalsOf, type EditedLines } from './edited-lines';
import { orderCards } from './order-cards';
import { OrderDetailPage } from './order-detail.page';
import { OrderHandling } from './order-handling.service';

const utility = { endNotices: vi.fn(), handleError: vi.fn(), presentI18nToast: vi.fn() };
/**
 * The lines below refer to this order by both its uuid and its id 7.
 */
const ORDER = { uuid: 'order', id: 7, account_id: 1, pricelist_id: 0, order_date: '2026-05-04', status_id: 6930001 };

let device: Device;
let app: Injector;

beforeEach(async () => {
  // `utility` is shared by all tests. Without the reset, messages of an earlier test would count
  // in those that check how many were shown.
  vi.resetAllMocks();
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }), [{ provide: UtilityService, useValue: utility }]);
  app = await device.logIn('rep.quorvane');
  const line = { direct_order_uuid: 'order', direct_order_id: 7, product_id: 3, quantity: 2 };
  await keepHere(app, 'direct_orders', [ORDER]);
  await keepHere(app, 'products', [{ id: 3, name: 'Primer', listprice: 12.5, listprice_currency: 'EUR' }]);
  // The third line is deleted and must not appear, so the tests expect two rows and not three.
  await keepHere(app, 'direct_order_products', [
    { ...line, id: 1 },
    { ...line, id: 2 },
    { ...line, id: 3, deleted_at: SENT.created_at },
  ]);
});
afterEach(() => device.end());

async function open() {
  const page = runInInjectionContext(app, () => new OrderDetailPage());
  // No template binds the input here, so a plain function takes its place and gives the address of
  // the stored order.
  Object.assign(page, { directOrder: () => JSON.stringify({ uuid: 'order' }) });
  // The cast reaches members of the page that are not public.
  const screen = page as unknown as { editor: RecordEditor<DirectOrder>; lines: EditedLines; isChanged: boolean };
  // Order and lines are read separately. Going on before both are there would let a test change an
  // empty list.
  await vi.waitFor(() => expect([screen.editor.state(), screen.lines.rows().length]).toEqual(['ready', 2]));
  /** Ends when the user is told. */
  const save = async () => {
    // Counted before the save, so that an earlier message can't end the wait: if one was shown
    // already, it waits for the second.
    const before = utility.presentI18nToast.mock.calls.length;
    expect(await screen.editor.save()).toBe('saved');
    await vi.waitFor(() => expect(utility.presentI18nToast.mock.calls.length).toBeGreaterThan(before));
    // Gives the uuids of the orders waiting to be handed over, read only after the user was told.
    return app.get(OrderHandlingList).read();
  };
  // The spread copies values, so setting `isChanged` on the result would miss the page. `page` is
  // the object itself.
  return { ...screen, page: screen, save };
}

/**
 * Reads what is stored, in contrast to `lines.rows()`, which also shows quantities that are only
 * typed.
 */
const quantities = async () =>
  (await app.get(DirectOrderProductService).findLocalP({ deleted_at: null })).map(({ quantity }) => quantity);

it('saves an order and its lines together, or nothing of them', async () => {
  const { editor, lines, save } = await open();
  const [{ line }] = lines.rows();
  editor.change('wholesaler_id', 12);
  lines.change(line, 30);
  expect(editor.isChanged()).toBe(true);
  // Only the next `run` fails; after that the spy calls the real method again, so the second save
  // can succeed.
  vi.spyOn(app.get(DatabaseService), 'run').mockRejectedValueOnce(new Error('No room'));
  expect(await editor.save()).toBe('failed');
  // After the failure the typed 30 is still shown and still counts as a change, while both stored
  // lines keep their 2.
  expect([editor.isChanged(), lines.rows()[0].quantity, await quantities()]).toEqual([true, 30, [2, 2]]);

  await save();
  expect([editor.isChanged(), await quantities()]).toEqual([false, [30, 2]]);
  expect(await app.get(DirectOrderService).findOneLocalP({ uuid: 'order' })).toMatchObject({ wholesaler_id: 12 });
});

it('hands an order over once after each change, and no longer when its user takes that back', async () => {
  const { editor, lines, page, save } = await open();
  const handling = app.get(OrderHandlingList);
  editor.change('send_to_order_handling', 1);
  expect(await save()).toEqual(['order']);
  // Takes the order off the list. The next save has no change to store and must not put it back.
  await handling.remove('order');
  expect(await save()).toEqual([]);

  // `add` reads nothing but the id of a product, so a bare object will do. It stores the line at
  // once with quantity 1.
  await lines.add(editor.record()!, [{ id: 3 } as never]);
  // An added line is already stored and leaves `typed` empty, so the test marks the page as
  // changed by itself.
  page.isChanged = true;
  expect(lines.rows().map(({ quantity }) => quantity)).toEqual([2, 2, 1]);
  expect(await save()).toEqual(['order']);
  editor.change('send_to_order_handling', 0);
  expect(await save()).toEqual([]);
});

it('takes the price list over that a campaign brings, unless it is closed', () => {
  // Campaigns 1 and 2 name the price lists 1 and 2, but only 2 is in the list. Campaign 1
  // therefore brings just its name.
  const campaigns = [1, 2].map((id) => ({ id, name: `Campaign ${id}`, pricelist_id: id })) as Campaign[];
  const pricelists = [{ id: 2, name: 'Retail' }] as Pricelist[];
  const cards = orderCards({ campaigns: () => campaigns, pricelists: () => pricelists, canBeHandled: vi.fn() });
  const chosen = (campaign_id: number) =>
    cards[0].fields.find(({ name }) => name === 'campaign_id')!.also!({ campaign_id } as DirectOrder);
  expect([chosen(1), chosen(2)]).toEqual([
    { campaign_name: 'Campaign 1' },
    { campaign_name: 'Campaign 2', pricelist_id: 2, pricelist_name: 'Retail' },
  ]);
});

it('queues a job only for who has no step that sends orders', async () => {
  const queue = app.get(JobQueueService);
  const { editor, save } = await open();
  editor.change('campaign_id', 5);
  await save();
  // The user as logged in gets no job. The second half repeats the save with only the two
  // permissions below.
  expect(await queue.isOnQueue('single_sync_direct_orders')).toBe(false);

  const users = app.get(AuthenticatedUserService);
  const user = (await users.getAuthenticatedUserP())!;
  const permissions = { data: [Permission.ORDERING_QUORVANE_APP, Permission.READ_DIRECT_ORDERS] };
  await users.setAuthenticatedUserP(Object.assign(user, { permissions }));
  // Another campaign than before, so that there is a change to save again.
  editor.change('campaign_id', 6);
  await save();
  expect(await queue.isOnQueue('single_sync_direct_orders')).toBe(true);
});

// Each row gives a name, the country of the user, the wholesaler, the stored contacts and the
// expected answer. The contact of account 0 makes sure that an order without a wholesaler doesn't
// find one by accident.
it.each([
  ['abroad', 152, null, [], true],
  ['without a wholesaler', 99, null, [{ account_id: 0 }], false],
  ['with an e-mail contact', 99, 12, [{ account_id: 12 }], true],
  ['with a deleted one', 99, 12, [{ account_id: 12, deleted_at: SENT.created_at }], false],
])(
  'asks for an e-mail contact of the wholesaler in Hungary: %s',
  async (_, country_id, wholesaler_id, contacts, can) => {
    // The country is set on the user, not on the order or the wholesaler.
    const users = app.get(AuthenticatedUserService);
    await users.setAuthenticatedUserP(Object.assign((await users.getAuthenticatedUserP())!, { country_id }));
    await keepHere(app, 'contacts', contacts.map((contact) => ({ type_id: 2100002, ...contact }))); // prettier-ignore
    expect(await app.get(OrderHandling).canTake({ ...ORDER, wholesaler_id } as DirectOrder)).toBe(can);
    // A refusal tells the user exactly once, and an accepted order brings no message.
    expect(utility.presentI18nToast).toHaveBeenCalledTimes(can ? 0 : 1);
  },
);

it('adds up each currency by itself, and nothing of a product that is not here', () => {
  const line = (product_name: string | null, product_listprice: number | null, product_listprice_currency: string) => ({
    product_name,
    product_listprice,
    product_listprice_currency,
  });
  const totals = totalsOf([
    { line: line('Primer', 12.5, 'EUR'), quantity: 3 },
    { line: line('Gloss', 4.5, 'EUR'), quantity: 2 },
    { line: line('Enamel', 900, 'HUF'), quantity: 1 },
    { line: line(null, null, 'EUR'), quantity: 8 },
    { line: line('Sample', null, 'EUR'), quantity: 4 },
  ]);
  // EUR is 3 × 12.5 + 2 × 4.5 = 46.5, to which the sample without a price adds 0. Its 4 pieces
  // still count, so pieces are 3 + 2 + 1 + 4 = 10; the 8 of the missing product are left out.
  expect(totals).toEqual({
    pieces: 10,
    amounts: [
      { currency: 'EUR', amount: 46.5 },
      { currency: 'HUF', amount: 900 },
    ],
  });
});
