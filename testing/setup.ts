import '@angular/compiler';
import { readFileSync } from 'node:fs';
import { afterAll, expect, vi } from 'vitest';
import { clock } from '../src/core/clock';
import { DateTimeHelper } from '../src/core/date-time-helper';
import { dayjs } from '../src/core/time-zone';

const { now } = clock;

// The file before has silenced the log when it ended.
vi.restoreAllMocks();

// All test files of a worker share its modules and globals, so each puts them back as they were.
afterAll(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  clock.now = now;
  DateTimeHelper.setDefaultTimezone(undefined);
  dayjs.locale('en');
  // What still runs may go on logging, and the runner fails when it ends while a line is on its way to it.
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});

// A module that was loaded keeps what it imports: a file that replaces modules loads all anew, and so does the next one.
if (/\bvi\.(doM|m)ock\(/.test(readFileSync(expect.getState().testPath!, 'utf8'))) {
  vi.resetModules();
  afterAll(() => void vi.resetModules());
}
