/*
 * Checks how stores are put on the days of a plan, by hand or from a weekly template, and that a
 * failed load changes nothing. Each test starts with four local stores, of which store 2 alone has
 * an address. Changes go through `StorePlanningService`, and the results are read back through
 * `StoreVisitService`, so the tests see what was really stored.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { DatabaseService } from '../../database/database.service';
import { Account } from '../../database/entities/accounts/account';
import { VisitPlan } from '../../database/entities/visits/visit-plan';
import { StorePlanningService } from './store-planning.service';
import { StoreVisitService } from './store-visit.service';

/**
 * Runs from a Wednesday to a Sunday, so its first Monday is 30 December 2024, and it crosses the
 * turn of the year twice.
 */
const PLAN = new VisitPlan({ uuid: 'plan', start_date: '2024-12-25', end_date: '2026-01-11' });
const [MONDAY, SATURDAY] = [1, 6];
/**
 * All seven weekdays, with an empty list where no stores are given. `weekOf` answers in the same
 * shape, so the two can be compared whole.
 */
const week = (stores: Record<number, number[]>) =>
  [1, 2, 3, 4, 5, 6, 7].map((weekday) => ({ weekday, account_ids: stores[weekday] ?? [] }));

let device: Device;
let app: Injector;
let planning: StorePlanningService;

beforeEach(async () => {
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('stores.quorvane');
  await keepHere(app, 'accounts', [1, 2, 3, 4].map((id) => ({ id, name: `Store ${id}` }))); // prettier-ignore
  await keepHere(app, 'addresses', [{ account_id: 2, main_address: 1, address: 'Market 2' }]);
  planning = app.get(StorePlanningService);
});
afterEach(() => device.end());

const stores = (...ids: number[]) => ids.map((id) => new Account({ id, name: `Store ${id}` }));
const visitsOn = (day: string) => app.get(StoreVisitService).findLocalByVisitPlan(PLAN, day);
const storesOn = async (day: string) => (await visitsOn(day)).map(({ account_id }) => account_id);

it('puts new stores after those of the day, and keeps an order that the user gives', async () => {
  await planning.add(PLAN, '2024-12-30', stores(3, 1));
  // Turns 3, 1 into 1, 3. The stores added next must follow as 4, 2, in the order given and not by
  // id.
  await planning.order((await visitsOn('2024-12-30')).reverse());
  await planning.add(PLAN, '2024-12-30', stores(4, 2));
  expect(await storesOn('2024-12-30')).toEqual([1, 3, 4, 2]);
  expect(await storesOn('2024-12-31')).toEqual([]);
});

it('fills the days of a plan of more than a year from a template, and gives a week back as one', async () => {
  const planned = '2024-12-30';
  await keepHere(app, 'visits', [{ uuid: 'known there', account_id: 4, visit_plan_uuid: 'plan' }]);
  await keepHere(app, 'calendar_events', [{ eventable_uuid: 'known there', start: `${planned} 12:00:00` }]);
  // A Tuesday, for which the template has no stores: loading must empty this day too.
  await planning.add(PLAN, '2024-12-31', stores(4));
  const template = week({ [MONDAY]: [3, 2], [SATURDAY]: [1] });
  expect(await planning.load(PLAN, template, { from: PLAN.start_date!, to: PLAN.end_date! })).toBe(true);

  // The first Monday of the plan, one in a week that spans two years, and the last.
  for (const monday of [planned, '2025-12-29', '2026-01-05']) expect(await storesOn(monday)).toEqual([3, 2]);
  expect([await storesOn('2024-12-31'), await storesOn('2026-01-10')]).toEqual([[], [1]]);
  // The second visit of the day is that of store 2, the one with an address.
  expect((await visitsOn(planned))[1]).toMatchObject({
    calendar_event_location: 'Market 2',
    calendar_event_end: `${planned} 13:00:00`,
  });
  // Marked, so that its deletion can be sent.
  const [deleted] = await localTable(app, 'visits').find({ uuid: 'known there' });
  expect(deleted).toMatchObject({ deleted_at: expect.any(String) });

  // Monday 5 to Sunday 11 January, the last week of the plan, in the order of the template's
  // weekdays.
  const days = [5, 6, 7, 8, 9, 10, 11].map((day) => `2026-01-${String(day).padStart(2, '0')}`);
  expect(await planning.weekOf(PLAN, days)).toEqual(template);
});

it('leaves the plan as it was when a store of the template is gone, or when it cannot be saved', async () => {
  await planning.add(PLAN, '2024-12-30', stores(4));
  const range = { from: '2024-12-30', to: '2025-01-05' };
  // No account 99 is stored, so the whole load is refused, store 1 included.
  expect(await planning.load(PLAN, week({ [MONDAY]: [1, 99] }), range)).toBe(false);
  // An index that no visit can pass stands for any failure in the middle.
  await app.get(DatabaseService).run([{ sql: 'CREATE UNIQUE INDEX one_event ON calendar_events(start)' }]);
  await expect(planning.load(PLAN, week({ [MONDAY]: [1, 2] }), range)).rejects.toThrow();
  // Store 4 would be missing if the old visits were deleted apart from the saving of the new ones.
  expect(await storesOn('2024-12-30')).toEqual([4]);
});
