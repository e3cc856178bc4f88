import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readSettings, writeSettings } from './settings.mjs';

const example = () => JSON.parse(readFileSync('settings.example.json', 'utf8'));
let folder;

beforeAll(() => (folder = mkdtempSync(join(tmpdir(), 'settings-'))));
afterAll(() => rmSync(folder, { recursive: true }));

test('settings name each thing that is missing or of no use', () => {
  const file = join(folder, 'company.json');
  const { sls, ...given } = example();
  writeFileSync(file, JSON.stringify({ ...given, api: { baseUrl: 'https://api.test/' }, map: { url: given.map.url } }));
  expect(sls).toBeDefined();
  expect(() => readSettings(file)).toThrow(/api\.baseUrl is no address.*sls\.baseUrl is missing.*map\.key is missing/s);
});

test('the page of a company holds its settings as data and may reach their addresses', () => {
  mkdirSync(join(folder, 'browser'));
  writeFileSync(join(folder, 'browser/index.html'), readFileSync('src/index.html', 'utf8'));
  const settings = { ...example(), app: { id: 'test', name: '</script><script>alert(1)</script>' } };
  writeSettings(folder, settings);
  const page = readFileSync(join(folder, 'browser/index.html'), 'utf8');
  const [, text] = /<script type="application\/json" id="settings">(.*?)<\/script>/s.exec(page);
  expect(JSON.parse(text)).toEqual(settings);
  expect(page).toMatch(/connect-src 'self' [^;]*https:\/\/api\.example\.com[^;]*blob:/);
  expect(page).toMatch(/img-src [^;]*https:\/\/tiles\.example\.com;/);
});
