import { dayjs } from '../../core/time-zone';
import { addDays, weekOf } from './week-days';

export type CalendarMode = 'month' | 'week' | 'day';

/** All times are what the user's clock shows, without an offset: "2024-05-01T12:00:00", as `toWallTime` gives them. */
export interface CalendarEvent {
  title: string;
  start: string;
  end: string;
  allDay?: boolean;
}

/** The days that a calendar shows around a day; a month has whole weeks. */
export function daysShown(mode: CalendarMode, day: string, firstWeekday: 0 | 1): string[] {
  if (mode === 'day') return [day];
  const first = weekOf(mode === 'month' ? `${day.slice(0, 7)}-01` : day, firstWeekday);
  if (mode === 'week') return first;
  const end = dayjs.utc(day).endOf('month').format('YYYY-MM-DD');
  const days = first;
  while (days.at(-1)! < end) days.push(...weekOf(addDays(days.at(-1)!, 1), firstWeekday));
  return days;
}

/** The same place in the next (1) or the previous (-1) period; a shorter month ends earlier. */
export const dayMovedBy = (mode: CalendarMode, day: string, by: 1 | -1): string =>
  dayjs.utc(day).add(by, mode).format('YYYY-MM-DD');

/**
 * The events of each day in the order of their starts, after those for the whole day, which stay in the order given. One
 * that ends at midnight does not reach the next day.
 */
export function eventsByDay<Event extends CalendarEvent>(events: readonly Event[], days: readonly string[]) {
  const byDay = new Map<string, Event[]>(days.map((day) => [day, []]));
  const place = ({ allDay, start }: Event) => (allDay ? '' : start);
  const sorted = [...events].sort((a, b) => (place(a) < place(b) ? -1 : place(a) > place(b) ? 1 : 0));
  for (const event of sorted) {
    const first = event.start.slice(0, 10);
    const last = event.end.slice(0, 10);
    if (last <= first) {
      byDay.get(first)?.push(event);
      continue;
    }
    for (const day of days) {
      if (day >= first && (day < last || (day === last && event.end > `${day}T00:00:00`))) byDay.get(day)!.push(event);
    }
  }
  return byDay;
}

/** Where an event of a day stands: times in minutes of the day, and its place among the columns of those beside it. */
export interface Box<Event> {
  start: number;
  end: number;
  column: number;
  columns: number;
  /** More than one where there was no room to show them beside each other. */
  events: Event[];
}

const SHORTEST = 30;

/**
 * Places the events of a day between two times. Those that overlap, also by way of others, share the width in columns;
 * what finds no room in `room` columns is gathered in the last one.
 */
export function placeEvents<Event extends CalendarEvent>(
  day: string,
  events: readonly Event[],
  { from, to, room }: { from: number; to: number; room: number },
): Box<Event>[] {
  const minutes = (time: string) => {
    if (time.slice(0, 10) !== day) return time < day ? 0 : 1440;
    return Number(time.slice(11, 13)) * 60 + Number(time.slice(14, 16));
  };
  const boxes: Box<Event>[] = [];
  let group: Box<Event>[] = [];
  let groupEnd = 0;

  const close = () => {
    const columns = Math.max(0, ...group.map(({ column }) => column + 1));
    const shown = columns > room ? group.filter(({ column }) => column < room - 1) : group;
    const rest = group.filter((box) => !shown.includes(box));
    for (const box of shown) boxes.push({ ...box, columns: Math.min(columns, room) });
    if (rest.length) {
      boxes.push({
        start: Math.min(...rest.map(({ start }) => start)),
        end: Math.max(...rest.map(({ end }) => end)),
        column: room - 1,
        columns: room,
        events: rest.flatMap((box) => box.events),
      });
    }
    group = [];
  };

  for (const event of events) {
    if (event.allDay) continue;
    const start = Math.max(from, minutes(event.start));
    const end = Math.min(to, Math.max(minutes(event.end), minutes(event.start) + SHORTEST));
    if (end <= start) continue;
    if (start >= groupEnd) close();
    const taken = new Set(group.filter((box) => box.end > start).map(({ column }) => column));
    let column = 0;
    while (taken.has(column)) column++;
    groupEnd = group.length ? Math.max(groupEnd, end) : end;
    group.push({ start, end, column, columns: 1, events: [event] });
  }
  close();
  return boxes;
}
