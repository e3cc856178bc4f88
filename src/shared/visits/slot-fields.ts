import { createTimeList, setEndTime, type SlotTimes } from '../../services/visits/time-slots';
import type { RecordField } from '../pages/record-field';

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
