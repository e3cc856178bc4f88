import { addDays } from '../../../../shared/ui/week-days';

/** How much an account needs a visit, as the tone in which it is shown. */
export type Urgency = 'wait' | 'bad';

/** After how many days without a visit an account needs one. */
const DAYS: Record<Urgency, number> = { wait: 31, bad: 60 };

/** The last day of a visit after which an account needs another one on the given day. */
export const lastDayBefore = (day: string, urgency: Urgency): string => addDays(day, -DAYS[urgency]);

export function visitWarning(day: string, visitedUntil: string | undefined): Urgency | undefined {
  if (!visitedUntil) return 'bad';
  return (['bad', 'wait'] as const).find((urgency) => visitedUntil <= lastDayBefore(day, urgency));
}

/** A box for each visit that an account should get, ticked for those that it gets. */
export interface TargetBox {
  isPlanned: boolean;
  /** In place of as many boxes. */
  count?: number;
}

/** More than this many boxes are counted. */
const MOST_BOXES = 4;

export function targetBoxes(target: number, planned: number): TargetBox[] {
  if (target <= MOST_BOXES) return Array.from({ length: target }, (_, place) => ({ isPlanned: place < planned }));
  return [
    { isPlanned: true, count: planned },
    { isPlanned: false, count: target - planned },
  ].filter(({ count }) => count > 0);
}
