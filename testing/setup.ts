import '@angular/compiler';
import { afterAll, vi } from 'vitest';
import { DateTimeHelper } from '../src/core/date-time-helper';
import { dayjs } from '../src/core/time-zone';

// The files of a worker share its modules and globals: none leaves anything to the next.
afterAll(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  DateTimeHelper.setDefaultTimezone(undefined);
  dayjs.locale('en');
});
