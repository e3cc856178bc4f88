/*
 * Checks `changedScheme` with two tables of cases. The first turns a scheme into text, changes it
 * and parses the result, so years and marks are compared and not the spelling of the text. The
 * second expects texts without a scheme to come back unchanged.
 */
import { expect, it } from 'vitest';
import { changedScheme } from './changed-scheme';

/**
 * `count` leaves out the first year: `before` runs from 2024 to 2044, `ten` to 2034. The marks of
 * 2022 and 2046 lie outside on purpose.
 */
const [before, ten] = [{ start: 2024, count: 20 }, { start: 2024, count: 10 }]; // prettier-ignore
const SCHEME = { 2022: 'C', 2024: 'A', 2029: 'C', 2044: ' ', 2046: 'H' };

// Marks are given by place, not by year: from 2024, place 5 is 2029. In the last case place 12
// would be 2037, behind the end in 2035, and is dropped.
it.each<[string, { start: number; count: number }, [number, string][], object]>([
  ['stays as it is', before, [], SCHEME],
  ['moves with the first year, also outside the years shown', { start: 2026, count: 20 }, [], { 2024: 'C', 2026: 'A', 2031: 'C', 2046: ' ', 2048: 'H' }],
  ['is cut off by a smaller number of years, and gets an end', ten, [], { 2022: 'C', 2024: 'A', 2029: 'C', 2034: ' ' }],
  ['keeps a mark that falls on its new end', { start: 2024, count: 5 }, [], { 2022: 'C', 2024: 'A', 2029: 'C' }],
  ['gets longer', { start: 2024, count: 25 }, [], { ...SCHEME, 2049: ' ' }],
  ['takes marks set by hand, and loses them', before, [[1, 'I/M'], [5, '']], { 2022: 'C', 2024: 'A', 2025: 'I/M', 2044: ' ', 2046: 'H' }],
  ['moves marks set by hand, too', { start: 2025, count: 10 }, [[1, 'I/M'], [12, 'H']], { 2023: 'C', 2025: 'A', 2026: 'I/M', 2030: 'C', 2035: ' ' }],
])('a scheme %s', (_, now, marks, scheme) => {
  const changed = changedScheme(JSON.stringify(SCHEME), { before, now, marks: new Map(marks) });
  expect(JSON.parse(changed!)).toEqual(scheme);
}); // prettier-ignore

it.each([null, '', '{"2024":', '[1]'])('leaves the text %j, which is no scheme', (text) => {
  // Years and a mark both differ here, so the text comes back because it is unreadable and not
  // because nothing was to be changed.
  expect(changedScheme(text, { before, now: ten, marks: new Map([[0, 'A']]) })).toBe(text);
});
