import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './packages.mjs';

const EXAMPLE = 'settings.example.json';

/** The settings of a company's build. Throws with the names of those that are missing or of no use. */
export function readSettings(file) {
  const settings = JSON.parse(readFileSync(file, 'utf8'));
  const example = JSON.parse(readFileSync(join(root, EXAMPLE), 'utf8'));
  const wrong = problems(settings, example);
  if (wrong.length) throw new Error(`${file} is not complete. See ${EXAMPLE}.\n  ${wrong.join('\n  ')}`);
  return settings;
}

/** What the example has, each company has to say. */
function problems(given, example, path = '') {
  return Object.entries(example).flatMap(([key, value]) => {
    const name = path + key;
    const own = given?.[key];
    if (value !== null && typeof value === 'object') return problems(own, value, `${name}.`);
    if (typeof own !== typeof value || own === '') return [`${name} is missing.`];
    if (String(value).startsWith('https:') && !isAddress(own)) {
      return [`${name} is no address: it begins with https:// and ends without a slash.`];
    }
    return [];
  });
}

const isAddress = (text) => URL.canParse(text) && text.startsWith('https://') && !text.endsWith('/');

/** Writes the settings into the page of a built app, which may then reach their addresses. */
export function writeSettings(folder, settings) {
  const file = join(folder, 'browser', 'index.html');
  const text = JSON.stringify(settings);
  const origins = [...new Set(text.match(/https?:\/\/[^/"]+/g))].join(' ');
  const page = readFileSync(file, 'utf8')
    .replace("connect-src 'self'", () => `connect-src 'self' ${origins}`)
    .replace(/img-src [^;]*/, () => `img-src 'self' blob: data: ${new URL(settings.streetMap.tiles).origin}`)
    .replace(
      '</head>',
      () => `<script type="application/json" id="settings">${text.replaceAll('<', '\\u003c')}</script></head>`,
    );
  writeFileSync(file, page);
}
