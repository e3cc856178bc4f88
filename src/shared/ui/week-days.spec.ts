/*
 * Checks the length and both ends of the week that `weekOf` gives, for weeks from Monday and from
 * Sunday, also across a new year.
 */
import { expect, it } from 'vitest';
import { weekOf } from './week-days';

it.each([
  ['2024-05-08', 1, '2024-05-06', '2024-05-12'],
  ['2024-05-08', 0, '2024-05-05', '2024-05-11'],
  // A Sunday ends one kind of week and begins the other.
  ['2024-05-12', 1, '2024-05-06', '2024-05-12'],
  ['2024-05-12', 0, '2024-05-12', '2024-05-18'],
  ['2024-01-01', 0, '2023-12-31', '2024-01-06'],
] as const)('the week of %s that begins on weekday %i goes from %s to %s', (day, firstWeekday, first, last) => {
  // 2024-05-08 is a Wednesday (3): from Monday it goes (3 - 1 + 7) % 7 = 2 days back.
  const days = weekOf(day, firstWeekday);
  expect([days.length, days[0], days[6]]).toEqual([7, first, last]);
});
