/*
 * Follows direct orders between a device and the back end, in two journeys that share out the
 * mobile and the other projects between them. Page objects drive the screen, while `Server`
 * prepares and reads the rows behind it, so that totals can be compared on both sides. The
 * formatted total is also the text by which an order is found in the list, and the uuid names its
 * row on the server. Within a journey the steps build on each other, so their order matters.
 */
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { DirectOrderPage } from './pages/direct-order-page';
import { RecordList } from './pages/record-list';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const IN_APPROVAL = 590002;
const APPROVED = 590003;
/**
 * Serves both as the expected total and as the text that finds the order's row in the list. The
 * server holds the same amount as the number 122926.05.
 */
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
  // An order that is already there only lends its account, whose `sap_id` is then used for the
  // search and for the radio button.
  const [known] = await server.rows('direct_orders', { id: 2 });
  const [account] = await server.rows('accounts', { id: known['account_id'] as number });
  let context = await openDevice('rep.sfa');
  let [page] = context.pages();
  await setNetwork(page, 'offline');
  await new SideMenu(page).goTo('My Orders');
  await page.locator('order-list').getByRole('button', { name: 'Create Order' }).click();
  await page.getByRole('searchbox').fill(String(account['sap_id']));
  await page.getByRole('radio', { name: String(account['sap_id']) }).click();
  await page.getByRole('button', { name: 'Select' }).click();

  let order = new DirectOrderPage(page);
  await order.addProducts({ 'Satin Wall White 1 L': 12, 'Satin Wall White 5 L': 4, 'Kitchen & Bath 1 L': 6 });
  await order.chooseColor('Kitchen & Bath 1 L', 'Terracotta');
  await order.discount('Satin Wall White 5 L').fill('7.5');
  await order.chooseShipTo();
  await expect(order.total).toHaveText(TOTAL);
  // The order has its uuid while the device is still offline, so the address is enough to find the
  // same order on the server later.
  const uuid = page.url().split('/').at(-1)!;

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  // A new tab does not know the edition yet.
  await page.goto('/?version=sfa');
  await new SideMenu(page).goTo('My Orders');
  const orders = new RecordList(page);
  await orders.open(TOTAL);
  // The former page object was made with a page that went with the closed context.
  order = new DirectOrderPage(page);
  await expect(order.total).toHaveText(TOTAL);
  await expect(order.discount('Satin Wall White 5 L')).toHaveValue('7.5');
  await order.submit();
  // It waits as it was submitted. Whoever changes it has to submit it again.
  await expect(orders.row(TOTAL)).toContainText('Not in approval yet');
  await orders.open(TOTAL);
  // Seven is no multiple of 6, so the sheet names the pack size. The change also makes the
  // submitted order a draft, which is why it is submitted a second time once the 6 is back.
  await order.quantity('Kitchen & Bath 1 L').fill('7');
  await order.quantity('Kitchen & Bath 1 L').blur();
  await expect(page.getByText('it is a draft again')).toBeVisible();
  await expect(order.sheet).toContainText('Kitchen & Bath 1 L is sold in packs of 6.');
  await order.quantity('Kitchen & Bath 1 L').fill('6');
  await order.quantity('Kitchen & Bath 1 L').blur();
  await order.submit();
  await setNetwork(page, 'online');
  // Until the order has arrived there is no row, and `?.` turns that into another try instead of
  // an error. The reads below rely on this wait.
  await expect
    .poll(async () => (await server.rows('direct_orders', { uuid }))[0]?.['approval_status_id'], { timeout: 60_000 })
    .toBe(IN_APPROVAL);
  const { id, price } = await server.row('direct_orders', uuid);
  const lines = await server.rows('direct_order_products', { direct_order_uuid: uuid });
  // Without a compare function `sort` orders numbers as text, so 12 comes before 4 and 6.
  expect([price, lines.map(({ quantity }) => quantity).sort()]).toEqual([122926.05, [12, 4, 6]]);

  // The approval is given on the server, and the device learns of it through the full
  // synchronisation that follows.
  await request.post(`/backends/control/orders/${id}/approve`);
  const menu = new SideMenu(page);
  await menu.open();
  await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
  await expect(orders.row(TOTAL)).toContainText('Approved', { timeout: 60_000 });
  await orders.open(TOTAL);
  await expect(order.sheet).toContainText('Approved');
  await expect(order.quantity('Satin Wall White 5 L')).toBeHidden();
});

test('an order follows the other device of its user, and is changed without waiting for a slow back end', async ({
  isMobile,
  openDevice,
  request,
}) => {
  test.skip(isMobile, 'one device is enough');
  test.slow();
  const server = new Server(request);
  const [known] = await server.rows('direct_orders', { id: 1 });
  const [line] = await server.rows('direct_order_products', { direct_order_id: 1 });
  // The copies must not carry the identity of their model; `add` returns the id and uuid that
  // their lines then refer to.
  const copy = { ...known, id: undefined, uuid: undefined, price: 1234.5 };
  const { id, uuid } = await server.add('direct_orders', copy);
  const added = { ...line, id: undefined, uuid: undefined, direct_order_id: id, direct_order_uuid: uuid };
  // With no discount a line comes to quantity times price: 6 × 205.75 = 1,234.50 for the open
  // order, 5 × 205.75 = 1,028.75 for the approved one.
  const discounts = { user_discount_percentage: 0, pricing_rule_discount_percentage: 0, total_discount_percentage: 0 };
  await server.add('direct_order_products', { ...added, ...discounts, quantity: 6, price: 205.75 });
  const old = await server.add('direct_orders', { ...copy, price: 1028.75, approval_status_id: APPROVED });
  const sold = { ...added, direct_order_id: old.id, direct_order_uuid: old.uuid };
  await server.add('direct_order_products', { ...sold, ...discounts, quantity: 5, price: 205.75 });

  const [page] = (await openDevice('rep.sfa')).pages();
  const menu = new SideMenu(page);
  await menu.open();
  await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
  await menu.goTo('My Orders');
  const orders = new RecordList(page);
  const order = new DirectOrderPage(page);
  // An approved order is not measured by what the product costs now, nor by how it is packed.
  await orders.open('1,028.75 HUF');
  // This waits for the line to be shown. The count of zero below would also hold on a sheet that
  // is still empty.
  await expect(order.sheet.locator('app-order-line')).toContainText('205.75');
  await expect(order.sheet.locator('app-order-line').locator('s, .wrong')).toHaveCount(0);
  await page.getByRole('button', { name: 'Back' }).click();
  await orders.open('1,234.50 HUF');
  const quantities = order.sheet.getByRole('textbox', { name: 'Quantity' });
  await expect(quantities).toHaveCount(1);

  await server.nextSecond();
  const [product] = await server.rows('products', { name: 'Garden Fence 1 L', listprice_currency: 'HUF' });
  // The later properties win over the copied ones. The colour is cleared because it was that of
  // another product.
  const other = { ...added, ...discounts, product_id: product.id, product_color_id: null, quantity: 6, price: 0.1 };
  await server.add('direct_order_products', other);
  // The new line adds 6 × 0.10 = 0.60 to 1,234.50, and the order's own price is set to match.
  await server.change('direct_orders', uuid, { price: 1235.1 });
  const { updated_at } = await server.row('direct_orders', uuid);
  await order.sheet.getByRole('button', { name: 'Fetch again' }).click();
  await expect(quantities).toHaveCount(2);
  await expect(order.total).toHaveText('1,235.10 HUF');
  await page.getByRole('button', { name: 'Back' }).click();
  await orders.open('1,235.10 HUF');
  // Fetching and opening the order must not write it back: `updated_at` is still the one read
  // right after the change.
  expect(await server.row('direct_orders', uuid)).toMatchObject({ price: 1235.1, updated_at });

  // No request of this device is answered any more.
  await page.route('**/backends/**', () => new Promise(() => undefined));
  await order.chooseShipTo();
  await order.quantity('Garden Fence 1 L').fill('12');
  await order.line('Garden Fence 1 L').getByRole('button', { name: 'More', exact: true }).click();
  // The field was set to 12 and the button adds a pack of 6, so 18 × 0.10 = 1.80 joins the
  // 1,234.50. The short limit shows that the sum does not wait for the hanging requests.
  await expect(order.total).toHaveText('1,236.30 HUF', { timeout: 5000 });
});
