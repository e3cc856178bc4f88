import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import isoWeek from 'dayjs/plugin/isoWeek';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import relativeTime from 'dayjs/plugin/relativeTime';
import utc from 'dayjs/plugin/utc';

for (const plugin of [utc, relativeTime, localizedFormat, advancedFormat, isoWeek]) dayjs.extend(plugin);

export { dayjs };

const DAY = 86_400_000;
const formats = new Map<string, Intl.DateTimeFormat>();

function formatOf(zone: string): Intl.DateTimeFormat {
  let format = formats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat('en-US', {
      timeZone: zone,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
    });
    formats.set(zone, format);
  }
  return format;
}

/** Milliseconds that the zone's clock is ahead of UTC at an instant. */
function offset(zone: string, instant: number): number {
  const [month, day, year, hour, minute, second] = formatOf(zone).format(instant).match(/\d+/g)!.map(Number);
  return Date.UTC(year, month - 1, day, hour, minute, second) - Math.floor(instant / 1000) * 1000;
}

export function isTimeZone(zone: unknown): zone is string {
  try {
    return typeof zone === 'string' && zone !== '' && !!formatOf(zone);
  } catch {
    return false;
  }
}

/** The zone's wall clock at a UTC date-time, as a dayjs value in UTC mode: format it, compute days with it. */
export function toZone(utcTime: string | number | Date, zone: string): dayjs.Dayjs {
  const instant = +dayjs.utc(utcTime);
  return dayjs.utc(instant + offset(zone, instant));
}

/** The UTC date-time of a wall clock text. A repeated hour gives its first pass, a skipped one moves forward. */
export function fromZone(local: string | dayjs.Dayjs, zone: string): dayjs.Dayjs {
  const wall = +dayjs.utc(local);
  const before = offset(zone, wall - DAY);
  const after = offset(zone, wall + DAY);
  const first = wall - before;
  const second = wall - after;
  return dayjs.utc(offset(zone, first) === before || offset(zone, second) !== after ? first : second);
}
