/*
 * For each member of the caller's team, the figures are worked out afresh from the accounts,
 * visits and plans in the back end's tables. The completed visits of a user are narrowed to today,
 * to the month or to the current plan, and then counted either as visits or as different accounts.
 * Nothing is stored between requests, so a change in the tables shows in the next answer.
 */
import { Hono } from 'hono';
import { ApprovalStatus } from '../src/database/entities/approvals/approval';
import { VisitStatus } from '../src/database/entities/visits/visit';
import type { BackendData } from './data';
import type { SignedIn } from './signed-in';
import { teamOf } from './read-paths';
import type { Row } from './table';

/** What the user and everybody under him visited today and this month, each measured by his current plan. */
export function visitPlanDashboard(data: BackendData): Hono<SignedIn> {
  return new Hono<SignedIn>().get('/mobile-app/visit-plan-dashboard-data', (c) =>
    c.json({ data: [...teamOf(c.get('user'), data)].map((user) => figuresOf(user, data)) }),
  );
}

function figuresOf(user: number, data: BackendData): object {
  const today = data.today();
  // Keyed by id for the lookups below, and limited to what the user owns now.
  const accounts = new Map(
    data
      .table('accounts')
      .where('owner_id', user)
      .map((account) => [account.id, account]),
  );
  const completed = data
    .table('visits')
    .where('owner_id', user)
    .filter((visit) => visit['status_id'] === VisitStatus.COMPLETED);
  // A stamp is cut to its day, so '2024-05-10 09:00:00' becomes '2024-05-10'. Days written this
  // way sort as text in the order of time, so no date has to be parsed.
  const since = (day: string) => completed.filter((visit) => String(visit['checkout_datetime']).slice(0, 10) >= day);
  const ofMonth = since(`${today.slice(0, 7)}-01`);
  // Undefined when the visited account belongs to somebody else. Such a visit still counts as a
  // visit of the month, but is left out of the prospect and unvisited figures, so the latter
  // cannot drop below zero.
  const accountOf = (visit: Row) => accounts.get(visit['account_id'] as number);
  // Counts accounts, not visits: two visits to account 1 and one to account 2 give 2.
  const visited = (visits: Row[]) => new Set(visits.map((visit) => visit['account_id'])).size;
  const plan = currentPlan(user, data);
  return {
    user_id: user,
    number_visited_accounts_today: visited(since(today)),
    number_visited_accounts_month: visited(ofMonth),
    number_completed_visits_today: since(today).length,
    number_completed_visits_month: ofMonth.length,
    number_completed_prospect_visits_month: ofMonth.filter((visit) => accountOf(visit)?.['is_prospect'] === 1).length,
    number_unvisited_accounts: accounts.size - visited(ofMonth.filter(accountOf)),
    total_prospect_accounts: [...accounts.values()].filter((account) => account['is_prospect'] === 1).length,
    number_completed_visits_month_with_engagement_strategy: engagementVisits(ofMonth, accounts),
    number_completed_visits_current_visit_plan: plan
      ? completed.filter((visit) => visit['visit_plan_id'] === plan.id).length
      : 0,
    current_visit_plan: plan ?? null,
  };
}

/** Of each account only as many visits count as it is to receive. */
function engagementVisits(visits: Row[], accounts: ReadonlyMap<number, Row>): number {
  // The targets are copied into a map of their own that is counted down. With a target of 1, the
  // first visit to an account finds 1 open and counts, and the second finds 0 and does not. A
  // missing target or an account of another owner counts as 0.
  const left = new Map([...accounts].map(([id, account]) => [id, Number(account['engagement_target'] ?? 0)]));
  return visits.filter((visit) => {
    const open = left.get(visit['account_id'] as number) ?? 0;
    // Runs below zero when there are more visits than the target, which changes nothing, as only
    // what is above zero counts.
    left.set(visit['account_id'] as number, open - 1);
    return open > 0;
  }).length;
}

/**
 * Both the first and the last day belong to the plan. When several approved plans cover today, the
 * first one in the table's order is taken.
 */
function currentPlan(user: number, data: BackendData): Row | undefined {
  const today = data.today();
  return data
    .table('visit_plans')
    .where('owner_id', user)
    .find(
      (plan) =>
        plan['approval_status_id'] === ApprovalStatus.APPROVED &&
        String(plan['start_date']) <= today &&
        String(plan['end_date']) >= today,
    );
}
