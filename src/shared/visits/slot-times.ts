import { DateTimeHelper } from '../../core/date-time-helper';
import { createTimeList, setEndTime } from '../../services/visits/time-slots';
import { dayjs } from '../../core/time-zone';
import type { RecordField } from '../pages/record-field';

/** The times of a visit on its day as the user's clock shows them, "H:mm"; empty when it takes the whole day. */
export interface SlotTimes {
  start: string;
  end: string;
}

const SLOTS = createTimeList();
const choices = SLOTS.map(({ value }) => ({ value, text: value }));

const minutes = (time: string) => (([hour, minute]) => hour * 60 + minute)(time.split(':').map(Number));

/** An hour after the start that was chosen, as far as the day has one left. */
const endFor = (start: string): string => {
  const startTimeObj = SLOTS.find(({ value }) => value === start) ?? {};
  return setEndTime({ startTimeObj, timeArray: SLOTS, endTimeObj: {} }).endTimeObj.value ?? '';
};

/** Two fields to choose the times by half hours. An end without a start makes it the same time. */
export const slotFields = <Values extends SlotTimes>(): RecordField<Values>[] =>
  [
    {
      label: 'addAttendeesTALU.startTime',
      name: 'start',
      choices: () => choices,
      text: ({ start }) => start,
      also: ({ start }) => ({ end: endFor(start) }),
    },
    {
      label: 'addAttendeesTALU.endTime',
      name: 'end',
      choices: ({ start }) => choices.filter(({ value }) => !start || minutes(value) >= minutes(start)),
      text: ({ end }) => end,
      also: ({ start, end }) => ({ start: start || end }),
    },
  ] satisfies RecordField<SlotTimes>[] as unknown as RecordField<Values>[];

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
