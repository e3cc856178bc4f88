/*
 * Takes an order offline, closes and reopens the browser, and then syncs twice to check what
 * reaches the server. The quantities have to survive the restart, both lines have to arrive, and
 * the handover must be requested exactly once. The uuid from the address ties the order on the
 * device to its row on the server.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { OrderPage } from './pages/order-page';
import { RecordList } from './pages/record-list';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const HANDED_OVER = 9980003;

/** Opens the first account. Gives the card with its orders. */
async function openOrders(page: Page) {
  await new SideMenu(page).goTo('Account Management');
  await new RecordList(page).rows.first().getByRole('button').click();
  return page.locator('page-account-detail app-card', { hasText: 'Direct Orders' });
}

test('an order taken offline arrives with all its lines and is handed over once', async ({
  openBrowser,
  openDevice,
  request,
}) => {
  test.slow();
  const server = new Server(request);
  let context = await openDevice('rep.quorvane');
  let [page] = context.pages();
  await setNetwork(page, 'offline');
  await (await openOrders(page)).getByRole('button', { name: 'Add' }).click();
  let order = new OrderPage(page);
  await order.choose('Campaign', 'Spring colours');
  await expect(order.field('Pricelist')).toContainText('Retail');
  await order.chooseWholesaler();
  await order.addProducts({ 'Interior walls': ['Matt Ceiling White 5 L'], Primers: ['Metal Primer 1 L'] });
  await order.quantity('Metal Primer').fill('24');
  await order.handling.click();
  await order.save();
  await order.quantity('Matt Ceiling White').fill('6');
  await order.save();
  // The address carries the order as JSON; its uuid is needed for the poll below.
  const { uuid } = JSON.parse(new URL(page.url()).searchParams.get('directOrder')!) as { uuid: string };

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/');
  // It has no number yet.
  await (await openOrders(page)).getByRole('button', { name: '000000000' }).first().click();
  order = new OrderPage(page);
  await expect(order.quantity('Metal Primer')).toHaveValue('24');

  // A set, since a line may be written more than once and should still be looked up only once.
  const lines = new Set<string>();
  let handedOver = 0;
  // Attached while still offline, so no request of the first sync is missed.
  page.on('request', (sent) => {
    const [table, name] = sent.url().split('/').slice(-2);
    if (name === 'send-to-order-handling') handedOver++;
    else if (table === 'direct-order-products' && sent.method() !== 'GET') lines.add(name);
  });
  await setNetwork(page, 'online');
  const menu = new SideMenu(page);
  // The second run would expose an order that is handed over again although its status is already
  // set.
  for (let run = 1; run <= 2; run++) {
    await menu.open();
    await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
    await expect
      .poll(async () => (await server.row('direct_orders', uuid))['send_status_id'], { timeout: 60_000 })
      .toBe(HANDED_OVER);
    await expect(page.getByAltText('sync-ok')).toBeVisible({ timeout: 60_000 });
  }
  expect(handedOver).toBe(1);
  const arrived = await Promise.all([...lines].map((line) => server.row('direct_order_products', line)));
  // Without a comparer sort works on text, so 24 comes before 6.
  expect(arrived.map(({ quantity }) => quantity).sort()).toEqual([24, 6]);
});
