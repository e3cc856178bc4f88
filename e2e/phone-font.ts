import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import type { BrowserContext } from '@playwright/test';

const FILES = ['latin', 'latin-ext'].map(
  (part) => `@fontsource-variable/roboto/files/roboto-${part}-wght-normal.woff2`,
);

/** Gives the pages the font of Android phones, whose letters are wider than those of most machines. */
export async function usePhoneFont(context: BrowserContext): Promise<void> {
  const { resolve } = createRequire(import.meta.url);
  const fonts = await Promise.all(FILES.map((file) => readFile(resolve(file), 'base64')));
  await context.addInitScript((files) => {
    for (const file of files) {
      const bytes = Uint8Array.from(atob(file), (letter) => letter.charCodeAt(0));
      document.fonts.add(new FontFace('Roboto', bytes, { weight: '100 900' }));
    }
  }, fonts);
}
