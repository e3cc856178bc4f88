/*
 * Follows one promotion from contract to cancellation, on a single device. The server is first
 * given a contract and an open order of this test's own, so that other journeys are not disturbed.
 * A second order is then filled on screen until it earns benefits, is refused, and goes through
 * once the first order is approved. From there the test moves between both sides: it changes or
 * reads rows through Server, and has the device fetch them before it trusts the screen.
 */
import { expect, test } from './fixtures';
import { DirectOrderPage } from './pages/direct-order-page';
import { RecordList } from './pages/record-list';
import { Server } from './server';

/**
 * These are values of approval_status_id in direct_orders, which the test filters by, writes and
 * waits for.
 */
const OPEN = 590001;
const APPROVED = 590003;
const IN_CANCELLATION = 590005;

/** A contract of the user under the promotion, with an open order. */
async function addContract(server: Server, username: string, promotion: string) {
  // An existing contract of the user serves as the pattern, because account and campaign have to
  // fit together. Without one under this promotion, known is undefined and the next query throws.
  const [{ id: owner_id }] = await server.rows('users', { username });
  const campaigns = await server.rows('campaigns', { name: promotion });
  const known = (await server.rows('sales_promo_contracts', { owner_id })).find(({ campaign_id }) =>
    campaigns.some(({ id }) => id === campaign_id),
  )!;
  // The id and uuid are taken out so that the copy does not carry those of its pattern.
  const [{ id: _, uuid: __, ...values }] = await server.rows('direct_orders', {
    account_id: known['account_id'] as number,
    approval_status_id: OPEN,
  });
  const { account_id, campaign_id } = known;
  const contract = await server.add('sales_promo_contracts', { owner_id, account_id, campaign_id });
  // The price stands after the spread and so replaces the copied one.
  const order = await server.add('direct_orders', { ...values, price: 0 });
  const link = { owner_id, contract_uuid: contract.uuid, order_uuid: order.uuid };
  await server.add('sales_promo_contract_orders', link);
  return { contract, order };
}

test('a promotion gives benefits for what is ordered under a contract', async ({ isMobile, openDevice, request }) => {
  test.skip(isMobile, 'one device is enough');
  // This triples the time limit, which several waits of up to a minute each would otherwise use
  // up.
  test.slow();
  const server = new Server(request);
  const { contract, order: first } = await addContract(server, 'telesales.sfa', 'Buy twelve, get one');
  const context = await openDevice('telesales.sfa');
  const [page] = context.pages();
  const orders = new RecordList(page);
  /** Reads the orders again until this one stands there as the server has it. */
  const fetchOrders = async (id: number, state: string, tab = 'All') => {
    await page.goto('/sfa-talu/order-list');
    await page.getByRole('button', { name: 'Refresh this data' }).click();
    await page.locator('ion-segment-button', { hasText: tab }).click();
    await expect(orders.row(`Order Number: ${id}`)).toContainText(state, { timeout: 60_000 });
  };
  await fetchOrders(first.id, 'Draft');
  await page.goto(`/sfa-talu/visit-detail/sales-promo-contract-info/${contract.uuid}`);
  await expect(page.locator('sales-promo-contract-info app-order-card')).toContainText(String(first.id), {
    timeout: 60_000,
  });
  await page.getByRole('button', { name: 'Create Order' }).click();

  const order = new DirectOrderPage(page);
  // Two times twelve pieces earn two benefits, which is why the progress below starts at "0 / 2".
  await order.addProducts({ 'Kitchen & Bath 1 L': 24 });
  await order.chooseColor('Kitchen & Bath 1 L', 'Terracotta');
  await order.chooseShipTo();
  const benefit = order.line('Universal Primer 10 L');
  const takeBenefits = async () => {
    await order.sheet.getByRole('button', { name: 'Criteria and benefits' }).click();
    const details = page.locator('app-sales-promo-info');
    await expect(details.locator('app-promo-progress')).toContainText('Benefits: 0 / 2');
    await details.locator('ion-segment-button', { hasText: 'Products Benefits' }).click();
    const more = details.locator('app-row', { hasText: 'Universal Primer 10 L' }).getByRole('button', { name: 'More' });
    // Two clicks take both benefits, and the button must then refuse a third.
    await more.click();
    await more.click();
    await expect(more).toBeDisabled();
    await details.getByRole('button', { name: 'Save' }).click();
    // For a hundredth of its price.
    await expect(benefit).toContainText('354.51 HUF');
  };
  const orderPieces = async (quantity: string) => {
    await order.quantity('Kitchen & Bath 1 L').fill(quantity);
    await order.quantity('Kitchen & Bath 1 L').press('Enter');
  };
  await takeBenefits();
  // With 12 pieces the two benefits are no longer earned and their line goes. Back at 24 they do
  // not return by themselves, so they are taken again from zero.
  await orderPieces('12');
  await expect(benefit).toBeHidden();
  await orderPieces('24');
  await takeBenefits();

  await order.sheet.getByRole('button', { name: 'Submit Order' }).click();
  await expect(page.getByText('Benefit order can not be submitted before')).toBeVisible();
  await server.change('direct_orders', first.uuid, { approval_status_id: APPROVED });
  // The address is kept before fetchOrders leaves the page. Its last part is the uuid of the new
  // order.
  const address = new URL(page.url()).pathname;
  const uuid = address.split('/').at(-1)!;
  // While the server has no such row this gives undefined, so that the poll goes on instead of
  // throwing.
  const state = async () => (await server.rows('direct_orders', { uuid }))[0]?.['approval_status_id'];
  await fetchOrders(first.id, 'Approved');
  await page.goto(address);
  await order.submit();
  // Nobody has to approve what is sold by telephone.
  await expect.poll(state, { timeout: 60_000 }).toBe(APPROVED);

  await page.goto(address);
  await order.sheet.getByRole('button', { name: 'Fetch again' }).click();
  await order.sheet.getByRole('button', { name: 'Cancel Order' }).click();
  await page.getByRole('button', { name: 'Confirm cancellation' }).click();
  await expect.poll(state, { timeout: 60_000 }).toBe(IN_CANCELLATION);
  await request.post(`/backends/control/orders/${uuid}/approve`);
  // The list shows the number of an order, but the address has only its uuid, so the server is
  // asked for it.
  const { id } = await server.row('direct_orders', uuid);
  // The row is matched by "Canceled" and the tab by "Cancelled": the two spellings are both
  // needed.
  await fetchOrders(id, 'Canceled', 'Cancelled');
});
