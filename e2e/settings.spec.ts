import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { LoginPage } from './pages/login-page';
import { SettingsPage } from './pages/settings-page';
import { SideMenu } from './pages/side-menu';

const USER = 'rep.quorvane';

const databases = (page: Page) =>
  page.evaluate(async () => {
    const names: string[] = [];
    const root = (await navigator.storage.getDirectory()) as unknown as { keys(): AsyncIterable<string> };
    for await (const name of root.keys()) names.push(name);
    return names;
  });

test('the support gets the database, the language changes everywhere, and a reset leaves nothing of the user', async ({
  openDevice,
}) => {
  const [page] = (await openDevice(USER)).pages();
  const login = new LoginPage(page);
  const menu = new SideMenu(page);
  const settings = new SettingsPage(page);
  await menu.goTo('Settings');
  await expect(settings.latestSyncDate).toContainText('ago)');

  await settings.submitDatabase('Slow lists');
  await expect(settings.submission).toContainText('Database submitted 1 times today');

  await settings.chooseLanguage('Nederlands');
  await expect(settings.language).toContainText('Nederlands');
  await expect(settings.latestSyncDate).toContainText('geleden)');
  await expect(menu.panel).toContainText('Instellingen');
  await expect(page.locator('html')).toHaveAttribute('lang', 'nl');

  expect(await databases(page)).toHaveLength(1);
  await settings.resetUserData();
  await expect(login.username).toBeVisible();
  expect(await databases(page)).toEqual([]);

  await login.logIn(USER);
  await menu.goTo('Settings');
  await expect(settings.language).toContainText('English');
});
