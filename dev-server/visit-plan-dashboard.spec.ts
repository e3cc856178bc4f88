/*
 * One set of rows is loaded into an empty back end, and the dashboard is asked for once through
 * the endpoint. The visits are picked so that each figure leaves some of them out for its own
 * reason: another day, another month, no checkout, no plan or a target already met. The clock is
 * fixed because the figures for today, the month and the current plan all hang on it.
 */
import { expect, it } from 'vitest';
import { createBackend } from './backend';
import { callerOf } from './caller';

it('counts the visits of a team today and this month, and against the plan that is approved', async () => {
  // Months count from 0 in Date.UTC, so 4 is May and today is 2024-05-10.
  const backend = createBackend({ empty: true, now: () => Date.UTC(2024, 4, 10, 18) });
  const owner_id = 1013;
  const account = { owner_id, engagement_target: 1, is_prospect: 0 };
  backend.data.load('accounts', [
    { ...account, uuid: 'a1', id: 1 },
    { ...account, uuid: 'a2', id: 2, is_prospect: 1, engagement_target: 0 },
    { ...account, uuid: 'a3', id: 3 },
  ]);
  // The draft fails on its approval status and June on its dates, which leaves only May as
  // current.
  const plan = { owner_id, approval_status_id: 590003 };
  backend.data.load('visit_plans', [
    { ...plan, uuid: 'draft', id: 1, start_date: '2024-05-01', end_date: '2024-05-31', approval_status_id: 590001 },
    { ...plan, uuid: 'may', id: 2, start_date: '2024-05-01', end_date: '2024-05-31' },
    { ...plan, uuid: 'june', id: 3, start_date: '2024-06-01', end_date: '2024-06-30' },
  ]);
  // Account 1 is visited twice this month with a target of 1, so only one of its visits counts
  // towards the engagement figure. The April visit falls out of the month, and the last one is not
  // completed although it names plan 2.
  const visits: [account: number, checkout: string | null, plan: number | null, status: number][] = [
    [1, '2024-05-10 09:00:00', 2, 350003],
    [1, '2024-05-02 09:00:00', 2, 350003],
    [2, '2024-05-10 11:00:00', null, 350003],
    [3, '2024-04-30 09:00:00', null, 350003],
    [3, null, 2, 350001],
  ];
  const rows = visits.map(([account_id, checkout_datetime, visit_plan_id, status_id], place) => ({
    ...{ uuid: `v${place}`, owner_id, account_id, checkout_datetime, visit_plan_id, status_id },
  }));
  backend.data.load('visits', rows);

  const { data } = (await callerOf(backend, 'manager.sfa')('GET mobile-app/visit-plan-dashboard-data')).body;
  expect(data.map((figures: { user_id: number }) => figures.user_id)).toContain(1012);
  expect(data.find((figures: { user_id: number }) => figures.user_id === owner_id)).toEqual({
    user_id: owner_id,
    number_visited_accounts_today: 2,
    number_visited_accounts_month: 2,
    number_completed_visits_today: 2,
    number_completed_visits_month: 3,
    number_completed_prospect_visits_month: 1,
    number_unvisited_accounts: 1,
    total_prospect_accounts: 1,
    number_completed_visits_month_with_engagement_strategy: 1,
    number_completed_visits_current_visit_plan: 2,
    current_visit_plan: expect.objectContaining({ uuid: 'may' }),
  });
});
