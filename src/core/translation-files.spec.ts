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
