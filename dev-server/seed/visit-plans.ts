/*
 * Seeds a run of visit plans for one owner, one for each status given, together with their
 * approval steps and visits. A plan row comes first because the steps and the visits refer to it;
 * its totals are added last, since they are counted from the visits. The visits of all plans come
 * back as one flat list.
 */
import { VisitPlanStatus } from '../../src/database/entities/visits/visit-plan';
import { VisitStatus } from '../../src/database/entities/visits/visit';
import type { NewRow } from './accounts';
import { approvalSteps, type Submitter } from './approvals';
import type { NewRows } from './new-rows';
import type { Period } from './seed-time';
import { hourOf, visit } from './visits';

const { DRAFT, APPROVED } = VisitPlanStatus;

/** Plans by week or by month, with visits at noon: the one before the current one, the current one, and those after it. */
export function visitPlans(
  rows: NewRows,
  { by, states }: Plans,
  { owner, manager }: Submitter,
  accounts: NewRow[],
): NewRow[] {
  // The position of a status chooses the period: 0 is the one before the current, 1 the current, 2
  // the next.
  return states.flatMap((status, place) => {
    const period = rows.time[by](place - 1);
    const plan = rows.add('visit_plans', {
      ...rows.time.written(40 - place * 7),
      owner_id: owner,
      created_by_id: owner,
      name: nameOf(period, by),
      approval_status_id: status,
      start_date: period.start,
      end_date: period.end,
      ...(by === 'month' && { month: Number(period.start.slice(5, 7)), year: Number(period.start.slice(0, 4)) }),
      notes: status === DRAFT ? null : 'Focus on stores without a display.',
    });
    approvalSteps(rows, 'VisitPlan', plan, manager, 'Too few visits to new customers.');
    // The plan of a month has visits on two days a week, that of a week on every day.
    const days = period.workdays.filter((day) => by === 'week' || [2, 4].includes(new Date(day).getUTCDay()));
    // The day with which the plan opens must have visits.
    const today = rows.time.day(0);
    // Today in the period that contains it, otherwise the period's first day. Days written as
    // year, month and day compare correctly as strings.
    const first = period.start <= today && today <= period.end ? today : period.start;
    // Appended rather than sorted in, so that the other days keep their number and with it their
    // accounts.
    if (by === 'month' && !days.includes(first)) days.push(first);
    // Three visits a day, walking through the accounts: in the first plan, day 0 takes accounts 0
    // to 2 and day 1 takes 3 to 5, wrapping at the end of the list. The list must not be empty.
    // Under an approved plan the visits get no status here, so visit() derives it from the day.
    const visits = days.flatMap((day, number) =>
      [0, 1, 2].map((order) =>
        visit(
          day === first ? rows.apart() : rows,
          { ...hourOf(day, 12), account: accounts[(number * 3 + order + place) % accounts.length], owner },
          {
            visit_plan_id: plan.id,
            visit_plan_uuid: plan.uuid,
            sort_order: order,
            ...(status !== APPROVED && { status_id: VisitStatus.DRAFT }),
          },
        ),
      ),
    );
    Object.assign(plan, totals(visits, accounts, days.length));
    return visits;
  });
}

export interface Plans {
  by: 'week' | 'month';
  states: VisitPlanStatus[];
}

/**
 * An account without a target adds 0 to the sum of targets. With 15 visits and targets of 12 in
 * all, 12 visits count as planned; 7 different accounts visited give 3 fully planned ones.
 */
function totals(visits: NewRow[], accounts: NewRow[], days: number): object {
  const planned = new Set(visits.map((row) => row['account_id']));
  const prospects = new Set(accounts.filter((row) => row['is_prospect']).map(({ id }) => id));
  const targets = accounts.reduce((sum, row) => sum + Number(row['engagement_target'] ?? 0), 0);
  return {
    number_total_visits: visits.length,
    number_planned_visits: Math.min(visits.length, targets),
    number_engagement_strategy_visits: targets,
    number_accounts: accounts.length,
    number_prospect_accounts: prospects.size,
    number_prospect_visits: visits.filter((row) => prospects.has(row['account_id'] as number)).length,
    number_planned_accounts: planned.size,
    number_fully_planned_accounts: Math.floor(planned.size / 2),
    total_days_planned: days,
  };
}

function nameOf({ start }: Period, by: 'week' | 'month'): string {
  // A bare day is read as midnight UTC, so the month is formatted in UTC too. In a zone behind UTC
  // the first of a month would otherwise get the name of the month before.
  const date = new Date(start);
  return by === 'week'
    ? `Week of ${start}`
    : `${date.toLocaleString('en', { month: 'short', timeZone: 'UTC' })} ${date.getUTCFullYear()}`;
}
