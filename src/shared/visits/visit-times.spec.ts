import { expect, it } from 'vitest';
import { endAfter } from './visit-times';

it.each([
  ['2026-03-05 09:30:00', '2026-03-05 09:30:00'],
  // An hour after the start, also where that is another day.
  ['2026-03-04 23:30:00', '2026-03-05 00:30:00'],
  [null, '2026-03-05 00:30:00'],
])('a visit that starts on 4 March at 23:30 and is to end at %s ends at %s', (end, expected) => {
  expect(endAfter('2026-03-04 23:30:00', end)).toBe(expected);
});
