import { cp, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { existsSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { test as base, expect, type BrowserContext, type Page } from '@playwright/test';
import { setNetwork } from './network';
import { LoginPage } from './pages/login-page';
import { WorkdayWindow } from './pages/workday-window';
import { usePhoneFont } from './phone-font';

interface Journey {
  /** Errors on the console that a journey provokes; any other fails it. */
  allowedErrors: RegExp | undefined;
  /**
   * Opens the browser on this journey's profile. The app's files outlive it, so a journey restarts the device with
   * `await context.close()` and another call. A journey with several devices names the one of a user; without a name it
   * is the last one.
   */
  openBrowser: (username?: string) => Promise<BrowserContext>;
  /**
   * The same for a user who has logged in and synchronised before. The first journey that asks for him makes the
   * device, all others get a copy: most of a journey's time would go into the first synchronisation. Who has to begin
   * his working day before anything else has done so, unless the journey wants the `morning`, which is offline.
   */
  openDevice: (username: string, time?: 'morning') => Promise<BrowserContext>;
  /** The folder of this journey's browsers. */
  profile: string;
}

/** They cannot do anything before they have entered the start of their working day. */
const WITH_WORKDAY = ['planner.sfa'];

/** Waits until everything is received and sent. A window may stand over the toolbar. */
const synchronised = (page: Page) =>
  expect(async () => {
    await expect(page.getByAltText('sync-ok')).toBeVisible({ timeout: 1 });
    await expect(page.getByLabel('Changes waiting to be sent')).toBeHidden({ timeout: 1 });
  }).toPass({ timeout: 180_000 });

/** The first login of a user on a device, up to the end of his first synchronisation. */
export async function prepareDevice(page: Page, username: string): Promise<void> {
  await new LoginPage(page).logIn(username);
  // Before the synchronisation has begun, all seems done too.
  await expect(page.getByLabel('Synchronisation is running')).toBeVisible();
  await synchronised(page);
}

/** Fills a folder that several processes want, and waits where another one fills it. */
async function once(folder: string, fill: (folder: string) => Promise<void>): Promise<void> {
  const done = `${folder}.done`;
  await mkdir(dirname(folder), { recursive: true });
  const isFirst = await mkdir(folder).then(
    () => true,
    () => false,
  );
  if (isFirst) {
    await fill(folder);
    await writeFile(done, '');
  }
  await expect.poll(() => existsSync(done), { timeout: 240_000 }).toBe(true);
}

/** Playwright's own contexts keep files in memory, which hides restarts and slows the database down. */
export const test = base.extend<Journey>({
  allowedErrors: [undefined, { option: true }],

  baseURL: async ({}, use) => use(`http://localhost:${process.env['APP_PORT']}`),

  profile: async ({}, use) => {
    const profile = await mkdtemp(join(tmpdir(), 'journey-'));
    await use(profile);
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  },

  openDevice: async ({ playwright, baseURL, profile, openBrowser }, use, testInfo) => {
    await use(async (username, time) => {
      // Making the device is not this journey's own work.
      testInfo.setTimeout(testInfo.timeout + 240_000);
      let device = join(testInfo.project.outputDir, 'devices', username);
      // A new tab does not know the edition yet.
      const start = username.endsWith('.sfa') ? '/?version=sfa' : '/';
      await once(device, async (folder) => {
        const context = await playwright.chromium.launchPersistentContext(folder, { baseURL });
        const [page] = context.pages();
        await new LoginPage(page).open(username.endsWith('.sfa') ? 'sfa' : 'quorvane');
        await prepareDevice(page, username);
        // Online, his day would have begun already on the device of another journey.
        if (WITH_WORKDAY.includes(username)) await setNetwork(page, 'offline');
        await context.close();
      });
      if (WITH_WORKDAY.includes(username) && time !== 'morning') {
        const morning = device;
        device = `${morning}-at-work`;
        await once(device, async (folder) => {
          await cp(morning, folder, { recursive: true });
          const context = await playwright.chromium.launchPersistentContext(folder, { baseURL });
          const [page] = context.pages();
          await page.goto(start);
          await new WorkdayWindow(page).begin('50000');
          await setNetwork(page, 'online');
          await synchronised(page);
          await context.close();
        });
      }
      // Asked for again, it is another device of his: the first one must be closed.
      const own = join(profile, username);
      await rm(own, { recursive: true, force: true, maxRetries: 5 });
      await cp(device, own, { recursive: true });
      const context = await openBrowser(username);
      await context.pages()[0].goto(start);
      return context;
    });
  },

  openBrowser: async ({ playwright, allowedErrors, profile }, use) => {
    const errors: string[] = [];
    const note = (text: string) => allowedErrors?.test(text) || errors.push(text);
    const opened: BrowserContext[] = [];
    let folder = profile;
    await use(async (username) => {
      if (username) folder = join(profile, username);
      const context = await playwright.chromium.launchPersistentContext(folder);
      opened.push(context);
      await usePhoneFont(context);
      context.on(
        'console',
        (message) => message.type() === 'error' && note(`${message.text()} (${message.location().url})`),
      );
      context.on('weberror', (error) => note(String(error.error().stack ?? error.error())));
      return context;
    });
    await Promise.all(opened.map((context) => context.close()));
    expect(errors, 'errors on the console').toEqual([]);
  },

  context: async ({ openBrowser }, use) => use(await openBrowser()),

  page: async ({ context }, use) => use(context.pages()[0]),
});

export { expect };
