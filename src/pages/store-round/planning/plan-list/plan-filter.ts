import { DateTimeHelper } from '../../../../core/date-time-helper';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { where, type WhereRule } from '../../../../database/where-query';
import { valueList } from '../../../../shared/pages/field-value';
import { approvalTone } from '../../../../shared/ui/approval-tone';
import { periodInForce } from '../../../../shared/ui/filter-action.component';

export interface PlanFilter {
  /** Ids as a JSON list; none asks for nothing. */
  statuses: string;
  /** Days; an empty one is no limit. */
  endsAfter: string;
  endsBefore: string;
}

export const NO_FILTER: PlanFilter = { statuses: '[]', endsAfter: '', endsBefore: '' };

/** What has not ended. A new plan of a year ends more than a year from today, and must not seem lost. */
export const currentPlans = (): PlanFilter => ({ ...NO_FILTER, endsAfter: DateTimeHelper.localSqlDateString() });

/** What the user has chosen beyond the plans that the list begins with, as texts or translation keys. */
export const choicesIn = ({ statuses, endsAfter, endsBefore }: PlanFilter, start: PlanFilter): string[] => [
  ...valueList(statuses).map((status) => approvalTone(status as number)!.text),
  ...(endsAfter === start.endsAfter && endsBefore === start.endsBefore ? [] : periodInForce(endsAfter, endsBefore)),
];

/** Managers never see a draft, not even one of their own. */
export function planRules({ statuses, endsAfter, endsBefore }: PlanFilter, isManager: boolean): WhereRule[] {
  const chosen = valueList(statuses);
  return [
    ...(endsAfter ? [where('end_date', '>=', endsAfter)] : []),
    ...(endsBefore ? [where('end_date', '<=', endsBefore)] : []),
    ...(chosen.length ? [where('approval_status_id', 'in', chosen)] : []),
    ...(isManager ? [where('approval_status_id', '!=', VisitPlanStatus.DRAFT)] : []),
  ];
}
