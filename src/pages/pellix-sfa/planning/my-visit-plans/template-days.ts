import { dayjs } from '../../../../core/time-zone';
import { addDays } from '../../../../shared/ui/week-days';

/**
 * Which day of a month takes the visits of which day of an earlier one: the weekdays stay. Both are given by their first
 * days. Where one of the months ends sooner, the rest of the other is left out.
 */
export function templateDays(template: string, month: string): Map<string, string> {
  const weekday = (day: string) => dayjs.utc(day).day();
  const days = new Map<string, string>();
  let from = addDays(template, (weekday(month) - weekday(template) + 7) % 7);
  let to = month;
  const isSameMonth = (a: string, b: string) => a.slice(0, 7) === b.slice(0, 7);
  for (const first = from; isSameMonth(from, first) && isSameMonth(to, month);) {
    days.set(from, to);
    [from, to] = [addDays(from, 1), addDays(to, 1)];
  }
  return days;
}
