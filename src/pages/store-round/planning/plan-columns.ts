import type { VisitPlan } from '../../../database/entities/visits/visit-plan';
import type { ListColumn } from '../../../shared/lists/list-column';
import { planBadge } from '../../../shared/ui/approval-tone';

export const PLAN_NAME: ListColumn<VisitPlan> = {
  label: 'visitPlanning.planName',
  width: 4,
  value: ({ name }) => name,
};

/** For managers, who have to do with the plans of several people. */
export const PLAN_OWNER: ListColumn<VisitPlan> = {
  label: 'visitPlanning.assignee',
  width: 3,
  value: ({ owner_fullname }) => owner_fullname,
  phone: 'detail',
};

export const PLAN_STATUS: ListColumn<VisitPlan> = {
  label: 'common.status',
  width: 2,
  value: (plan) => planBadge(plan)?.text,
  isKey: true,
  tone: (plan) => planBadge(plan)?.tone ?? 'open',
};
