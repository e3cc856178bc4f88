import { DateTimeHelper } from '../../core/date-time-helper';

const HOUR = 3600;

export const anHourAfter = (utcTime: string): string => DateTimeHelper.addSeconds(utcTime, HOUR);

/** The end of a visit; one that is not after its start becomes an hour after it. */
export const endAfter = (start: string, end: string | null | undefined): string =>
  end && end > start ? end : anHourAfter(start);
