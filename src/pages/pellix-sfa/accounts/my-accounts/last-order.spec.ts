/*
 * Checks the day and the warning of a last order on both sides of the limits of 7 and 28 days,
 * with a fixed clock and time zone.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { clock } from '../../../../core/clock';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { lastOrder } from './last-order';

// The clock and the default time zone are shared state, so both are put back after each case.
afterEach(() => {
  vi.restoreAllMocks();
  DateTimeHelper.setDefaultTimezone(null);
});

it.each([
  ['2024-05-22 11:00:00', '2024-05-22', undefined],
  ['2024-05-14 12:00:00', '2024-05-14', undefined],
  ['2024-05-14 11:59:00', '2024-05-14', undefined],
  ['2024-05-13 12:00:00', '2024-05-13', 'wait'],
  ['2024-04-22 22:30:00', '2024-04-23', 'wait'],
  ['2024-04-22 12:00:00', '2024-04-22', 'bad'],
  [undefined, 'accountList.never', 'bad'],
])('an order submitted at %s is of %s: %s', (submittedAt, day, warning) => {
  // Months count from zero, so this is 21 May 2024, 12:00 UTC. An order of 14 May 11:59 is 7 whole
  // days old and gives no warning, one of 13 May 12:00 is 8 and gives 'wait'. 22 April 22:30 is 28
  // whole days ago, still 'wait', but falls on 23 April in Amsterdam.
  vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 21, 12));
  DateTimeHelper.setDefaultTimezone('Europe/Amsterdam');
  expect(lastOrder(submittedAt)).toEqual({ day, warning });
});
