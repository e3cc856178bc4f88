import { DateTimeHelper } from '../../core/date-time-helper';
import type { WhereRule } from '../../database/where-query';

/**
 * What holds for a campaign that runs on a day, its first and last day included. `alias` is that of the campaign in the
 * query. Dates may have a time, which means nothing: they are never converted.
 */
export function runsOn(day: string, alias = 'campaign'): WhereRule[] {
  const nextDay = DateTimeHelper.addSeconds(`${day} 00:00:00`, 24 * 60 * 60).slice(0, 10);
  return [
    { property: `${alias}.start_date`, operator: '<', value: nextDay },
    { property: `${alias}.end_date`, operator: '>=', value: day },
  ];
}
