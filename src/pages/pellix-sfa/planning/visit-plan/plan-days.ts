import type { VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { addDays, weekOf } from '../../../../shared/ui/week-days';

type Period = Pick<VisitPlan, 'start_date' | 'end_date'>;

/** A week of a plan, from Sunday, as `app-week-bar` takes it. */
export interface PlanWeek {
  days: string[];
  /** What lies outside the plan, or before the earliest day that can be chosen. */
  disabled: string[];
  back: boolean;
  forward: boolean;
}

const isIn = ({ start_date, end_date }: Period, day: string) => day >= start_date! && day <= end_date!;
const latest = (...days: string[]) => days.sort().at(-1)!;

/** Where the user begins: today, or the first day of a plan that does not run now. */
export const firstDay = (plan: Period, today: string): string => (isIn(plan, today) ? today : plan.start_date!);

/** `earliest` is the first day that can be chosen; an empty text means any. */
export function planWeek(plan: Period, day: string, earliest: string): PlanWeek {
  const days = weekOf(day, 0);
  const dayBefore = addDays(days[0], -1);
  return {
    days,
    disabled: days.filter((date) => !isIn(plan, date) || date < earliest),
    back: isIn(plan, dayBefore) && dayBefore >= earliest,
    forward: isIn(plan, addDays(days[6], 1)),
  };
}

/** The Monday of the next (1) or previous (-1) week, or the nearest day to it that can be chosen. */
export function dayInWeek(plan: Period, day: string, by: 1 | -1, earliest: string): string {
  const monday = addDays(weekOf(day, 0)[1], 7 * by);
  if (by === 1) return monday > plan.end_date! ? plan.end_date! : monday;
  return latest(monday, plan.start_date!, earliest);
}
