import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { DirectOrderPage } from './pages/direct-order-page';
import { RecordList } from './pages/record-list';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const IN_APPROVAL = 590002;
const TOTAL = '122,926.05 HUF';

test('an order taken offline costs the same everywhere, is submitted and approved', async ({
  isMobile,
  openBrowser,
  openDevice,
  request,
}) => {
  test.skip(!isMobile, 'one device is enough');
  test.slow();
  const server = new Server(request);
  const [known] = await server.rows('direct_orders', { id: 2 });
  const [account] = await server.rows('accounts', { id: known['account_id'] as number });
  let context = await openDevice('rep.sfa');
  let [page] = context.pages();
  await setNetwork(page, 'offline');
  await new SideMenu(page).goTo('My Orders');
  await page.getByRole('button', { name: 'Create Order' }).click();
  await page.getByRole('searchbox').fill(String(account['sap_id']));
  await page.getByRole('radio', { name: String(account['sap_id']) }).click();
  await page.getByRole('button', { name: 'Select' }).click();

  let order = new DirectOrderPage(page);
  await order.addProducts({ 'Satin Wall White 1 L': 12, 'Satin Wall White 5 L': 4, 'Kitchen & Bath 1 L': 6 });
  await order.chooseColor('Kitchen & Bath 1 L', 'Terracotta');
  await order.discount('Satin Wall White 5 L').fill('7.5');
  await order.chooseShipTo();
  await expect(order.total).toHaveText(TOTAL);
  const uuid = page.url().split('/').at(-1)!;

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/');
  await new SideMenu(page).goTo('My Orders');
  const orders = new RecordList(page);
  await orders.open(TOTAL);
  order = new DirectOrderPage(page);
  await expect(order.total).toHaveText(TOTAL);
  await expect(order.discount('Satin Wall White 5 L')).toHaveValue('7.5');
  await order.submit();
  await setNetwork(page, 'online');
  await expect
    .poll(async () => (await server.rows('direct_orders', { uuid }))[0]?.['approval_status_id'], { timeout: 60_000 })
    .toBe(IN_APPROVAL);
  const { id, price } = await server.row('direct_orders', uuid);
  const lines = await server.rows('direct_order_products', { direct_order_uuid: uuid });
  expect([price, lines.map(({ quantity }) => quantity).sort()]).toEqual([122926.05, [12, 4, 6]]);

  await request.post(`/backends/control/orders/${id}/approve`);
  const menu = new SideMenu(page);
  await menu.open();
  await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
  await expect(orders.row(TOTAL)).toContainText('Approved', { timeout: 60_000 });
  await orders.open(TOTAL);
  await expect(order.sheet).toContainText('Approved');
  await expect(order.quantity('Satin Wall White 5 L')).toBeHidden();
});
