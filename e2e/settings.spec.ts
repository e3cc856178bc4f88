import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { LoginPage } from './pages/login-page';
import { SettingsPage } from './pages/settings-page';
import { SideMenu } from './pages/side-menu';

const USER = 'rep.quorvane';

/** As if a synchronisation had ended three hours ago. */
function storeSyncDate(page: Page): Promise<void> {
  const date = new Date(Date.now() - 3 * 3_600_000).toISOString().slice(0, 19).replace('T', ' ');
  return page.evaluate(
    ([key, value]) =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open('app');
        opening.onerror = reject;
        opening.onsuccess = () => {
          const writing = opening.result.transaction('localstorage', 'readwrite');
          writing.objectStore('localstorage').put(value, key);
          writing.oncomplete = () => resolve();
        };
      }),
    [`${USER}.synchronization.latestSyncDate`, date],
  );
}

const databases = (page: Page) =>
  page.evaluate(async () => {
    const names: string[] = [];
    const root = (await navigator.storage.getDirectory()) as unknown as { keys(): AsyncIterable<string> };
    for await (const name of root.keys()) names.push(name);
    return names;
  });

test('the language changes everywhere at once, and a reset leaves nothing of the user', async ({ page }) => {
  const login = new LoginPage(page);
  const menu = new SideMenu(page);
  const settings = new SettingsPage(page);
  await login.open();
  await login.logIn(USER);
  await storeSyncDate(page);
  await page.reload();
  await menu.goTo('Settings');
  await expect(settings.latestSyncDate).toContainText('ago)');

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
