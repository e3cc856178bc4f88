/*
 * Turns the dashboard rows of users into totals, percentages and bars. `monthFigures` sums over a
 * group, and `teamBars` looks at each member alone. Both take what was done from the row of the
 * user, but goals from the plans he owns, which may stand in the row of somebody else. They are
 * therefore given all rows, not just those of the chosen users.
 */
import type { VisitDashboardFigures } from '../../../../services/visits/visit-plan.service';

/** How much of what was aimed at is done. */
export interface Adherence {
  goal: number;
  executed: number;
  /**
   * Whole percent, rounded down, and not capped at 100.
   */
  percent: number;
}

export type BarMode = 'engagement' | 'visitPlan';

/** Somebody of a team, and what his accounts should get where he has no plan. */
export interface Member {
  id: number;
  name: string;
  /**
   * Used for the engagement bars alone.
   */
  engagementTarget: number;
}

export interface Bar {
  name: string;
  executed: number;
  /**
   * Never below zero, also when more was done than planned.
   */
  left: number;
}

/**
 * Each key becomes the end of a translation key, and their order is that of the counters shown.
 */
const COUNTERS = {
  visitedAccounts: 'number_visited_accounts_month',
  executedVisits: 'number_completed_visits_month',
  visitedAccountsToday: 'number_visited_accounts_today',
  executedVisitsToday: 'number_completed_visits_today',
  totalNumberOfProspects: 'total_prospect_accounts',
  executedProspectVisits: 'number_completed_prospect_visits_month',
  unvisitedAccounts: 'number_unvisited_accounts',
} as const;

const sum = <Row>(rows: Row[], value: (row: Row) => number | null | undefined) =>
  rows.reduce((total, row) => total + (value(row) || 0), 0);

/**
 * A goal of zero is replaced by 1 for the division, so the result stays finite.
 */
const adherence = (executed: number, goal: number): Adherence => ({
  goal,
  executed,
  percent: Math.floor((100 * executed) / (goal || 1)),
});

/**
 * Searches the plans of all rows by owner, whichever user the row belongs to. Rows without a plan
 * drop out.
 */
const plansOf = (all: VisitDashboardFigures[], userIds: number[]) =>
  all.flatMap(({ current_visit_plan: plan }) => (plan && userIds.includes(plan.owner_id!) ? plan : []));

/** What these users did this month, added up. */
export function monthFigures(all: VisitDashboardFigures[], userIds: number[]) {
  const rows = all.filter(({ user_id }) => userIds.includes(user_id));
  const plans = plansOf(all, userIds);
  return {
    counters: Object.entries(COUNTERS).map(([name, column]) => ({
      label: `visitPlanDashboard.${name}`,
      value: sum(rows, (row) => row[column]),
    })),
    hasPlan: plans.length > 0,
    engagement: adherence(
      sum(rows, (row) => row.number_completed_visits_month_with_engagement_strategy),
      sum(plans, (plan) => plan.number_engagement_strategy_visits),
    ),
    visitPlan: adherence(
      sum(rows, (row) => row.number_completed_visits_current_visit_plan),
      sum(plans, (plan) => plan.number_total_visits),
    ),
  };
}

/** What each member of a team did, and what is left to do. */
export function teamBars(all: VisitDashboardFigures[], members: Member[], mode: BarMode): Bar[] {
  return members.map(({ id, name, engagementTarget }) => {
    const row = all.find(({ user_id }) => user_id === id);
    // Just the first plan found counts here, whereas `monthFigures` adds up all of them.
    const [plan] = plansOf(all, [id]);
    // Without a plan, engagement is measured by the member's own target. A visit plan has nothing
    // to measure by then, so both numbers stay undefined and the bar is empty, even if the row has
    // visits.
    const [executed, goal] =
      mode === 'engagement'
        ? [
            row?.number_completed_visits_month_with_engagement_strategy,
            plan ? plan.number_engagement_strategy_visits : engagementTarget,
          ]
        : plan
          ? [row?.number_completed_visits_current_visit_plan, plan.number_total_visits]
          : [];
    return { name, executed: executed ?? 0, left: Math.max(0, (goal ?? 0) - (executed ?? 0)) };
  });
}
