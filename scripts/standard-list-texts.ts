// Writes the English texts of the standard lists into the translation file; the other groups stay as they are.
import { readFileSync, writeFileSync } from 'node:fs';
import { standardListTexts } from '../dev-server/seed/standard-list-texts';

const file = new URL('../public/assets/i18n/en.json', import.meta.url);
const texts = { ...JSON.parse(readFileSync(file, 'utf8')), stdlistitems: standardListTexts() };
const sorted = Object.fromEntries(Object.entries(texts).sort(([a], [b]) => (a < b ? -1 : 1)));
writeFileSync(file, `${JSON.stringify(sorted, null, 2)}\n`);
