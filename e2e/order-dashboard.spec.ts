/*
 * Compares the sales total on a manager's dashboard with a sum worked out from the server's rows,
 * first for the whole team and then for one colleague. sold adds up the orders, showRefreshed
 * reloads the dashboard until both agree, and choose switches the filter. An order copied to the
 * colleague gives her a figure of her own, which has to appear again offline after a change of
 * filter.
 */
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const APPROVED = 590003;

test('a manager reads what her team has sold this month, also offline', async ({ isMobile, openDevice, request }) => {
  test.skip(isMobile, 'one device is enough');
  const server = new Server(request);
  const [manager] = await server.rows('users', { username: 'manager.sfa' });
  const team = await server.rows('users', { manager_id: manager.id });
  // Orders on accounts in another currency are left out of the sum.
  const accounts = await server.rows('accounts', { currency_id: manager['currency_id'] as number });
  /** The server's own sum; others order meanwhile. */
  const sold = async (owners: unknown[]) => {
    // The month comes from the server's clock: the first seven characters of the time, as in
    // '2030-05', are compared with the start of submitted_at.
    const { now } = (await (await request.get('/backends/control')).json()) as { now: string };
    const orders = (await server.rows('direct_orders', { approval_status_id: APPROVED })).filter(
      (order) =>
        owners.includes(order['owner_id']) &&
        accounts.some(({ id }) => id === order['account_id']) &&
        !order['sent_cancellation_at'] &&
        String(order['submitted_at']).startsWith(now.slice(0, 7)),
    );
    const total = orders.reduce((sum, order) => sum + Number(order['price']), 0);
    // Rounded once, after adding: 1234.4 and 0.3 give '1,235 HUF'.
    return { orders, text: `${Math.round(total).toLocaleString('en-GB')} HUF` };
  };

  const context = await openDevice('manager.sfa');
  const [page] = context.pages();
  await new SideMenu(page).goTo('Order Dashboard');
  const dashboard = page.locator('order-dashboard');
  const total = dashboard.locator('app-card', { hasText: 'Target Assortment Plan' }).locator('dd').last();
  const refresh = dashboard.getByRole('button', { name: 'Refresh this data' });
  const showRefreshed = (owners: unknown[]) =>
    expect(async () => {
      await refresh.click();
      await expect(refresh).toBeEnabled();
      // The sum is fetched anew on each try, as an order of somebody else may arrive between the
      // refresh and the comparison.
      await expect(total).toHaveText((await sold(owners)).text, { timeout: 2000 });
    }).toPass({ timeout: 60_000 });
  const choose = async (list: string, user: unknown) => {
    await dashboard.getByRole('button', { name: 'Filter' }).click();
    const users = page.locator('dashboard-filter-modal').getByRole('radiogroup', { name: list });
    await users.getByRole('radio', { name: String(user) }).click();
    await expect(dashboard.locator('app-dashboard-users')).toContainText(String(user));
  };
  await expect(dashboard.locator('app-dashboard-users')).toContainText(`Team - ${manager['fullname']}`);
  await showRefreshed([manager, ...team].map(({ id }) => id));

  // Somebody who takes no orders otherwise.
  const colleague = team.find(({ username }) => !String(username).endsWith('.sfa'))!;
  await choose('Users', colleague['fullname']);
  const [known] = (await sold(team.map(({ id }) => id))).orders;
  // The copy drops id and uuid, so it becomes a row of its own; the lines below are copied alike
  // and tied to the new order.
  const { id: _, uuid, ...values } = known;
  const account = accounts.find((each) => each['owner_id'] === colleague.id && !each['is_prospect'])!;
  const order = await server.add('direct_orders', { ...values, owner_id: colleague.id, account_id: account.id });
  for (const { id: __, uuid: ___, ...line } of await server.rows('direct_order_products', {
    direct_order_uuid: uuid,
  })) {
    await server.add('direct_order_products', { ...line, direct_order_id: order.id, direct_order_uuid: order.uuid });
  }
  await showRefreshed([colleague.id]);
  await expect(dashboard.locator('app-segment-figures tbody tr').first()).toContainText('HUF');
  const hers = await total.innerText();

  await setNetwork(page, 'offline');
  await expect(refresh).toBeHidden();
  // The detour over the team makes the total change, so that her figure afterwards is worked out
  // offline and not just left standing.
  await choose('Teams', manager['fullname']);
  await expect(total).not.toHaveText(hers);
  await choose('Users', colleague['fullname']);
  await expect(total).toHaveText(hers);
});
