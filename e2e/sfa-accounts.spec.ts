/*
 * Starts an order on two accounts and checks on the server who owns it. The first account is the
 * user's own, found by the time since its last order. The second belongs to a colleague who has
 * delegated it, and is found through the server's delegation row and a filter on that user. Both
 * pass through startOrder, which ends on the account page, so that the orders shown there can be
 * counted next.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { FormModal } from './pages/form-modal';
import { RecordList } from './pages/record-list';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

/**
 * Both are expected values of owner_id in direct_orders.
 */
const REPRESENTATIVE = 1013;
const COLLEAGUE = 1014;

test.skip(({ isMobile }) => !isMobile);

/** Starts an order on the page of an account. Gives its uuid, back on that page. */
async function startOrder(page: Page): Promise<string> {
  await page.locator('app-account-orders').getByRole('button', { name: 'New order' }).click();
  await expect(page).toHaveURL(/order-detail/);
  // The uuid stands only in the address of the order, so it is read before going back.
  const uuid = page.url().split('/').at(-1)!;
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/account-detail/);
  return uuid;
}

test('who has not ordered gets an order, also for a colleague who is away', async ({ openDevice, request }) => {
  const server = new Server(request);
  const owner = async (order: string) => (await server.row('direct_orders', order))['owner_id'];
  const [page] = (await openDevice('rep.sfa')).pages();
  await new SideMenu(page).goTo('My Accounts');
  const list = new RecordList(page);
  const filter = new FormModal(page, 'app-advanced-filter');
  const apply = async () => {
    await filter.sheet.getByRole('button', { name: 'Ok' }).click();
    // The list is used next, so the sheet has to be out of the way first.
    await expect(filter.sheet).toBeHidden();
  };

  await page.getByRole('button', { name: 'Filters' }).click();
  await filter.choose('Time Since Last Order', '4 weeks ago');
  await apply();
  await expect(list.rows.first()).toBeVisible();
  await list.rows.first().getByRole('button').first().click();
  const account = page.locator('app-account-detail');
  const orders = account.locator('app-order-card');
  await expect(account).toContainText('Contacts');
  // This counts at once, without waiting; the line above has made sure that the account is shown.
  const before = await orders.count();
  const own = await startOrder(page);
  await expect(orders).toHaveCount(before + 1);
  // The order is on the screen before it reaches the server, so the owner is polled.
  await expect.poll(() => owner(own), { timeout: 60_000 }).toBe(REPRESENTATIVE);

  const [delegated] = await server.rows('account_owner_delegation', { owner_delegation_id: 1 });
  const [theirs] = await server.rows('accounts', { id: Number(delegated['account_id']) });
  // So soon after the last way back it may count as a double tap.
  await expect(async () => {
    await page.getByRole('button', { name: 'Back' }).click();
    await expect(page).toHaveURL(/my-accounts/, { timeout: 2_000 });
  }).toPass();
  await page.getByRole('button', { name: 'Filters' }).click();
  // Without the reset, the filter on the last order would still apply beside the one on the user.
  await filter.sheet.getByRole('button', { name: 'Reset' }).click();
  await filter.choose('Show Accounts', 'User');
  await filter.sheet.getByRole('button', { name: 'Select user' }).click();
  const users = page.locator('app-users-filter-modal');
  await users.getByRole('checkbox', { name: 'Réka Antal' }).click();
  await users.getByRole('button', { name: 'Add' }).click();
  await apply();
  await expect(page.getByRole('button', { name: 'Filters: Réka Antal' })).toBeVisible();
  // An account whose sap_id is empty, null or zero is searched by its name.
  await list.search(String(theirs['sap_id'] || theirs['name']));
  await list.open(String(theirs['name']));
  // Waiting for the orders keeps the next check from passing on a page that is still blank.
  await expect(account.locator('app-account-orders')).toBeVisible();
  await expect(account).not.toContainText('Contacts');
  const hers = await startOrder(page);
  // Unlike on the user's own account, the new order is not listed here, though the server gets it
  // with the colleague as owner.
  await expect(orders).toHaveCount(0);
  await expect.poll(() => owner(hers), { timeout: 60_000 }).toBe(COLLEAGUE);
});
