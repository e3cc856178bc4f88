/*
 * Checks the date rules of a plan's week bar: where it opens, which days can be chosen, and where
 * the arrows lead. The dates are plain texts, so no clock or time zone plays a part.
 */
import { expect, it } from 'vitest';
import { dayInWeek, firstDay, planWeek } from './plan-days';

/** From a Wednesday to a Thursday. */
const JULY = { start_date: '2026-07-01', end_date: '2026-07-30' };

// Both ends belong to the plan. A day just outside, on either side, falls back to the plan's first
// day.
it.each([
  ['2026-07-01', '2026-07-01'],
  ['2026-07-30', '2026-07-30'],
  ['2026-06-30', '2026-07-01'],
  ['2026-07-31', '2026-07-01'],
])('on %s the plan opens on %s', (today, day) => expect(firstDay(JULY, today)).toBe(day));

// In the second case the week runs from 07-26 to 08-01, but the plan ends on 07-30. In the fifth
// every day lies before the earliest, so nothing is open and both ends are undefined.
it.each([
  { earliest: '2026-06-10', day: '2026-07-01', from: '07-01', to: '07-04', back: false, forward: true },
  { earliest: '2026-06-10', day: '2026-07-29', from: '07-26', to: '07-30', back: true, forward: false },
  { earliest: '2026-07-15', day: '2026-07-15', from: '07-15', to: '07-18', back: false, forward: true },
  { earliest: '2026-07-15', day: '2026-07-20', from: '07-19', to: '07-25', back: true, forward: true },
  { earliest: '2026-08-10', day: '2026-07-01', from: undefined, to: undefined, back: false, forward: true },
  { earliest: '', day: '2026-07-06', from: '07-05', to: '07-11', back: true, forward: true },
])('from $earliest on the week of $day is open from $from to $to', ({ earliest, day, from, to, ...arrows }) => {
  const { days, disabled, ...rest } = planWeek(JULY, day, earliest);
  const open = days.filter((date) => !disabled.includes(date)).map((date) => date.slice(5));
  expect([open[0], open.at(-1), rest]).toEqual([from, to, arrows]);
});

// In the last case the previous Monday is 07-13, yet the earliest day, 07-15, wins as the latest
// of the three bounds.
it.each<[string, 1 | -1, string, typeof JULY?, string?]>([
  ['2026-07-08', 1, '2026-07-13'],
  ['2026-07-22', 1, '2026-07-27'],
  // The next Monday is already August's.
  ['2026-08-24', 1, '2026-08-30', { start_date: '2026-08-01', end_date: '2026-08-30' }],
  ['2026-07-08', -1, '2026-07-01'],
  ['2026-07-20', -1, '2026-07-15', JULY, '2026-07-15'],
])('from %s by %i week leads to %s', (day, by, to, plan = JULY, earliest = '2026-06-10') =>
  expect(dayInWeek(plan, day, by, earliest)).toBe(to),
);
