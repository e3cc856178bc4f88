import { DateTimeHelper } from '../../core/date-time-helper';
import { dayjs } from '../../core/time-zone';

/** Two stored times. */
export interface Period {
  from: string;
  to: string;
}

const DATE_TIME = 'YYYY-MM-DD HH:mm:ss';

const toUtc = (localDateTimeString: string) => DateTimeHelper.fromLocalToUtcSqlDateTimeString({ localDateTimeString });

/** A day of the user, from its first second to the first of the next day. */
export function dayPeriod(day: string): Period {
  const start = dayjs.utc(day).startOf('day');
  return { from: toUtc(start.format(DATE_TIME)), to: toUtc(start.add(1, 'day').format(DATE_TIME)) };
}

/** The month of a day, for the user: its first and its last second. */
export function monthPeriod(day: string): Period {
  const date = dayjs.utc(day);
  return { from: toUtc(date.startOf('month').format(DATE_TIME)), to: toUtc(date.endOf('month').format(DATE_TIME)) };
}

/** How many months of visits a device keeps up to date, beside the current one. */
const MONTHS_BACK = 3;

/** From when on visits are read. */
export const visitsSince = (utcNow: string): string =>
  dayjs.utc(utcNow).startOf('month').subtract(MONTHS_BACK, 'month').format(DATE_TIME);

/** On how many days of the user the given stored times are. */
export function countDays(starts: string[]): number {
  const days = starts.map((start) => DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString: start }));
  return new Set(days.map((day) => day.slice(0, 10))).size;
}
