import { DateTimeHelper } from '../../../../core/date-time-helper';
import { dayjs } from '../../../../core/time-zone';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import type { WhereRule } from '../../../../database/where-query';
import { valueList } from '../../../../shared/pages/field-value';

export interface PlanFilter {
  /** Ids as a JSON list; none asks for nothing. */
  statuses: string;
  /** Days; an empty one is no limit. */
  endsAfter: string;
  endsBefore: string;
}

export const NO_FILTER: PlanFilter = { statuses: '[]', endsAfter: '', endsBefore: '' };

/** What ends within a year from today. */
export function currentPlans(): PlanFilter {
  const endsAfter = DateTimeHelper.localSqlDateString();
  return { ...NO_FILTER, endsAfter, endsBefore: dayjs.utc(endsAfter).add(1, 'year').format('YYYY-MM-DD') };
}

/** Managers never see a draft, not even one of their own. */
export function planRules({ statuses, endsAfter, endsBefore }: PlanFilter, isManager: boolean): WhereRule[] {
  const chosen = valueList(statuses);
  const rule = (property: string, operator: string, value: unknown) => ({ property, operator, value });
  return [
    ...(endsAfter ? [rule('end_date', '>=', endsAfter)] : []),
    ...(endsBefore ? [rule('end_date', '<=', endsBefore)] : []),
    ...(chosen.length ? [rule('approval_status_id', 'in', chosen)] : []),
    ...(isManager ? [rule('approval_status_id', '!=', VisitPlanStatus.DRAFT)] : []),
  ];
}
