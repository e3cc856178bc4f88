import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { BrowserContext } from '@playwright/test';
import { READY_PASSWORD, READY_USERS, type ReadyUser } from '../../dev-server/ready-users';
import { median, type Measured } from './budgets';

/** The size of all files that the page names. The login screen is among them. */
export function firstScreenSize(folder: string): Measured {
  const page = readFileSync(join(folder, 'browser/index.html'), 'utf8');
  const files = [...page.matchAll(/(?:src|href)="([^"]+\.(?:js|css))"/g)].map(([, file]) => file);
  const sizes = files.map((file) => gzipSync(readFileSync(join(folder, 'browser', file))).length);
  return { value: sizes.reduce((sum, size) => sum + size, 0) / 1000, detail: `${files.length} files` };
}

/** Starts the app again and again, as somebody does who has used it before. */
export async function start(context: BrowserContext, address: string): Promise<Measured> {
  const times: number[] = [];
  for (let round = 0; round < 8; round++) {
    const page = await context.newPage();
    await page.goto(address, { waitUntil: 'commit' });
    await page.locator('app-login-form').waitFor();
    times.push(await page.evaluate(() => performance.now()));
    await page.close();
  }
  return { value: median(times.slice(1)) };
}

/** The first login on a device, which also creates the database. */
export async function login(
  context: BrowserContext,
  address: string,
  username: ReadyUser = READY_USERS[0].username,
): Promise<number> {
  const [page] = context.pages();
  await page.goto(address);
  await page.locator('[name=username]').fill(username);
  // As fast as a practised user types: what the app prepares meanwhile is done when he taps.
  await page.locator('[name=password]').pressSequentially(READY_PASSWORD, { delay: 60 });
  await page.locator('app-login-form [type=submit]:enabled').waitFor();
  return page.evaluate(() => {
    const begun = performance.now();
    document.querySelector<HTMLButtonElement>('app-login-form [type=submit]')!.click();
    return new Promise<number>((resolve, reject) => {
      setTimeout(() => reject(new Error('no database was opened')), 20_000);
      // The tool bar, or its place, comes with the open database.
      const observer = new MutationObserver(() => {
        if (document.querySelector('.bar, app-new-toolbar')) resolve(performance.now() - begun);
      });
      observer.observe(document.body, { childList: true, subtree: true });
    });
  });
}

/** In milliseconds. The browser reports no shorter tasks. */
const LONG_TASK = 50;

/** Searches a list as long as the first synchronisation runs, and as often once it is done. */
export async function typeDuringSync(context: BrowserContext, address: string): Promise<Measured> {
  const [page] = context.pages();
  await login(context, address);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.locator('ion-menu ion-item', { hasText: 'Account Management' }).click();
  const search = page.getByRole('searchbox').filter({ visible: true });
  await search.waitFor();
  await page.getByRole('button', { name: 'Synchronisation is running' }).waitFor();
  await page.evaluate(() => {
    const seen: Record<string, number[]> = { longtask: [], event: [] };
    Object.assign(globalThis, { seen });
    for (const type of Object.keys(seen)) {
      new PerformanceObserver((list) => seen[type].push(...list.getEntries().map(({ duration }) => duration))).observe({
        type,
        durationThreshold: 16,
      } as PerformanceObserverInit);
    }
  });
  const longest = () =>
    page.evaluate(() => {
      const { seen } = globalThis as unknown as { seen: Record<string, number[]> };
      return { task: Math.max(0, ...seen['longtask'].splice(0)), key: Math.max(0, ...seen['event'].splice(0)) };
    });
  const type = async () => {
    await search.pressSequentially('verf', { delay: 80 });
    await search.fill('');
  };

  let words = 0;
  for (; !(await page.getByAltText('sync-ok').isVisible()); words++) await type();
  const during = await longest();
  for (let word = 0; word < words; word++) await type();
  const after = await longest();
  return {
    value: Math.max(LONG_TASK, during.task),
    detail: `${words} searches; a key showed within ${during.key} ms, without a synchronisation ${after.key} ms`,
  };
}
