import { DateTimeHelper } from '../../core/date-time-helper';
import { dayjs } from '../../core/time-zone';

/** One time in the lists of the dialogs that plan a visit. */
export interface TimeSlot {
  /** "H:mm" */
  value: string;
  /** Its place in the list. */
  int: number;
}

/** A start and an end that may not be chosen yet. */
interface Times {
  startTimeObj: Partial<TimeSlot>;
  endTimeObj: Partial<TimeSlot>;
}

const FIRST_HOUR = 7;
const LAST_HOUR = 22;
const SLOTS_PER_HOUR = 2;

/** Every half hour from 7:00 to 22:00. */
export const createTimeList = (): TimeSlot[] =>
  Array.from({ length: (LAST_HOUR - FIRST_HOUR) * SLOTS_PER_HOUR + 1 }, (_, int) => {
    const hour = FIRST_HOUR + Math.floor(int / SLOTS_PER_HOUR);
    return { value: `${hour}:${int % SLOTS_PER_HOUR ? '30' : '00'}`, int };
  });

/** After a start was chosen: the visit takes an hour, as far as the day has one left. */
export function setEndTime({ startTimeObj, timeArray, endTimeObj }: Times & { timeArray: TimeSlot[] }): Times {
  if (!startTimeObj.value) return { startTimeObj, endTimeObj };
  const place = Math.min((startTimeObj.int ?? 0) + SLOTS_PER_HOUR, timeArray.length - 1);
  return { startTimeObj, endTimeObj: timeArray[place] ?? endTimeObj };
}

/** After an end was chosen: a missing start becomes the same time. */
export function setStartTime({ startTimeObj, timeArray, endTimeObj }: Times & { timeArray: TimeSlot[] }): Times {
  const isMissing = !startTimeObj.value && !!endTimeObj.value;
  return { startTimeObj: (isMissing && timeArray[endTimeObj.int ?? 0]) || startTimeObj, endTimeObj };
}

/** The stored times of a visit as the user's own, with their slots where the list has them. */
export function initTimeObjects({
  timeArray,
  startUtcSqlDate,
  endUtcSqlDate,
  ...given
}: Times & { timeArray: TimeSlot[]; startUtcSqlDate?: string | null; endUtcSqlDate?: string | null }) {
  const startLocalHour = localHour(startUtcSqlDate);
  const endLocalHour = localHour(endUtcSqlDate);
  const slot = (hour: string) => timeArray.find(({ value }) => value === hour);
  return {
    startLocalHour,
    endLocalHour,
    startTimeObj: slot(startLocalHour) ?? given.startTimeObj,
    endTimeObj: slot(endLocalHour) ?? given.endTimeObj,
  };
}

const localHour = (utcDateTimeString?: string | null): string =>
  utcDateTimeString
    ? dayjs.utc(DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString })).format('H:mm')
    : '00:00';

/** The times of a visit on its day as the user's clock shows them, "H:mm"; empty when it takes the whole day. */
export interface SlotTimes {
  start: string;
  end: string;
}

/** A stored time as a visit's dialog shows it. */
export function slotTimes(event: { start: string | null; end: string | null; is_all_day_event: number | null }) {
  const clock = (utcDateTimeString: string | null) =>
    !utcDateTimeString || event.is_all_day_event
      ? ''
      : dayjs.utc(DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString })).format('H:mm');
  return { start: clock(event.start), end: clock(event.end) };
}

/** Chosen times on a day "YYYY-MM-DD" of the user, as an event stores them. */
export function eventTimes(day: string, { start, end }: SlotTimes) {
  const utc = (time: string) =>
    DateTimeHelper.fromLocalToUtcSqlDateTimeString({ localDateTimeString: `${day} ${time.padStart(5, '0')}:00` });
  return { start: utc(start), end: utc(end), is_all_day_event: 0 };
}
