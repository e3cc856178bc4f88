/*
 * Holds the origins in the settings against the content policy of the page.
 */
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { environment } from './environment';

it('names only addresses that the page may reach', () => {
  const [, policy] = /content="([^"]*default-src[^"]*)"/.exec(readFileSync('src/index.html', 'utf8'))!;
  // The match ends before the first slash after the host, so paths play no part.
  const addresses = JSON.stringify(environment).match(/https?:\/\/[^/"]+/g)!;
  // Outside a page the app's own address is this one.
  const elsewhere = [...new Set(addresses)].filter((origin) => origin !== 'http://localhost');
  expect(elsewhere.filter((origin) => !policy.includes(origin))).toEqual([]);
});
