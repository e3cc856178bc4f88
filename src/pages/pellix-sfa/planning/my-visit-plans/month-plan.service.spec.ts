/*
 * Tests how a month is planned from an earlier one: which days match, which months and templates
 * are offered, and what a new plan takes over. The rows are put straight on a simulated device,
 * and the clock is set by each test that depends on it. The time zone is Budapest, two hours ahead
 * of UTC in May and June, so a day of the user and a day in UTC can differ.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere } from '../../../../../testing/local-rows';
import { clock } from '../../../../core/clock';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { VisitStatus } from '../../../../database/entities/visits/visit';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { MonthPlanService } from './month-plan.service';
import { templateDays } from './template-days';

/**
 * The id of the user who logs in as `rep.sfa`; the plans made below must have it as their owner.
 */
const ME = 1013;
const GONE = '2026-05-02 00:00:00';

let device: Device;
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('rep.sfa');
  DateTimeHelper.setDefaultTimezone('Europe/Budapest');
});
// The time zone is set for the whole module, so it is taken back for whatever runs next.
afterEach(async () => {
  DateTimeHelper.setDefaultTimezone(null);
  vi.restoreAllMocks();
  await device.end();
});

// May 2026 starts on a Friday and June on a Monday, so 4 May goes to 1 June and 31 May to 28 June.
// In the other two rows both months start on the same weekday and the first days match; the 31st
// of July is left over, as September has 30 days.
it.each([
  // The days of May before its first Monday are left out, and so is the end of June.
  ['2026-05-01', '2026-06-01', 28, ['2026-05-04', '2026-06-01'], ['2026-05-31', '2026-06-28']],
  ['2026-02-01', '2026-03-01', 28, ['2026-02-01', '2026-03-01'], ['2026-02-28', '2026-03-28']],
  ['2026-07-01', '2027-09-01', 30, ['2026-07-01', '2027-09-01'], ['2026-07-30', '2027-09-30']],
])('%s is the template of %s for %i days', (template, month, count, first, last) => {
  const days = [...templateDays(template, month)];
  expect([days.length, days[0], days.at(-1)]).toEqual([count, first, last]);
});

/**
 * Named after its first day, so that a test can compare names. It ends on the 28th, a day that
 * each month has; `values` come last and win.
 */
const plan = (id: number, start_date: string, values: object = {}) => ({
  ...{ id, owner_id: ME, name: start_date, start_date, end_date: `${start_date.slice(0, 7)}-28`, ...values },
});

// At 22:30 UTC it is 00:30 on 1 June in Budapest: June to August can be planned, and templates
// must end on 1 March or later. An hour earlier it is still May, which brings in the plan of
// February.
it.each([
  // Already June for the user.
  ['2026-05-31T22:30:00Z', ['2026-06-01', '2026-08-01'], ['2026-07-01', '2026-05-01', '2026-03-01']],
  ['2026-05-31T21:30:00Z', ['2026-06-01'], ['2026-07-01', '2026-05-01', '2026-03-01', '2026-02-01']],
])('at %s the months without a plan can be planned, from the plans of late', async (now, months, templates) => {
  vi.spyOn(clock, 'now').mockReturnValue(Date.parse(now));
  // July has a plan and is not offered. The deleted plan of August and the June plan of someone
  // else must not block their months.
  await keepHere(app, 'visit_plans', [
    ...['2026-01-01', '2026-02-01', '2026-03-01', '2026-05-01', '2026-07-01'].map((day, id) => plan(id + 1, day)),
    plan(8, '2026-08-01', { deleted_at: GONE }),
    plan(9, '2026-06-01', { owner_id: 1 }),
  ]);
  const choices = await app.get(MonthPlanService).choices();
  expect([choices.months, choices.templates.map(({ name }) => name)]).toEqual([months, templates]);
});

it('makes a plan with the visits of an earlier one on the same weekdays, once', async () => {
  vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2026, 4, 20));
  const template = { ...plan(1, '2026-05-01'), uuid: 'may' };
  await keepHere(app, 'visit_plans', [template]);
  await keepHere(app, 'accounts', [
    { id: 1, owner_id: ME, name: 'One', primary_address: 'Market 1', engagement_target: 1 },
    { id: 2, owner_id: ME, name: 'Two' },
  ]);
  // Three of the six are taken over. The fourth is deleted, the fifth has an account that is not
  // on the device, and the sixth is on a Friday before the first Monday of May.
  const visits = [
    { id: 1, account_id: 1, sort_order: 5, status_id: VisitStatus.COMPLETED, start: '2026-05-04 10:00:00' },
    { id: 2, account_id: 2, sort_order: 2, start: '2026-05-04 08:00:00' },
    // Late on the fifth, for the user.
    { id: 3, account_id: 2, sort_order: 0, start: '2026-05-05 21:30:00' },
    { id: 4, account_id: 2, sort_order: 1, start: '2026-05-04 08:00:00', deleted_at: GONE },
    { id: 5, account_id: 99, sort_order: 3, start: '2026-05-04 08:00:00' },
    { id: 6, account_id: 1, sort_order: 0, start: '2026-05-01 08:00:00' },
  ];
  // The start of a visit is kept in its calendar event, so each entry is split into two rows, tied
  // by the uuid of the visit.
  await keepHere(app, 'visits', visits.map(({ start: _, ...visit }) => ({ ...visit, visit_plan_uuid: 'may' }))); // prettier-ignore
  await keepHere(app, 'calendar_events', visits.map(({ id, start }) => ({ id, eventable_uuid: `visits-${id}`, start, end: start }))); // prettier-ignore

  const plans = app.get(MonthPlanService);
  const [earlier] = (await plans.choices()).templates;
  const june = (await plans.create('2026-06-01', earlier))!;
  expect(june).toMatchObject({
    ...{ name: 'Jun 2026', start_date: '2026-06-01', end_date: '2026-06-30', month: 6, year: 2026, owner_id: ME },
    ...{ number_total_visits: 3, number_planned_visits: 1, total_days_planned: 2 },
  });
  // The visits of a day, each as a flat list that can be compared at a glance.
  const on = async (date: string) =>
    (await app.get(StoreVisitService).findLocalDayByVisitPlan({ visitPlan: june, date })).map((visit) => [
      ...[visit.account_name, visit.sort_order, visit.status_id, visit.location],
      ...[visit.calendar_event_start, visit.calendar_event_end],
    ]);
  // The whole of 1 June in Budapest, from midnight to midnight, written in UTC.
  const day = ['2026-05-31 22:00:00', '2026-06-01 22:00:00'];
  // The places 2 and 5 become 0 and 1, and the completed visit starts again as a draft.
  expect(await on('2026-06-01')).toEqual([
    ['Two', 0, VisitStatus.DRAFT, 'addStoresTALU.noMainAddress', ...day],
    ['One', 1, VisitStatus.DRAFT, 'Market 1', ...day],
  ]);
  // 21:30 UTC on 5 May is 23:30 for the user, still that Tuesday, so the visit comes to Tuesday 2
  // June.
  expect((await on('2026-06-02')).map(([name]) => name)).toEqual(['Two']);

  // A second plan is refused also without a template, and June still has one.
  expect(await plans.create('2026-06-01')).toBeNull();
  expect(await app.get(VisitPlanService).findLocalP({ month: 6 })).toHaveLength(1);
});
