import { dayjs } from '../../core/time-zone';

/** As "YYYY-MM-DD". */
export const addDays = (day: string, days: number): string => dayjs.utc(day).add(days, 'day').format('YYYY-MM-DD');

/** The seven days of the week that holds a day, from Monday (1) or Sunday (0). */
export function weekOf(day: string, firstWeekday: 0 | 1): string[] {
  const start = addDays(day, -((dayjs.utc(day).day() - firstWeekday + 7) % 7));
  return [0, 1, 2, 3, 4, 5, 6].map((days) => addDays(start, days));
}
