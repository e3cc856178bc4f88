/*
 * Checks the limits at which an account needs a visit and how a target is drawn as boxes, each
 * from a table of cases.
 */
import { expect, it } from 'vitest';
import { lastDayBefore, targetBoxes, visitWarning } from './visit-needs';

// The limits are inclusive: 31 days before 1 July is 31 May, 60 days before is 2 May.
it.each([
  ['2026-08-01', undefined],
  ['2026-06-01', undefined],
  ['2026-05-31', 'wait'],
  ['2026-05-03', 'wait'],
  ['2026-05-02', 'bad'],
  [undefined, 'bad'],
])('an account visited until %s needs a visit on the first of July: %s', (visitedUntil, urgency) => {
  expect(visitWarning('2026-07-01', visitedUntil)).toBe(urgency);
  // The filters find the same accounts.
  const isFound = (by: 'wait' | 'bad') => !visitedUntil || visitedUntil <= lastDayBefore('2026-07-01', by);
  // The wait filter also finds the bad accounts, hence any urgency counts for it.
  expect([isFound('wait'), isFound('bad')]).toEqual([!!urgency, urgency === 'bad']);
});

it.each([
  [3, 1, ['x', '-', '-']],
  [4, 6, ['x', 'x', 'x', 'x']],
  [6, 2, ['x2', '-4']],
  [6, 0, ['-6']],
  // Beyond the target nothing is open.
  [6, 8, ['x8']],
])('%i visits, %i of them planned, are shown as %j', (target, planned, boxes) => {
  const shown = targetBoxes(target, planned).map(({ isPlanned, count }) => `${isPlanned ? 'x' : '-'}${count ?? ''}`);
  expect(shown).toEqual(boxes);
});
