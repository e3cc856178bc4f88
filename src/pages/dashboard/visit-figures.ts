import { dayjs } from '../../core/time-zone';
import { VisitStatus } from '../../database/entities/visits/visit';
import type { ScheduledVisit } from '../../services/visits/visit-lists.service';

export interface VisitFigures {
  totalAmount: number;
  complete: number;
}

const COUNTED = [VisitStatus.PLANNED, VisitStatus.IN_PROGRESS, VisitStatus.COMPLETED];

/** The first and the last second of the week or month of a day. The language in use says on which day a week begins. */
export function periodOf(day: string, unit: 'week' | 'month'): [string, string] {
  const date = dayjs.utc(day);
  return [date.startOf(unit).format('YYYY-MM-DD HH:mm:ss'), date.endOf(unit).format('YYYY-MM-DD HH:mm:ss')];
}

export function visitFigures(visits: ScheduledVisit[]): VisitFigures {
  const statuses = visits.map(({ status_id }) => status_id!).filter((status) => COUNTED.includes(status));
  return {
    totalAmount: statuses.length,
    complete: statuses.filter((status) => status === VisitStatus.COMPLETED).length,
  };
}

/** The visits that a plan has put on the day: all of those are stored at noon. */
export const plannedFor = (day: string, visits: ScheduledVisit[]): ScheduledVisit[] =>
  visits.filter(({ start }) => start === `${day} 12:00:00`);
