import type { BrowserContext, Page } from '@playwright/test';
import { REP_QUORVANE, REP_SFA } from '../../dev-server/seed/people';
import { login } from './app';
import { median, type Figures } from './budgets';
import { addVisits, VISITS_TODAY } from './busy-user';

/** Milliseconds that a cheap phone takes for one `roundOfWork`. */
const PHONE = 20;

/** Makes every machine as slow as the same phone, so that their figures can be compared. */
async function slowDown(page: Page): Promise<void> {
  const rate = Math.max(1, PHONE / (await roundOfWork(page)));
  console.log(`  on a phone ${rate.toFixed(1)} times slower than this machine`);
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate });
}

/**
 * In milliseconds, the fastest that can be had: until none has been faster for a second. What else runs on the machine
 * only makes some of them slower.
 */
function roundOfWork(page: Page): Promise<number> {
  return page.evaluate(() => {
    const rows = Array.from({ length: 10_000 }, (_, id) => ({ id, name: `Account ${(id * 7919) % 10_000}` }));
    let fastest = Infinity;
    for (let found = performance.now(); performance.now() < found + 1000;) {
      const begun = performance.now();
      (JSON.parse(JSON.stringify(rows)) as typeof rows).sort((a, b) => (a.name < b.name ? -1 : 1));
      const time = performance.now() - begun;
      if (time < fastest) [fastest, found] = [time, begun];
    }
    return fastest;
  });
}

/** What a user of a cheap phone waits for. */
export async function onSlowPhone(context: BrowserContext, address: string): Promise<Figures> {
  await addVisits(context.request, address, REP_QUORVANE);
  const [page] = context.pages();
  await page.goto(address);
  await page.locator('app-login-form').waitFor();
  await slowDown(page);
  const starts: number[] = [];
  for (let round = 0; round < 5; round++) {
    await page.reload({ waitUntil: 'commit' });
    await page.locator('app-login-form').waitFor();
    starts.push(await page.evaluate(() => performance.now()));
  }
  const slowLogin = await login(context, address);
  await synchronised(page);

  const lists: number[] = [];
  const records: number[] = [];
  const calendars: number[] = [];
  const projects: number[] = [];
  for (let round = 0; round < 5; round++) {
    lists.push(await openedFromMenu(page, 'Account Management', 'page-accounts app-row'));
    const row = page.locator('page-accounts app-row button').first();
    records.push(await tapped(page, await row.elementHandle(), 'page-account-detail app-field'));
    await page.goto(`${address}/dashboard`);
    calendars.push(await openedFromMenu(page, 'Activity Management', 'page-activities app-row'));
    await page.goto(`${address}/dashboard`);
    projects.push(await openedFromMenu(page, 'Project Management', 'page-projects app-project-card'));
    await page.goto(`${address}/dashboard`);
  }
  return {
    slowStart: { value: median(starts.slice(1)) },
    slowLogin: { value: slowLogin },
    slowList: { value: median(lists.slice(1)) },
    slowRecord: { value: median(records.slice(1)) },
    slowCalendar: { value: median(calendars.slice(1)) },
    slowProjects: { value: median(projects.slice(1)) },
  };
}

/** The same in the other edition, whose agenda shows a whole day. */
export async function agendaOnSlowPhone(context: BrowserContext, address: string): Promise<Figures> {
  await addVisits(context.request, address, REP_SFA);
  await login(context, `${address}/?version=sfa`, 'rep.sfa');
  const [page] = context.pages();
  await synchronised(page);
  await slowDown(page);
  const agendas: number[] = [];
  for (let round = 0; round < 5; round++) {
    await page.goto(`${address}/dashboard`);
    // The home screen shows them, too.
    await page
      .locator('app-agenda-today app-row')
      .nth(VISITS_TODAY - 1)
      .waitFor();
    agendas.push(await openedFromMenu(page, 'Agenda', 'app-agenda-week app-row'));
  }
  return { slowAgenda: { value: median(agendas.slice(1)) } };
}

async function synchronised(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Synchronisation is running' }).waitFor();
  await page.getByAltText('sync-ok').waitFor({ timeout: 300_000 });
}

async function openedFromMenu(page: Page, entry: string, awaited: string): Promise<number> {
  await page.getByRole('button', { name: 'Menu' }).click();
  return tapped(page, await page.locator('ion-menu ion-item', { hasText: entry }).elementHandle(), awaited);
}

/** Milliseconds from a tap until the next screen shows what it is for. */
function tapped(page: Page, target: unknown, awaited: string): Promise<number> {
  return page.evaluate(
    ([element, selector]) => {
      const begun = performance.now();
      (element as HTMLElement).click();
      return new Promise<number>((resolve, reject) => {
        setTimeout(() => reject(new Error(`${selector} did not show`)), 20_000);
        // No named function: the bundler would mark it with a helper that the page lacks.
        const timer = setInterval(() => {
          if (!document.querySelector(selector as string)) return;
          clearInterval(timer);
          resolve(performance.now() - begun);
        }, 4);
      });
    },
    [target, awaited] as const,
  );
}
