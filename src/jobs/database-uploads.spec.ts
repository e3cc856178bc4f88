import { expect, it } from 'vitest';
import { DAILY_UPLOADS, uploadsOf } from './database-uploads';

const TODAY = '2024-05-02';

it.each([
  ['nothing stored', null, 0, true],
  ['the full number yesterday', '{"date":"2024-05-01","uploads":2}', 0, true],
  ['one today', '{"date":"2024-05-02","uploads":1}', 1, true],
  ['the full number today', '{"date":"2024-05-02","uploads":2}', 2, false],
  ['a record cut off', '{"date":"2024-05-02","upl', 0, true],
])('counts uploads of the day: %s', (_, stored, uploads, able) => {
  expect(uploadsOf(TODAY, stored)).toBe(uploads);
  expect(uploadsOf(TODAY, stored) < DAILY_UPLOADS).toBe(able);
});
