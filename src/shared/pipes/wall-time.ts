import { DateTimeHelper } from '../../core/date-time-helper';
import { dayjs } from '../../core/time-zone';

const DAY = /^\d{4}-\d{2}-\d{2}$/;
const OFFSET = /(?:Z|[+-]\d{2}:?\d{2})$/i;

/** A stored time as the user's clock shows it, without an offset. A day without time stays that day everywhere. */
export function toWallTime(stored: string): string {
  if (DAY.test(stored)) return stored;
  return Number.isNaN(DateTimeHelper.toInstant(stored)) ? '' : DateTimeHelper.toLocalIsoString(stored).slice(0, 19);
}

/** What the user's clock shows as ISO 8601 with the offset of that moment; a day begins at midnight. */
export function fromWallTime(wall: string): string {
  return DateTimeHelper.toLocalIsoString(DateTimeHelper.fromLocalToUtcSqlDateTimeString({ localDateTimeString: wall }));
}

/** A text that is already local keeps its figures, also when it carries an offset. */
export const asWritten = (text: string): string => (DAY.test(text) ? text : text.replace(OFFSET, ''));

/** Formats what a clock shows, in the language in use; a text that is no time stays as it is. */
export function formatWallTime(wall: string, format: string): string {
  const time = dayjs.utc(wall);
  return wall && time.isValid() ? time.format(format) : wall;
}

/** The time itself, or the limit that it lies beyond. A limit may be a whole day. */
export function clampWallTime(wall: string, min: string, max: string): string {
  if (min && wall < min.slice(0, wall.length)) return min;
  return max && wall.slice(0, max.length) > max ? max : wall;
}
