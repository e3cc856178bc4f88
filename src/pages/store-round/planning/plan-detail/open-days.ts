import type { DayRange } from '../../../../services/visits/store-planning.service';

/**
 * The days of a plan that can be opened: its range, and single days beyond it that hold visits, from a time when the
 * plan was longer. Nobody approves what he cannot see.
 */
export interface OpenDays {
  range: DayRange;
  beyond: readonly string[];
}

export const isWithin = (day: string, { from, to }: DayRange): boolean => day >= from && day <= to;

export const isOpenDay = (day: string, { range, beyond }: OpenDays): boolean =>
  isWithin(day, range) || beyond.includes(day);

/** The day itself or the next one in this direction that can be opened; nothing when there is none. */
export function nextOpenDay(day: string, direction: -1 | 1, { range, beyond }: OpenDays): string | undefined {
  if (isWithin(day, range)) return day;
  const ends = [...beyond, range.from, range.to].sort();
  return direction > 0 ? ends.find((each) => each >= day) : ends.findLast((each) => each <= day);
}
