/*
 * Checks how stored UTC texts become the user's local times and back, and how such texts are
 * compared, shifted and worded. The helper keeps its zone in a variable that outlasts a test, so
 * each test starts in Amsterdam, may set another zone, and leaves none behind. Tests that depend
 * on the present fix it through the shared clock.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { clock } from './clock';
import { DateTimeHelper } from './date-time-helper';

/**
 * The added "Z" makes the text parse as UTC, whatever the zone of the machine that runs the tests.
 */
const now = (utcTime: string) => vi.spyOn(clock, 'now').mockReturnValue(Date.parse(`${utcTime.replace(' ', 'T')}Z`));

describe('DateTimeHelper', () => {
  beforeEach(() => DateTimeHelper.setDefaultTimezone('Europe/Amsterdam'));
  afterEach(() => {
    DateTimeHelper.setDefaultTimezone(null);
    vi.restoreAllMocks();
  });

  // On 2024-03-31 Amsterdam jumps from 02:00 to 03:00. So 01:59 at one hour of offset is 00:59 UTC
  // and 03:00 at two hours is 01:00 UTC, one real minute later.
  it.each([
    ['winter, an hour of one digit', 'Europe/Amsterdam', '2024-03-04 7:30:00', '2024-03-04 06:30:00'],
    ['summer, across midnight', 'Europe/Amsterdam', '2024-07-02 00:30:00', '2024-07-01 22:30:00'],
    ['across the year, half an hour of offset', 'Asia/Kolkata', '2024-01-01 04:00:00', '2023-12-31 22:30:00'],
    ['the last minute before the clock goes forward', 'Europe/Amsterdam', '2024-03-31 01:59:00', '2024-03-31 00:59:00'],
    ['the first minute after it', 'Europe/Amsterdam', '2024-03-31 03:00:00', '2024-03-31 01:00:00'],
  ])('converts both ways: %s', (_, zone, localDateTimeString, utcDateTimeString) => {
    DateTimeHelper.setDefaultTimezone(zone);
    expect(DateTimeHelper.fromLocalToUtcSqlDateTimeString({ localDateTimeString })).toBe(utcDateTimeString);
    // An hour of one digit is accepted but never written, so the way back gives " 07:". The other
    // rows have nothing to replace.
    const padded = localDateTimeString.replace(' 7:', ' 07:');
    expect(DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString })).toBe(padded);
  });

  it('gives a picker the local time with its offset', () => {
    expect(DateTimeHelper.toLocalIsoString('2024-05-01 10:00:00')).toBe('2024-05-01T12:00:00+02:00');
    DateTimeHelper.setDefaultTimezone('America/St_Johns');
    // The offset is -210 minutes. Sign and digits are written apart: 3.5 is rounded down to 03
    // after the minus is dropped, where -3.5 would become -4.
    expect(DateTimeHelper.toLocalIsoString('2024-01-01 03:00:00')).toBe('2023-12-31T23:30:00-03:30');
  });

  it('tells today and the year of the user, not of UTC', () => {
    // In Amsterdam it is already half past midnight on New Year's Day.
    now('2023-12-31 23:30:00');
    expect(DateTimeHelper.utcSqlDateTimeString()).toBe('2023-12-31 23:30:00');
    expect(DateTimeHelper.utcSqlDateString()).toBe('2023-12-31');
    expect(DateTimeHelper.localSqlDateString()).toBe('2024-01-01');
    expect(DateTimeHelper.localYear()).toBe(2024);
  });

  it('works on texts as written, whatever the zone', () => {
    expect(DateTimeHelper.toSqlDateString({ dateTimeString: '2024-07-02 00:30:00' })).toBe('2024-07-02');
    expect(DateTimeHelper.getHour({ dateTimeString: '2024-03-04 00:00:00' })).toBe(0);
    expect(DateTimeHelper.setHour({ dateTimeString: '2024-03-04 00:05:07', hour: 12 })).toBe('2024-03-04 12:05:07');
    // 2024 is a leap year, so 45 seconds after 23:59:30 on 28 February it is the 29th.
    expect(DateTimeHelper.addSeconds('2024-02-28 23:59:30', 45)).toBe('2024-02-29 00:00:15');
    expect(DateTimeHelper.toInstant('2024-03-04 07:30:00')).toBe(Date.UTC(2024, 2, 4, 7, 30));
  });

  // To the date library "d" is the weekday, which would give 1 for this Monday; the helper turns
  // it into the day of the month.
  it.each([
    ['d', '2024-03-04', '4'],
    ['d', '2024-03-04 23:59:59', '4'],
    ['DDDD', '2024-03-04', 'Monday, March 4, 2024'],
    ['HH:mm', '2024-03-04 07:05:00', '07:05'],
  ])('formats with "%s"', (format, sqlDatetime, text) => {
    expect(DateTimeHelper.formatSqlDateString({ format, sqlDatetime })).toBe(text);
  });

  it('compares strictly', () => {
    const isAfter = (dateTimeString: string, toCompareDateTimeString: string) =>
      DateTimeHelper.isDateTimeStringAfterToCompareDateTimeString({ dateTimeString, toCompareDateTimeString });
    expect(isAfter('2024-03-04 07:30:01', '2024-03-04 07:30:00')).toBe(true);
    expect(isAfter('2024-03-04 07:30:00', '2024-03-04 07:30:00')).toBe(false);
    expect(DateTimeHelper.latest('2024-03-04 07:30:00', null, '2024-10-01 00:00:00', '')).toBe('2024-10-01 00:00:00');
  });

  it('measures the time since an instant and never rounds up', () => {
    now('2024-03-04 16:00:00');
    const hours = (utcDateTimeString: string) => DateTimeHelper.hoursDifferenceFromNow({ utcDateTimeString });
    expect(hours('2024-03-04 08:00:00')).toBe(8);
    expect(hours('2024-03-04 08:00:01')).toBeLessThan(8);
    expect(DateTimeHelper.relativeFromNow({ utcDateTimeString: '2024-03-04 13:00:00' })).toBe('3 hours ago');
    // A time three minutes ahead is cut back to now, so the user never reads "in 3 minutes".
    expect(DateTimeHelper.relativeFromNow({ utcDateTimeString: '2024-03-04 16:03:00' })).toBe('a few seconds ago');
  });

  // Tokyo is set before each unknown zone, so that a zone merely ignored would show as Tokyo's
  // time.
  it("uses the device's zone for an unknown one", () => {
    const device = Intl.DateTimeFormat().resolvedOptions().timeZone;
    DateTimeHelper.setDefaultTimezone(device);
    const expected = DateTimeHelper.toLocalIsoString('2024-07-01 22:30:00');
    for (const zone of ['Nowhere/Land', '', null, undefined]) {
      DateTimeHelper.setDefaultTimezone('Asia/Tokyo');
      DateTimeHelper.setDefaultTimezone(zone);
      expect(DateTimeHelper.toLocalIsoString('2024-07-01 22:30:00')).toBe(expected);
    }
  });

  it('follows a device that travels, without asking it for its zone at each time', () => {
    DateTimeHelper.setDefaultTimezone(null);
    // The helper makes a new format whenever it asks, so the spy sits on the prototype.
    const ask = vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions');
    const passed = vi.spyOn(performance, 'now');
    const hours = (timeZone: string, at: number) => {
      ask.mockReturnValue({ timeZone } as Intl.ResolvedDateTimeFormatOptions);
      passed.mockReturnValue(at);
      return ['2024-07-01 10:00:00', '2024-07-01 11:00:00'].map((time) =>
        DateTimeHelper.toLocalIsoString(time).slice(11, 16),
      );
    };
    expect(hours('Asia/Tokyo', 0)).toEqual(['19:00', '20:00']);
    expect(ask).toHaveBeenCalledOnce();
    // The first answer is 1500 ms old, past the second that it holds, so the device is asked
    // again.
    expect(hours('Asia/Kolkata', 1500)).toEqual(['15:30', '16:30']);
  });
});
