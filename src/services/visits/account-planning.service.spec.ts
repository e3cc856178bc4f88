/*
 * Fills the local tables of one device with accounts, visits, their times and sales plans, then
 * compares the complete answers of `AccountPlanningService`. The rows sit on the edges of its
 * queries: deleted, cancelled, of another plan or year, or close to midnight.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { DateTimeHelper } from '../../core/date-time-helper';
import { VisitPlan } from '../../database/entities/visits/visit-plan';
import { VisitStatus } from '../../database/entities/visits/visit';
import { AccountPlanningService } from './account-planning.service';

const GONE = '2026-05-02 00:00:00';
const PLAN = new VisitPlan({ uuid: 'july', month: 7, year: 2026 });

let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }));
});
afterEach(async () => {
  // The zone is set on the helper and not on the device, so it would outlast the test.
  DateTimeHelper.setDefaultTimezone(null);
  vi.restoreAllMocks();
  await device.end();
});

it('tells of many accounts when they were visited, and what the plan holds for them', async () => {
  const app = await device.logIn('rep.sfa');
  // Budapest is two hours ahead of UTC in summer, so 6 July begins there at 22:00 UTC on 5 July.
  DateTimeHelper.setDefaultTimezone('Europe/Budapest');
  const { COMPLETED, PLANNED, DRAFT, CANCELED } = VisitStatus;
  await keepHere(app, 'accounts', [1, 2, 3, 4].map((id) => ({ id, engagement_target: 2 }))); // prettier-ignore
  const planned = { visit_plan_uuid: 'july', status_id: DRAFT };
  const visits = [
    // Ended on the next day for the user.
    { account_id: 1, status_id: COMPLETED, end: '2026-05-10 10:00:00', checkout_datetime: '2026-05-10 22:30:00' },
    { account_id: 1, status_id: COMPLETED, end: '2026-05-20 10:00:00', checkout_datetime: '0000-00-00 00:00:00' },
    { account_id: 1, status_id: CANCELED, end: '2026-06-10 10:00:00' },
    { account_id: 2, ...planned, end: '2026-07-06 10:00:00' },
    { account_id: 2, ...planned, end: '2026-07-05 22:00:00' },
    { account_id: 2, ...planned, end: '2026-07-08 10:00:00', deleted_at: GONE },
    { account_id: 3, ...planned, end: '2026-07-05 21:00:00' },
    { account_id: 3, status_id: PLANNED, visit_plan_uuid: 'june', end: '2026-06-30 10:00:00' },
  ].map((visit, place) => ({ id: place + 1, ...visit }));
  // `end` belongs to the event, so it is taken off the visit; the two are joined by the visit's
  // uuid.
  await keepHere(app, 'visits', visits.map(({ end: _, ...visit }) => visit)); // prettier-ignore
  await keepHere(app, 'calendar_events', visits.map(({ id, end }) => ({ id, eventable_uuid: `visits-${id}`, start: end, end }))); // prettier-ignore
  const july = { account_id: 2, month: 3500007, year: 2026, total_value: 10 };
  // The first two add up to 12.5; the deleted one and that of 2025 do not count.
  await keepHere(app, 'assortment_plans', [
    { id: 1, ...july },
    { id: 2, ...july, total_value: 2.5 },
    { id: 3, ...july, deleted_at: GONE },
    { id: 4, ...july, year: 2025 },
  ]);

  const planning = app.get(AccountPlanningService);
  // Account 4 has no rows but still gets an entry with zeros. `toEqual` passes over undefined
  // fields, so days that are unknown are left out here.
  expect(Object.fromEntries(await planning.of([1, 2, 3, 4], PLAN))).toEqual({
    1: { visits: 0, visitedUntil: '2026-05-20', lastVisit: '2026-05-11', salesPlan: 0 },
    2: { visits: 2, salesPlan: 12.5 },
    3: { visits: 1, visitedUntil: '2026-06-30', salesPlan: 0 },
    4: { visits: 0, salesPlan: 0 },
  });
  const found = await Promise.all([
    planning.plannedAccounts(PLAN),
    planning.plannedAccounts(PLAN, '2026-07-06'),
    planning.fullyPlannedAccounts(PLAN),
    planning.accountsVisitedAfter('2026-05-20'),
    planning.accountsVisitedAfter('2026-05-19'),
  ]);
  // On 6 July account 2 counts with its visit at exactly 22:00 UTC, and account 3, at 21:00, does
  // not. Two visits meet the target of 2. "After" is strict: account 1, last visited on 20 May, is
  // found after the 19th but not after the 20th.
  expect(found.map((ids) => ids.sort())).toEqual([[2, 3], [2], [2], [3], [1, 3]]);
});
