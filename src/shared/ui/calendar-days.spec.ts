/*
 * Checks the date arithmetic behind a calendar: which days a view shows, how it moves on, which
 * events fall on a day and where they are drawn. Days and times are local texts without an offset,
 * and positions within a day are minutes since midnight.
 */
import { describe, expect, it } from 'vitest';
import { dayMovedBy, daysShown, eventsByDay, placeEvents } from './calendar-days';

// Months are filled up to whole weeks. May 2024 begins on a Wednesday, so with weeks from Monday
// it starts at 29 April and ends on Sunday 2 June: 35 days.
it.each([
  ['month', '2024-05-14', 1, '2024-04-29', '2024-06-02', 35],
  ['month', '2024-09-30', 0, '2024-09-01', '2024-10-05', 35],
  ['month', '2026-02-10', 0, '2026-02-01', '2026-02-28', 28],
  ['month', '2024-12-31', 1, '2024-11-25', '2025-01-05', 42],
  ['week', '2024-05-01', 1, '2024-04-29', '2024-05-05', 7],
  ['day', '2024-05-01', 1, '2024-05-01', '2024-05-01', 1],
] as const)(
  'shows for the %s of %s, weeks from %i, the days from %s to %s',
  (mode, day, weekday, first, last, length) => {
    const days = daysShown(mode, day, weekday);
    // The set would be smaller than the list if a day came twice.
    expect([days[0], days.at(-1), days.length, new Set(days).size]).toEqual([first, last, length, length]);
  },
);

it('moves on by months of different lengths', () => {
  // February has no 31st, so the last day of that month is taken, the 29th in a leap year.
  expect(dayMovedBy('month', '2024-01-31', 1)).toBe('2024-02-29');
  expect(dayMovedBy('week', '2024-01-01', -1)).toBe('2023-12-25');
});

/**
 * A time alone is meant on 1 May 2024; a text with a `T` brings its own date.
 */
const event = (title: string, start: string, end: string, allDay = false) => ({
  title,
  start: start.includes('T') ? `${start}:00` : `2024-05-01T${start}:00`,
  end: end.includes('T') ? `${end}:00` : `2024-05-01T${end}:00`,
  allDay,
});

it('finds the events of each day', () => {
  const events = [
    event('late', '15:00', '16:00'),
    event('fair', '2024-04-29T09:00', '2024-05-02T00:00'),
    event('early', '08:00', '09:00'),
    event('call', '2024-05-02T10:00', '2024-05-02T10:00'),
    event('stocktaking', '12:00', '12:00', true),
  ];
  // The fair ends at midnight as 2 May begins and is not listed there, whereas the call, which has
  // no length, is. All-day events come first, the others by their start, whatever the order given.
  const byDay = eventsByDay(events, ['2024-04-30', '2024-05-01', '2024-05-02']);
  expect([...byDay.values()].map((list) => list.map(({ title }) => title))).toEqual([
    ['fair'],
    ['stocktaking', 'fair', 'early', 'late'],
    ['call'],
  ]);
});

describe('places events', () => {
  // The hours shown run from 480 to 1080, which is 08:00 to 18:00, and `room` is the largest
  // number of columns. Each result reads as titles, start-end, column/columns.
  const place = (events: ReturnType<typeof event>[], room = 9) =>
    placeEvents('2024-05-01', events, { from: 480, to: 1080, room }).map(
      ({ start, end, column, columns, events }) =>
        `${events.map(({ title }) => title).join('+')} ${start}-${end} ${column}/${columns}`,
    );

  it('side by side when they overlap, over the whole width when not', () => {
    const chain = [event('a', '09:00', '11:00'), event('b', '10:00', '12:00'), event('c', '11:00', '13:00')];
    // `c` starts as `a` ends and takes over its column, but `b` overlaps both, so all three share
    // two columns. `d` touches `c` without overlapping and gets the full width.
    expect(place([...chain, event('d', '13:00', '14:00')])).toEqual([
      'a 540-660 0/2',
      'b 600-720 1/2',
      'c 660-780 0/2',
      'd 780-840 0/1',
    ]);
  });

  it('within the hours shown, and never too low to be seen', () => {
    const events = [
      event('fair', '2024-04-30T09:00', '2024-05-02T10:00'),
      event('night', '06:00', '07:00'),
      event('holiday', '00:00', '23:59', true),
      event('call', '12:00', '12:00'),
    ];
    // The fair is cut to the hours shown, the night event lies before them, and the all-day one is
    // not placed. The call has no length and is drawn 30 minutes high.
    expect(place(events)).toEqual(['fair 480-1080 0/2', 'call 720-750 1/2']);
  });

  it('gathered in the last column when there is no room', () => {
    const crowd = ['a', 'b', 'c', 'd'].map((title) => event(title, '09:00', '10:00'));
    // With two columns `a` keeps the first and the other three share the second. `e` begins when
    // they end, so it is not affected by the crowd.
    expect(place([...crowd, event('e', '10:00', '11:00')], 2)).toEqual([
      'a 540-600 0/2',
      'b+c+d 540-600 1/2',
      'e 600-660 0/1',
    ]);
    expect(place(crowd, 1)).toEqual(['a+b+c+d 540-600 0/1']);
  });
});
