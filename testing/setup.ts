import '@angular/compiler';
import { afterAll, vi } from 'vitest';
import { DateTimeHelper } from '../src/core/date-time-helper';
import { dayjs } from '../src/core/time-zone';

// All test files of a worker share its modules and globals, so each puts them back as they were.
afterAll(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  DateTimeHelper.setDefaultTimezone(undefined);
  dayjs.locale('en');
});
