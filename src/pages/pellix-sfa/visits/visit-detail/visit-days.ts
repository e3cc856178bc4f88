import { DateTimeHelper } from '../../../../core/date-time-helper';
import { VisitStatus } from '../../../../database/entities/visits/visit';
import type { VisitAtAccount } from './open-visit.service';

type Dated = Pick<VisitAtAccount, 'status_id' | 'calendar_event_start'>;

/** The user's day on which a visit begins, "YYYY-MM-DD"; empty while its time is not here. */
export const dayOf = ({ calendar_event_start: utcDateTimeString }: Pick<Dated, 'calendar_event_start'>): string =>
  utcDateTimeString ? DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString }).slice(0, 10) : '';

export const isOfToday = (visit: Dated, today: string): boolean => dayOf(visit) === today;

/** Who took part in what is over stays as it was. */
export const mayChangePeople = (visit: Dated, today: string): boolean =>
  visit.status_id !== VisitStatus.COMPLETED && dayOf(visit) >= today;
