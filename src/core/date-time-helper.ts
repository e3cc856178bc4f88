import { clock } from './clock';
import { dateWords } from './date-words';
import { dayjs, fromZone, isTimeZone, toZone } from './time-zone';

const DATE = 'YYYY-MM-DD';
const DATE_TIME = 'YYYY-MM-DD HH:mm:ss';
/** The day of the month, which the screens name differently from the date library. */
const DAY_OF_MONTH = 'd';
/** The date with weekday and month in words: the date library has no such pattern in the order of each language. */
const IN_WORDS = 'DDDD';

let userZone: string | undefined;
let deviceZone: { name: string; askedAt: number } | undefined;

/**
 * To ask the device for its zone takes longer than to convert a time, and a screen converts thousands. So an answer
 * holds for a second: the device may travel while the app is open.
 */
function zone(): string {
  if (userZone) return userZone;
  const now = performance.now();
  if (!deviceZone || now - deviceZone.askedAt > 1000) {
    deviceZone = { name: Intl.DateTimeFormat().resolvedOptions().timeZone, askedAt: now };
  }
  return deviceZone.name;
}

/**
 * Dates and times as texts: stored date-times are UTC "YYYY-MM-DD HH:mm:ss", days are "YYYY-MM-DD".
 * "Local" is the zone of the logged user, or the device's while nobody is known.
 */
export class DateTimeHelper {
  /** A missing or unknown zone leaves the device's own. */
  static setDefaultTimezone(timezone: string | null | undefined): void {
    userZone = isTimeZone(timezone) ? timezone : undefined;
    deviceZone = undefined;
  }

  static utcSqlDateTimeString(): string {
    return DateTimeHelper.toSqlDateTimeString(clock.now());
  }

  static utcSqlDateString(): string {
    return DateTimeHelper.utcSqlDateTimeString().slice(0, 10);
  }

  static localSqlDateTimeString(): string {
    return toZone(clock.now(), zone()).format(DATE_TIME);
  }

  static localSqlDateString(): string {
    return toZone(clock.now(), zone()).format(DATE);
  }

  static localYear(): number {
    return toZone(clock.now(), zone()).year();
  }

  /** An instant in milliseconds as the stored UTC text. */
  static toSqlDateTimeString(instant: number): string {
    return new Date(instant).toISOString().slice(0, 19).replace('T', ' ');
  }

  /** Milliseconds of a stored UTC text. */
  static toInstant(utcDateTimeString: string): number {
    return +dayjs.utc(utcDateTimeString);
  }

  static toSqlDateString({ dateTimeString }: { dateTimeString: string }): string {
    return dayjs.utc(dateTimeString).format(DATE);
  }

  static fromUtcToLocalSqlDateTimeString({ utcDateTimeString }: { utcDateTimeString: string }): string {
    return toZone(utcDateTimeString, zone()).format(DATE_TIME);
  }

  static fromLocalToUtcSqlDateTimeString({ localDateTimeString }: { localDateTimeString: string }): string {
    return fromZone(localDateTimeString, zone()).format(DATE_TIME);
  }

  /** A stored UTC time as ISO 8601 with the user's offset, as date pickers take it: 2024-05-01T12:00:00+02:00. */
  static toLocalIsoString(utcDateTimeString: string): string {
    const instant = +dayjs.utc(utcDateTimeString);
    const local = toZone(instant, zone());
    const minutes = Math.round((+local - instant) / 60_000);
    const part = (value: number) => String(Math.floor(Math.abs(value))).padStart(2, '0');
    return `${local.format('YYYY-MM-DDTHH:mm:ss')}${minutes < 0 ? '-' : '+'}${part(minutes / 60)}:${part(minutes % 60)}`;
  }

  static getHour({ dateTimeString }: { dateTimeString: string }): number {
    return dayjs.utc(dateTimeString).hour();
  }

  static setHour({ dateTimeString, hour }: { dateTimeString: string; hour: number }): string {
    return dayjs.utc(dateTimeString).hour(hour).format(DATE_TIME);
  }

  static isDateTimeStringAfterToCompareDateTimeString(texts: {
    dateTimeString: string;
    toCompareDateTimeString: string;
  }): boolean {
    return dayjs.utc(texts.dateTimeString).isAfter(dayjs.utc(texts.toCompareDateTimeString));
  }

  /** Fractional hours, so that 7 h 59 min stays below 8. */
  static hoursDifferenceFromNow({ utcDateTimeString }: { utcDateTimeString: string }): number {
    return (clock.now() - +dayjs.utc(utcDateTimeString)) / 3_600_000;
  }

  /** How long ago it was. What the back end has dated can lie ahead of a device whose clock is slow. */
  static relativeFromNow({ utcDateTimeString }: { utcDateTimeString: string }): string {
    const now = clock.now();
    return dayjs(Math.min(+dayjs.utc(utcDateTimeString), now)).from(now);
  }

  static formatSqlDateString({ format, sqlDatetime }: { format: string; sqlDatetime: string }): string {
    const date = dayjs.utc(sqlDatetime);
    if (format === IN_WORDS && date.isValid()) return dateWords(date.toDate(), dayjs.locale(), { dateStyle: 'full' });
    return date.format(format === DAY_OF_MONTH ? 'D' : format);
  }

  /** The latest of some stored texts; their fixed width makes the order of texts the order in time. */
  static latest(...texts: (string | null | undefined)[]): string {
    return texts.reduce<string>((latest, text) => (text && text > latest ? text : latest), '');
  }

  static addSeconds(utcDateTimeString: string, seconds: number): string {
    return dayjs.utc(utcDateTimeString).add(seconds, 'second').format(DATE_TIME);
  }
}
