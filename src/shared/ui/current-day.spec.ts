/*
 * Moves a mocked clock past local midnight and checks which day signals follow it and which keep a
 * chosen day.
 */
import { DOCUMENT, runInInjectionContext } from '@angular/core';
import { afterEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { clock } from '../../core/clock';
import { DateTimeHelper } from '../../core/date-time-helper';
import { dayFromToday } from './current-day';

afterEach(() => {
  vi.restoreAllMocks();
  DateTimeHelper.setDefaultTimezone(null);
});

it('a day to choose goes on after midnight, unless another one was chosen', () => {
  DateTimeHelper.setDefaultTimezone('Asia/Kolkata');
  const now = vi.spyOn(clock, 'now').mockReturnValue(Date.parse('2024-05-06T18:00:00Z'));
  const app = createInjector();
  const [day, time, chosen] = runInInjectionContext(app, () => [
    dayFromToday(),
    dayFromToday(() => `${DateTimeHelper.localSqlDateString()} 08:00`),
    dayFromToday(),
  ]);
  chosen.set('2024-05-02');
  expect([day(), time(), chosen()]).toEqual(['2024-05-06', '2024-05-06 08:00', '2024-05-02']);

  // Kolkata is 5:30 ahead of UTC, so the clock goes from 23:30 on the 6th to 00:30 on the 7th,
  // while the UTC date stays the same. The event makes the signals ask at once, without waiting
  // for their timer.
  now.mockReturnValue(Date.parse('2024-05-06T19:00:00Z'));
  app.get(DOCUMENT).dispatchEvent(new Event('visibilitychange'));
  expect([day(), time(), chosen()]).toEqual(['2024-05-07', '2024-05-07 08:00', '2024-05-02']);
});
