/*
 * Runs the measurements one after another, so that they do not slow each other down, and prints
 * them beside their budgets. Each one adds its figures to a shared object, from which the report
 * is made at the end. Work in the browser gets a profile of its own, which is removed afterwards.
 * A measurement that fails is reported and sets the exit code, while the others still run; a
 * figure over its budget is only marked.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type BrowserContext } from '@playwright/test';
import { READY_PASSWORD, READY_USERS } from '../../dev-server/ready-users';
import { CHROMIUM_ARGS, provideChromium } from '../chromium';
import { firstScreenSize, login, start, typeDuringSync } from './app';
import { agendaOnSlowPhone, onSlowPhone } from './slow-phone';
import { BUDGETS, median, type Figure, type Figures } from './budgets';

/**
 * The order counts: the folder of the built app, the port of the app, the port of the database
 * page, then options.
 */
const [folder, appPort, databasePort, ...options] = process.argv.slice(2);
const app = `http://localhost:${appPort}`;
const executablePath = provideChromium();
/**
 * Must stand before the first measurement, which writes into it.
 */
const figures: Figures = {};

await measure('size', async () => ({ firstScreenSize: firstScreenSize(folder) }));
await measure('start', async () => ({ start: await inBrowser((context) => start(context, app)) }));
await measure('login', async () => {
  const times: number[] = [];
  // Each round opens a new profile, so no login finds the database of an earlier one.
  for (let round = 0; round < 5; round++) times.push(await inBrowser((context) => login(context, app)));
  return { login: { value: median(times) } };
});
await measure('synchronisation', async () => ({
  longestTask: await inBrowser((context) => typeDuringSync(context, app)),
}));
await measure('slow phone', () => inBrowser((context) => onSlowPhone(context, app)));
await measure('agenda on a slow phone', () => inBrowser((context) => agendaOnSlowPhone(context, app)));
await measure('database', () =>
  inBrowser(async (context) => {
    const [page] = context.pages();
    await page.goto(`http://localhost:${databasePort}`);
    // The page may have loaded before its script has set the function.
    await page.waitForFunction(() => 'measure' in globalThis);
    type Measure = { measure: (credentials: object) => Promise<Figures> };
    // The function runs inside the page and sees no variables of this script, so the credentials
    // go along as an argument.
    return page.evaluate((credentials) => (globalThis as unknown as Measure).measure(credentials), {
      username: READY_USERS[0].username,
      password: READY_PASSWORD,
    });
  }),
);
print();

async function measure(what: string, work: () => Promise<Figures>): Promise<void> {
  console.log(`Measuring: ${what}`);
  try {
    // Reached only when the work has succeeded, so a failed measurement leaves no figures at all.
    Object.assign(figures, await work());
  } catch (error) {
    console.error(`Could not be measured: ${(error as Error).message}`);
    // Sets the code without ending the process, so the remaining measurements and the report still
    // come.
    process.exitCode = 1;
  }
}

/** A profile on disk, as on a device: other contexts keep the database in memory. */
async function inBrowser<Result>(work: (context: BrowserContext) => Promise<Result>): Promise<Result> {
  const profile = mkdtempSync(join(tmpdir(), 'bench-'));
  const context = await chromium.launchPersistentContext(profile, { executablePath, args: CHROMIUM_ARGS });
  try {
    return await work(context);
  } finally {
    // The browser must be closed before its profile is deleted, as it still writes there. Both
    // happen after a failure, too.
    await context.close();
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  }
}

function print(): void {
  // Keeps the order of the budgets, not that of measuring, and leaves out what has no figure.
  const names = (Object.keys(BUDGETS) as Figure[]).filter((name) => figures[name]);
  const rows = names.map((name) => {
    const { title, unit, budget } = BUDGETS[name];
    const { value, detail } = figures[name]!;
    // Only the shown value is rounded, to three digits; the comparison takes the exact one. With a
    // budget of 5, a value of 5.004 shows as 5 and is still over.
    return { name, title, unit, budget, detail, value: Number(value.toPrecision(3)), ok: value <= budget };
  });
  console.log('');
  for (const { title, value, unit, budget, ok, detail } of rows) {
    const figure = `${value} ${unit}`.padStart(10);
    console.log(`${ok ? '✓' : '✗'} ${title.padEnd(58)} ${figure}  (at most ${budget}${detail ? `; ${detail}` : ''})`);
  }
  if (!options.includes('--json')) return;
  // One line of JSON, keyed by the name of the figure, comes last. Titles and details are for
  // readers and stay out.
  const entries = rows.map(({ name, value, unit, budget, ok }) => [name, { value, unit, budget, ok }]);
  console.log(JSON.stringify(Object.fromEntries(entries)));
}
