import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { LANGUAGES } from './translation.service';

const FOLDER = 'public/assets/i18n';
const files = readdirSync(FOLDER).sort();

/** The texts of a file by their whole keys. */
function textsOf(file: string): Map<string, string> {
  const texts = new Map<string, string>();
  const collect = (value: unknown, key: string) => {
    if (typeof value === 'string') texts.set(key, value);
    else for (const [name, child] of Object.entries(value as object)) collect(child, key ? `${key}.${name}` : name);
  };
  collect(JSON.parse(readFileSync(`${FOLDER}/${file}`, 'utf8')), '');
  return texts;
}

const parameters = (text: string) => [...text.matchAll(/{{\s*(\w+)\s*}}/g)].map(([, name]) => name).sort();
const english = textsOf('en.json');

/** How templates and tables of fields name a text. What is put together from parts is only known when it is drawn. */
const KEY = String.raw`([a-z]\w*(?:\.\w+)+)`;
const NAMED = new RegExp(
  [
    String.raw`(?<!\+ )'${KEY}' \| translate`,
    String.raw`\.(?:instant|translate)\('${KEY}'`,
    String.raw`\b(?:label|title|text|empty)(?:="|: ')${KEY}["']`,
  ].join('|'),
  'g',
);

it('has a file for every language offered', () => {
  expect(files).toEqual(expect.arrayContaining(Object.values(LANGUAGES).map(({ code }) => `${code}.json`)));
});

it.each(files)('%s says only what English says, with the same parameters', (file) => {
  for (const [key, text] of textsOf(file)) {
    expect(english.has(key), key).toBe(true);
    expect(parameters(text), key).toEqual(parameters(english.get(key)!));
    expect(text, key).not.toBe('');
  }
});

it('has an English text for every key that the code names', () => {
  const code = readdirSync('src', { encoding: 'utf8', recursive: true }).filter((file) =>
    /(?<!\.spec)\.(ts|html)$/.test(file),
  );
  const missing = code.flatMap((file) =>
    [...readFileSync(`src/${file}`, 'utf8').matchAll(NAMED)]
      .map(([, ...keys]) => keys.find(Boolean)!)
      .filter((key) => !english.has(key))
      .map((key) => `${file}: ${key}`),
  );
  expect(missing).toEqual([]);
});
