/*
 * Runs the way in and out of the app: for two editions from the login to the settings, through a
 * reload and on to a second user, then the answers to failed logins. The remaining tests cover the
 * way back, for an opened link, an open menu and a double tap, and a start without network.
 * LoginPage and SideMenu do the typing and tapping, while the tests alter the network by
 * intercepted routes or by the stored network value.
 */
import { expect, test } from './fixtures';
import { LoginPage } from './pages/login-page';
import { SideMenu } from './pages/side-menu';

/**
 * user logs in first and must find entry in the menu; next follows on the same page after the
 * logout and taps calendar.
 */
const EDITIONS = [
  {
    edition: 'quorvane',
    user: 'rep.quorvane',
    entry: 'Account Management',
    next: 'deco.quorvane',
    calendar: 'Activity Management',
  },
  { edition: 'sfa', user: 'manager.sfa', entry: 'My Visit Plans', next: 'rep.sfa', calendar: 'Agenda' },
] as const;

for (const { edition, user, entry, next, calendar } of EDITIONS) {
  test(`${edition}: from the login to the settings and back, then another user`, async ({ page }) => {
    const login = new LoginPage(page);
    const menu = new SideMenu(page);
    await login.open(edition);
    await login.logIn(user);
    await expect(page.locator('app-page-dashboard')).toBeVisible();
    await menu.open();
    await expect(menu.entries.filter({ hasText: entry })).toBeVisible();
    await menu.entries.filter({ hasText: 'Settings' }).click();
    await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible();

    await page.reload();
    await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible();
    await page.getByRole('button', { name: 'Back' }).click();
    await expect(page.locator('app-page-dashboard')).toBeVisible();

    await menu.logOut();
    await expect(login.username).toBeVisible();
    // Without an answer nobody knows yet whether there are visits today.
    await page.route(/\/backends\/api\/api\/(?!whoami)/, () => undefined);
    // The handler neither continues nor answers a request, so those under that path stay pending,
    // except whoami, and the calendar has to say that data is still coming.
    await login.logIn(next);
    await menu.open();
    await expect(menu.panel).toContainText(next);
    await menu.entries.filter({ hasText: calendar }).click();
    const arriving = page.getByText('Your data is on its way to this device.').filter({ visible: true });
    await expect(arriving).toBeVisible();
  });
}

test.describe('a login that fails', () => {
  test.use({ allowedErrors: /status of (401|503)/ });

  test('says why, and keeps what was typed', async ({ page }) => {
    const login = new LoginPage(page);
    await login.open();
    // One letter as the name keeps the button disabled, although a password is filled in.
    await login.username.fill('r');
    await login.password.fill('wrong password');
    await expect(login.submit).toBeDisabled();
    await login.send('rep.quorvane', 'wrong password');
    await expect(page.getByText('Invalid credentials.')).toBeVisible();
    await expect(login.username).toHaveValue('rep.quorvane');
    await expect(login.password).toHaveValue('wrong password');

    // Keyboards put a space behind a name that they suggest.
    await login.send('rep.sfa ');
    // This answer, and not the one about credentials, shows that the name was recognised despite
    // the space.
    await expect(page.getByText('The user has no rights to use the app')).toBeVisible();
    // It takes the place of the earlier answer, which would go by itself a moment later.
    expect(await page.locator('app-custom-toast').count()).toBe(1);

    await page.route('**/auth/login', (route) => route.fulfill({ status: 503 }));
    await login.send('rep.quorvane');
    await expect(page.getByText('The login service does not answer.')).toBeVisible();
    await page.unroute('**/auth/login');

    // Only the stored value changes here, without the event that setNetwork sends along.
    await page.evaluate(() => localStorage.setItem('network', 'offline'));
    await login.send('rep.quorvane');
    await expect(page.getByText('You are offline.')).toBeVisible();
  });
});

test('a link opens its screen, and from there the way back leads to the dashboard', async ({ openDevice }) => {
  const context = await openDevice('rep.quorvane');
  const [page] = context.pages();
  // A new tab has no earlier screen of the app in its history, so Back cannot simply return to
  // one.
  const tab = await context.newPage();
  await page.close();
  await tab.goto('/settings');
  await tab.getByRole('button', { name: 'Back' }).click();
  await expect(tab.locator('app-page-dashboard')).toBeVisible();
  // So does an address that nothing has, and from there no way leads back.
  await tab.goto('/sfa/nowhere');
  await expect(tab.locator('app-page-dashboard')).toBeVisible();
  await expect(tab.getByRole('button', { name: 'Menu' })).toBeVisible();
  await expect(tab.getByRole('button', { name: 'Back' })).toBeHidden();
});

test('back closes the open menu before it leaves a screen, and a double tap leaves only one', async ({
  openDevice,
}) => {
  const [page] = (await openDevice('rep.quorvane')).pages();
  const menu = new SideMenu(page);
  await menu.goTo('Contacts');
  await menu.goTo('Settings');
  await menu.open();
  // One step back is spent on the menu, so the address stays the same.
  await page.goBack();
  await expect(menu.panel).toBeHidden();
  await expect(page).toHaveURL('/settings');
  // Contacts was opened just before Settings. A second tap that counted would leave Contacts as
  // well.
  await page.getByRole('button', { name: 'Back' }).dblclick();
  await expect(page.getByRole('heading', { name: 'Contacts' })).toBeVisible();
  await expect(page).toHaveURL('/contacts');
});

test('who is logged in starts offline', async ({ openDevice }) => {
  const [page] = (await openDevice('rep.quorvane')).pages();
  await page.evaluate(() => localStorage.setItem('network', 'offline'));
  await page.reload();
  await expect(page.locator('app-page-dashboard')).toBeVisible();
  const menu = new SideMenu(page);
  await menu.open();
  await expect(menu.entries.first()).toBeVisible();
  // A button that is not drawn yet also counts as hidden, so the entries are awaited first.
  await expect(menu.panel.getByRole('button', { name: 'Full Sync' })).toBeHidden();
});
