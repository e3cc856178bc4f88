/*
 * Checks the settings page against what the browser really stores. The helpers look into the
 * page's own storage, databases in the private file system and files in IndexedDB, and the test
 * compares both before and after a reset. One submission is left hanging on purpose, so that the
 * reset meets unfinished work.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { LoginPage } from './pages/login-page';
import { SettingsPage } from './pages/settings-page';
import { SideMenu } from './pages/side-menu';

const USER = 'rep.quorvane';

const databases = (page: Page) =>
  page.evaluate(async () => {
    // This runs inside the page, so it can use nothing from the test around it and gives back
    // plain names.
    const names: string[] = [];
    const root = (await navigator.storage.getDirectory()) as unknown as { keys(): AsyncIterable<string> };
    for await (const name of root.keys()) names.push(name);
    return names;
  });

/** The files that the app keeps beside the databases. */
const files = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<string[]>((resolve, reject) => {
        const opened = indexedDB.open('Disc');
        opened.onerror = reject;
        opened.onsuccess = () => {
          const store = opened.result.transaction('FileStorage').objectStore('FileStorage');
          store.getAllKeys().onsuccess = ({ target }) => resolve((target as IDBRequest<string[]>).result);
        };
      }),
  );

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
  // This submission gets no answer before the reset.
  await page.route('**/application-crash-reports', () => undefined);
  await settings.submitDatabase('Still slow');
  // The zip is written some time after the click, hence the poll. As its request never ends, the
  // file is still there for the reset.
  await expect.poll(() => files(page)).toContainEqual(expect.stringContaining('.zip'));

  await settings.chooseLanguage('Nederlands');
  await expect(settings.language).toContainText('Nederlands');
  await expect(settings.latestSyncDate).toContainText('geleden)');
  await expect(menu.panel).toContainText('Instellingen');
  await expect(page.locator('html')).toHaveAttribute('lang', 'nl');

  // One database now gives the empty list after the reset its meaning.
  expect(await databases(page)).toHaveLength(1);
  await settings.resetUserData();
  await expect(login.username).toBeVisible();
  expect(await databases(page)).toEqual([]);
  // Only files with the user's name in theirs must be gone; others may stay.
  expect((await files(page)).filter((name) => name.includes(USER))).toEqual([]);

  await login.logIn(USER);
  await menu.goTo('Settings');
  // English again shows that the chosen language went with the reset.
  await expect(settings.language).toContainText('English');
});
