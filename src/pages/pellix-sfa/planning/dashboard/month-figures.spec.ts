/*
 * Tests the sums and percentages of the month and the bars of a team. The rows carry few columns,
 * which is enough because missing ones count as zero.
 */
import { expect, it } from 'vitest';
import type { VisitDashboardFigures } from '../../../../services/visits/visit-plan.service';
import { monthFigures, teamBars } from './month-figures';

/**
 * One visited account per row, so that counter equals the number of rows counted.
 */
const row = (user_id: number, engagement: number, planned: number, plan: object | null = null) =>
  ({
    user_id,
    number_visited_accounts_month: 1,
    number_completed_visits_month_with_engagement_strategy: engagement,
    number_completed_visits_current_visit_plan: planned,
    current_visit_plan: plan,
  }) as VisitDashboardFigures;
const plan = (owner_id: number, number_engagement_strategy_visits: number, number_total_visits: number) => ({
  owner_id,
  number_engagement_strategy_visits,
  number_total_visits,
});

// 66.67 is cut to 66, not rounded up. A goal of zero is divided by as 1, so 3 visits give 300
// percent.
it.each([
  [29, 100, 29],
  [2, 3, 66],
  [3, 0, 300],
  [0, 0, 0],
])('%i visits of %i are %i %', (executed, goal, percent) => {
  const { engagement } = monthFigures([row(1, executed, 0, plan(1, goal, 0))], [1]);
  expect(engagement).toEqual({ executed, goal, percent });
});

it('adds up the rows of the chosen users, but the goals of the plans that they own', () => {
  // The row of user 1 carries a plan owned by user 2: its goals count for 2, and user 1 has no
  // plan.
  const all = [row(1, 1, 1, plan(2, 10, 20)), row(2, 2, 2), row(3, 4, 4, plan(3, 40, 40))];
  const figures = monthFigures(all, [2]);
  expect(figures.counters[0]).toEqual({ label: 'visitPlanDashboard.visitedAccounts', value: 1 });
  expect(figures).toMatchObject({
    hasPlan: true,
    engagement: { executed: 2, goal: 10 },
    visitPlan: { executed: 2, goal: 20 },
  });
  expect(monthFigures(all, [1]).hasPlan).toBe(false);
});

it('draws what is left of a plan or, without one, of the accounts; a surplus leaves nothing', () => {
  const all = [row(1, 12, 12, plan(1, 10, 10)), row(2, 3, 5)];
  const members = [1, 2, 3].map((id) => ({ id, name: `${id}`, engagementTarget: 7 }));
  const bars = (mode: 'engagement' | 'visitPlan') =>
    teamBars(all, members, mode).map(({ executed, left }) => [executed, left]);
  // The second has no plan, so 7 - 3 = 4 are left. The third has no row and keeps the full 7.
  expect(bars('engagement')).toEqual([[12, 0], [3, 4], [0, 7]]); // prettier-ignore
  expect(bars('visitPlan')).toEqual([[12, 0], [0, 0], [0, 0]]); // prettier-ignore
});
