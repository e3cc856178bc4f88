/*
 * Checks the conversions between stored times and the user's clock, with the default time zone set
 * to a known one wherever the result depends on it. The tables cover both directions, whole days,
 * texts that are no time, and limits of mixed precision.
 */
import { afterEach, expect, it } from 'vitest';
import { DateTimeHelper } from '../../core/date-time-helper';
import { clampWallTime, formatWallTime, fromWallTime, toWallTime } from './wall-time';

// The default zone is shared state of `DateTimeHelper`, so a zone set by one test would leak into
// the next.
afterEach(() => DateTimeHelper.setDefaultTimezone(undefined));

it.each([
  ['2024-05-01 10:00:00', '2024-05-01T12:00:00', '2024-05-01T12:00:00+02:00'],
  ['2024-05-01 10:00', '2024-05-01T12:00:00', '2024-05-01T12:00:00+02:00'],
  ['2024-05-01T10:00:00Z', '2024-05-01T12:00:00', '2024-05-01T12:00:00+02:00'],
  ['2024-05-01T10:00:00.000Z', '2024-05-01T12:00:00', '2024-05-01T12:00:00+02:00'],
  ['2024-05-01T12:00:00+02:00', '2024-05-01T12:00:00', '2024-05-01T12:00:00+02:00'],
  ['2024-12-31 23:30:00', '2025-01-01T00:30:00', '2025-01-01T00:30:00+01:00'],
  ['2024-05-01', '2024-05-01', '2024-05-01T00:00:00+02:00'],
  ['', '', undefined],
  ['soon', '', undefined],
])('in Amsterdam "%s" is shown as "%s" and chosen as %s', (stored, wall, chosen) => {
  DateTimeHelper.setDefaultTimezone('Europe/Amsterdam');
  expect(toWallTime(stored)).toBe(wall);
  // Rows whose wall time is empty have nothing to convert back.
  if (chosen) expect(fromWallTime(wall)).toBe(chosen);
});

it.each(['America/Los_Angeles', 'Asia/Kolkata', 'Pacific/Auckland'])('a chosen day keeps its date in %s', (zone) => {
  DateTimeHelper.setDefaultTimezone(zone);
  // Midnight of 1 May in Auckland is 12:00 UTC on 30 April, so a slip into UTC would show here.
  expect(fromWallTime(toWallTime('2024-05-01')).slice(0, 10)).toBe('2024-05-01');
});

it('leaves a text that is no time as it is', () => {
  expect(formatWallTime('soon', 'YYYY')).toBe('soon');
});

it.each([
  ['2024-05-01', '2024-06-01', '', '2024-06-01'],
  ['2024-06-01', '2024-06-01T08:00:00', '', '2024-06-01'],
  ['2024-06-01T07:00:00', '2024-06-01T08:00:00', '', '2024-06-01T08:00:00'],
  ['2024-06-01T12:00:00', '2024-06-01', '2024-06-01', '2024-06-01T12:00:00'],
  ['2024-06-02T00:00:00', '', '2024-06-01', '2024-06-01'],
  ['2024-06-02', '', '', '2024-06-02'],
])('%s between "%s" and "%s" is %s', (wall, min, max, clamped) => {
  // A limit is compared at the precision of the shorter text: the day 2024-06-01 is not below
  // 2024-06-01T08:00:00, which is cut to its day first.
  expect(clampWallTime(wall, min, max)).toBe(clamped);
});
