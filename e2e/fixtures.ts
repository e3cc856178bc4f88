import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test as base, expect, type BrowserContext } from '@playwright/test';
import { usePhoneFont } from './phone-font';

interface Journey {
  /** Errors on the console that a journey provokes; any other fails it. */
  allowedErrors: RegExp | undefined;
  /**
   * Opens the browser on this journey's profile. The app's files outlive it, so a journey restarts the device with
   * `await context.close()` and another call.
   */
  openBrowser: () => Promise<BrowserContext>;
}

/** Playwright's own contexts keep files in memory, which hides restarts and slows the database down. */
export const test = base.extend<Journey>({
  allowedErrors: [undefined, { option: true }],

  baseURL: async ({}, use) => use(`http://localhost:${process.env['APP_PORT']}`),

  openBrowser: async ({ playwright, allowedErrors }, use) => {
    const profile = await mkdtemp(join(tmpdir(), 'journey-'));
    const errors: string[] = [];
    const note = (text: string) => allowedErrors?.test(text) || errors.push(text);
    const opened: BrowserContext[] = [];
    await use(async () => {
      const context = await playwright.chromium.launchPersistentContext(profile);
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
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
    expect(errors, 'errors on the console').toEqual([]);
  },

  context: async ({ openBrowser }, use) => use(await openBrowser()),

  page: async ({ context }, use) => use(context.pages()[0]),
});

export { expect };
