import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';

export enum VisitPlanStatus {
  DRAFT = 590001,
  IN_APPROVAL = 590002,
  APPROVED = 590003,
  REJECTED = 590004,
}

export const visitPlans = syncableTable('visit_plans', {
  name: text(),
  approval_status_id: integer(),
  /** Days, not moments: never converted between time zones. */
  start_date: text(),
  end_date: text(),
  request_approval: integer().default(0),
  recall_approval: integer().default(0),
  month: integer(),
  year: integer(),
  notes: text(),
  number_total_visits: integer(),
  number_planned_visits: integer(),
  number_engagement_strategy_visits: integer(),
  number_accounts: integer(),
  number_unplanned_accounts: integer(),
  number_prospect_accounts: integer(),
  number_prospect_visits: integer(),
  number_engagement_target_visits: integer(),
  number_planned_accounts: integer(),
  number_fully_planned_accounts: integer(),
  total_days_planned: integer(),
});

/** A user's plan of visits for a month or a chosen range of days, with its approval and its counters. */
export class VisitPlan extends entity(visitPlans) {
  static readonly merging: MergeRules = { together: [{ choice: ['start_date', 'end_date'], columns: [] }] };

  declare owner_fullname?: string | null;
}
