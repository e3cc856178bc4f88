import type { BrowserContext, Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { LoginPage } from './pages/login-page';
import { SurveyPage } from './pages/survey-page';
import { Server } from './server';

const USER = 'rep.quorvane';

// What becomes of the data has nothing to do with the size of the screen.
test.skip(({ isMobile }) => !isMobile);

// The file store writes there that another window holds the files, that there is no room, and that the files are gone; a
// page without the app names no icon.
test.use({
  allowedErrors:
    /NoModificationAllowedError|QuotaExceededError|SQLITE_IOERR|InvalidStateError|Indexed Database|favicon\.ico/,
});

const home = (page: Page) => page.locator('app-page-dashboard');
const tryAgain = (page: Page) => page.getByRole('button', { name: 'Try again' });

/** Runs a script in each worker that starts from now on, before its own. */
const beforeWorkers = (context: BrowserContext, script: string) =>
  context.route(/\/worker-[^/]*\.js$/, async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, body: script + (await response.text()) });
  });

/** It has another name for a file that is in use. */
const SPEAK_AS_SAFARI = `{
  const open = FileSystemFileHandle.prototype.createSyncAccessHandle;
  FileSystemFileHandle.prototype.createSyncAccessHandle = function () {
    return open.call(this).catch(() => {
      throw new DOMException('The object is in an invalid state.', 'InvalidStateError');
    });
  };
}
`;

test('a reload finds the data again, and a second window waits for the first to close', async ({ openDevice }) => {
  const context = await openDevice(USER);
  const [page] = context.pages();
  await expect(home(page)).toBeVisible();
  await page.reload();
  await expect(home(page)).toBeVisible();

  const second = await context.newPage();
  await second.goto('/');
  const isToldInUse = () => expect(second.getByText('The app is already open in another window.')).toBeVisible();
  await isToldInUse();
  await beforeWorkers(context, SPEAK_AS_SAFARI);
  await second.reload();
  await isToldInUse();
  await page.close();
  await tryAgain(second).click();
  await expect(home(second)).toBeVisible();
});

/** Writes over the user's files, but not over the names that their store keeps at the start of each. */
const damage = (page: Page) =>
  page.evaluate(async (user) => {
    const root = await navigator.storage.getDirectory();
    const folder = await (await root.getDirectoryHandle(`brisacrm.${user}.sqlite`)).getDirectoryHandle('.opaque');
    for await (const handle of (folder as unknown as { values(): AsyncIterable<FileSystemFileHandle> }).values()) {
      const { size } = await handle.getFile();
      if (size <= 4096) continue;
      const file = await handle.createWritable({ keepExistingData: true });
      await file.write({ type: 'write', position: 4096, data: new Uint8Array(size - 4096).fill(7) });
      await file.close();
    }
  }, USER);

/** The database itself, without the log of its last changes. */
const databaseFile = (page: Page) =>
  page.evaluate(async (user) => {
    const root = await navigator.storage.getDirectory();
    const folder = await (await root.getDirectoryHandle(`brisacrm.${user}.sqlite`)).getDirectoryHandle('.opaque');
    for await (const handle of (folder as unknown as { values(): AsyncIterable<FileSystemFileHandle> }).values()) {
      const content = await (await handle.getFile()).text();
      if (content.split('\0')[0].endsWith('.sqlite')) return content.slice(4096);
    }
    return null;
  }, USER);

test('a damaged file is told and kept, and the user can leave, or begin anew', async ({ page }) => {
  const login = new LoginPage(page);
  await login.open();
  await login.logIn(USER);
  // A page of the same address without the app.
  await page.goto('/assets/i18n/en.json');
  await damage(page);
  const before = await databaseFile(page);
  expect(before).toMatch(/^\x07{4096,}$/);

  await page.goto('/');
  await expect(page.getByText('Your data on this device cannot be read. Nothing was deleted.')).toBeVisible();
  await tryAgain(page).click();
  await expect(tryAgain(page)).toBeVisible();
  // The login lies below that screen all the time, until the page is loaded afresh.
  await Promise.all([page.waitForEvent('load'), page.getByRole('button', { name: 'Logout' }).click()]);
  await expect(login.username).toBeVisible();
  expect(await databaseFile(page)).toBe(before);

  await login.send(USER);
  const reset = page.getByRole('button', { name: 'Reset User Data' });
  await reset.click();
  await expect(page.getByText('This action cannot be undone')).toBeVisible();
  await Promise.all([page.waitForEvent('load'), reset.click()]);
  await login.logIn(USER);
});

test('a device without room is told so, and opens once there is some', async ({ openDevice, baseURL }) => {
  const context = await openDevice(USER);
  const [page] = context.pages();
  await expect(home(page)).toBeVisible();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Storage.overrideQuotaForOrigin', { origin: baseURL!, quotaSize: 1 });
  await page.reload();
  await expect(page.getByText('This device has no room left.')).toBeVisible();
  await devtools.send('Storage.overrideQuotaForOrigin', { origin: baseURL! });
  await tryAgain(page).click();
  await expect(home(page)).toBeVisible();
});

const TAKE = 'take the files';

/** The files that a worker has opened are closed when `takeFiles` says so, before it does anything asked of it later. */
const GIVE_FILES_BACK = `{
  const files = [];
  const open = FileSystemFileHandle.prototype.createSyncAccessHandle;
  FileSystemFileHandle.prototype.createSyncAccessHandle = async function (...values) {
    const file = await open.apply(this, values);
    files.push(file);
    return file;
  };
  addEventListener('message', (event) => {
    if (event.data !== '${TAKE}') return;
    event.stopImmediatePropagation();
    files.forEach((file) => file.close());
  });
}
`;

/** Lets `takeFiles` reach what is opened by pages that are loaded from now on. */
async function holdFiles(context: BrowserContext): Promise<void> {
  await beforeWorkers(context, GIVE_FILES_BACK);
  await context.addInitScript(() => {
    const workers: Worker[] = [];
    Object.assign(window, { workers });
    window.Worker = class extends Worker {
      constructor(...values: ConstructorParameters<typeof Worker>) {
        super(...values);
        workers.push(this);
      }
    };
  });
}

/**
 * As iOS does when it ends the web view's storage under an app in the background: the page lives on, but without its files
 * and the store of small values. It may find out at any time, so what the user types meanwhile into the field that has the
 * focus is typed here: the first word before that, the second when the page is about to go.
 */
const takeFiles = (page: Page, words: string[] = []) =>
  page.evaluate(
    ([message, first, second]) => {
      const fail = () => {
        throw new DOMException('Connection to Indexed Database server lost', 'UnknownError');
      };
      Object.assign(IDBDatabase.prototype, { transaction: fail });
      Object.assign(IDBFactory.prototype, { open: fail });
      for (const worker of (window as unknown as { workers: Worker[] }).workers) worker.postMessage(message);
      const type = (word?: string) => word && document.execCommand('insertText', false, word);
      type(first);
      addEventListener('beforeunload', () => type(second));
    },
    [TAKE, ...words],
  );

/** The user comes back to the app. */
const comeBack = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));

test('an app that has lost its files begins anew with what was typed, and says so where that does not help', async ({
  openBrowser,
  openDevice,
  request,
}) => {
  const server = new Server(request);
  const [{ id: survey }] = await server.rows('surveys', { title: 'Shelf check', country_id: 101 });
  const [visit] = await server.rows('visits', { owner_id: 1022, status_id: 350001 });
  const address = `/sfa-talu/visit-detail/survey-questions/${survey}/${visit.id}/0`;
  let context = await openDevice('planner.sfa');
  await holdFiles(context);
  let [page] = context.pages();
  await page.goto(address);
  const remarks = () => new SurveyPage(page).question('Remarks').getByRole('textbox');
  await remarks().fill('Wants');
  await expect(page.getByText('1 / 14')).toBeVisible();
  // Nobody chooses a file: the photo is still being taken.
  await Promise.all([page.waitForEvent('filechooser'), page.getByRole('button', { name: 'Take a photo' }).click()]);

  await remarks().focus();
  await Promise.all([page.waitForEvent('load'), takeFiles(page, [' more', ' blue'])]);
  await expect(page.getByText('Error taking a picture')).toBeVisible();
  await expect(remarks()).toHaveValue('Wants more blue');
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await expect(remarks()).toBeHidden();

  await takeFiles(page);
  await comeBack(page);
  await expect(page.getByText('Close the app and open it again.')).toBeVisible();

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto(address);
  await expect(remarks()).toHaveValue('Wants more blue');
});

test('whoever loses the files at the login can still log in, and need not type his name again', async ({
  context,
  page,
}) => {
  const login = new LoginPage(page);
  await holdFiles(context);
  await login.open();
  await login.username.fill(USER);
  await takeFiles(page);
  await Promise.all([page.waitForEvent('load'), comeBack(page)]);
  await expect(login.username).toHaveValue(USER);
  await login.logIn(USER);
});
