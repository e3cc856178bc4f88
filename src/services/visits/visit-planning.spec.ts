import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { DateTimeHelper } from '../../core/date-time-helper';
import { Account } from '../../database/entities/accounts/account';
import { VisitStatus } from '../../database/entities/visits/visit';
import { VisitPlan, VisitPlanStatus } from '../../database/entities/visits/visit-plan';
import { modelType } from '../system/model-type';
import { StoreCalendarEventService } from './store-calendar-event.service';
import { createTimeList, initTimeObjects, setEndTime, setStartTime } from './time-slots';
import { countEngagementVisits } from './visit-plan-figures';
import { VisitPlanService } from './visit-plan.service';
import { VisitService } from './visit.service';

const ME = 1004;
const GONE = '2024-05-02 00:00:00';

let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('rep.quorvane');
  DateTimeHelper.setDefaultTimezone('Africa/Johannesburg');
});
afterEach(async () => {
  DateTimeHelper.setDefaultTimezone(null);
  vi.restoreAllMocks();
  await device.end();
});

describe('the times of a visit', () => {
  const list = createTimeList();
  const at = (value: string) => list.find((slot) => slot.value === value)!;
  const none = {};

  it('are chosen among half hours', () => {
    expect([list.length, list[0], list[11], list[30]]).toEqual([
      31,
      { value: '7:00', int: 0 },
      { value: '12:30', int: 11 },
      { value: '22:00', int: 30 },
    ]);
  });

  it.each([
    ['7:00', '8:00'],
    ['21:30', '22:00'],
    ['22:00', '22:00'],
  ])('a start at %s ends at %s', (start, end) => {
    const times = { startTimeObj: at(start), timeArray: list, endTimeObj: none };
    expect(setEndTime(times).endTimeObj).toBe(at(end));
  });

  it('an end without a start brings one', () => {
    const times = { startTimeObj: none, timeArray: list, endTimeObj: at('10:00') };
    expect(setStartTime(times).startTimeObj).toBe(at('10:00'));
    expect(setStartTime({ ...times, startTimeObj: at('9:00') }).startTimeObj).toBe(at('9:00'));
    expect(setEndTime(times).endTimeObj).toBe(at('10:00'));
  });

  it('are shown as the user has them, with a slot where there is one', () => {
    const given = { timeArray: list, startTimeObj: none, endTimeObj: none };
    const stored = { startUtcSqlDate: '2024-05-06 05:15:00', endUtcSqlDate: '2024-05-06 06:30:00' };
    expect(initTimeObjects({ ...given, ...stored })).toEqual({
      startLocalHour: '7:15',
      startTimeObj: none,
      endLocalHour: '8:30',
      endTimeObj: at('8:30'),
    });
    expect(initTimeObjects(given)).toMatchObject({ startLocalHour: '00:00', startTimeObj: none });
  });
});

describe('a new visit', () => {
  const account = new Account({ id: 5, name: 'Painter', name2: 'Breda', primary_address: 'Market 1' });
  const day = { start: '2024-05-01 22:00:00', end: '2024-05-02 22:00:00', is_all_day_event: 1 };
  const noon = { start: '2024-05-02 10:00:00', end: '2024-05-02 10:00:00', is_all_day_event: 1 };
  const morning = { start: '2024-05-02 07:00:00', end: '2024-05-02 08:00:00', is_all_day_event: 0 };
  const at = (from: string, to: string) => ({
    startLocalSqlDateTimeString: `2024-05-02 ${from}:00`,
    endLocalSqlDateTimeString: `2024-05-02 ${to}:00`,
  });

  it.each([
    ['00:00', '00:00', noon],
    ['9:00', '10:00', morning],
    ['00:00', '10:00', { ...morning, start: '2024-05-01 22:00:00' }],
  ])('from %s to %s', async (from, to, times) => {
    const events = app.get(StoreCalendarEventService);
    const { calendarEvent } = await events.createAdHocVisitEvent({ account, ...at(from, to) });
    expect(calendarEvent).toMatchObject(times);
  });

  it('of a plan is a draft for the whole day, one outside it takes place', async () => {
    const events = app.get(StoreCalendarEventService);
    const planned = { account, visitPlanUuid: 'p', syncToO365: true, order: 2 };
    const { visit, calendarEvent } = await events.createVisitPlanEvent({ ...planned, date: '2024-05-02' });
    expect(visit).toMatchObject({
      owner_id: ME,
      account_id: 5,
      visit_plan_uuid: 'p',
      status_id: VisitStatus.DRAFT,
      sync_to_o365: 1,
      sort_order: 2,
      location: 'Market 1',
    });
    const ofVisit = { eventable_type: modelType('Visit'), eventable_uuid: visit.uuid };
    expect(calendarEvent).toMatchObject({ ...ofVisit, ...day, subject: 'Painter Breda', location: 'Market 1' });

    const adHoc = { account: new Account({ id: 6, name: 'Jobber' }), isAdHoc: true, activityTypes: [3, 7] };
    const attendees = [{ attendable_type: modelType('User'), attendable_id: ME }];
    const whole = await events.createAdHocVisitEvent({ ...adHoc, ...at('9:00', '10:00'), subject: 'Talk', attendees });
    expect(whole).toMatchObject({
      visit: { status_id: VisitStatus.PLANNED, activity_type_ids: '[3,7]', location: 'addStoresTALU.noMainAddress' },
      calendarEvent: { subject: 'Talk' },
      attendees: [{ targetable_uuid: whole.visit.uuid, attendable_id: ME }],
    });
  });

  it('is saved whole or not at all', async () => {
    const half = { visit: {}, calendarEvent: { start: GONE }, attendees: [{ attendable_id: 'nobody' }] };
    const beside = [{ type: VisitPlan, records: [{ name: 'May' }] }];
    await expect(app.get(VisitService).saveWholeVisits([half], beside)).rejects.toThrow();
    for (const table of ['visits', 'calendar_events', 'attendees', 'visit_plans']) {
      expect(await localTable(app, table).count(null)).toBe(0);
    }
  });
});

it.each([
  { visits: [], target: 2, count: 0 },
  { visits: [5], target: 2, count: 1 },
  { visits: [5, 5, 5, 5, 5, 6], target: 3, count: 3 },
  { visits: [5], target: null, count: 0 },
])('visits to the accounts $visits count $count times with a target of $target', ({ visits, target, count }) => {
  expect(countEngagementVisits(visits, [{ id: 5, engagement_target: target }])).toBe(count);
});

describe('a plan', () => {
  const plan = { id: 7, uuid: 'p', owner_id: ME, month: 12, year: 2024, end_date: '2024-12-31' };

  beforeEach(() => keepHere(app, 'visit_plans', [plan]));

  it('counts what it holds: nothing deleted, but also visits at accounts that are gone or went to a colleague', async () => {
    const mine = { owner_id: ME, is_prospect: 0 };
    await keepHere(app, 'accounts', [
      { ...mine, id: 1, engagement_target: 2 },
      { ...mine, id: 2, engagement_target: 3 },
      { ...mine, id: 3, is_prospect: 1 },
      { ...mine, id: 4, engagement_target: 5, is_prospect: 1, deleted_at: GONE },
      { owner_id: 1, id: 5, engagement_target: 5 },
    ]);
    const planned = [1, 1, 1, 2, 3, 4, 99].map((account_id) => ({ account_id }));
    const rows = [...planned, { account_id: 2, deleted_at: GONE }].map((row, i) => ({
      id: i + 1,
      visit_plan_uuid: 'p',
      ...row,
    }));
    await keepHere(app, 'visits', rows);
    // The first two are on one day of the user, although not on one in UTC.
    const starts = ['2024-12-01 22:30:00', '2024-12-02 12:00:00', '2024-12-02 22:00:00'];
    await keepHere(
      app,
      'calendar_events',
      rows.map(({ id }) => ({ id, eventable_uuid: `visits-${id}`, start: starts[id - 1] ?? starts[2] })),
    );
    const plans = app.get(VisitPlanService);
    const saved = await plans.updateVisitPlanWithVisitsInfo((await plans.findOneLocalP({ uuid: 'p' }))!);
    expect(saved).toMatchObject({
      number_total_visits: 7,
      number_planned_visits: 3,
      number_engagement_strategy_visits: 5,
      number_accounts: 3,
      number_prospect_accounts: 1,
      number_prospect_visits: 1,
      number_planned_accounts: 3,
      number_fully_planned_accounts: 1,
      total_days_planned: 2,
    });
    expect(await plans.unsentUuids()).toEqual(['p']);
    const ofCreator = { ...saved, owner_id: null, created_by_id: ME } as unknown as typeof saved;
    expect(await plans.countNumberOfEngagementVisitsByPlan(ofCreator)).toBe(3);
    expect(await plans.countVisits(['p', 'unknown'])).toEqual(new Map([['p', 7]]));
  });

  it('is sent without its status, and takes that of the back end', async () => {
    backend.data.insert('visit_plans', { uuid: 'p', owner_id: ME, approval_status_id: VisitPlanStatus.DRAFT });
    const bodies: unknown[] = [];
    const { fetch } = backend;
    backend.fetch = async (request) => {
      if (request.method === 'PATCH') bodies.push(await request.clone().json());
      return fetch(request);
    };
    const plans = app.get(VisitPlanService);
    for (const send of [() => plans.push('p'), () => plans.synchronizeP()]) {
      await plans.upsertLocalP({
        uuid: 'p',
        approval_status_id: VisitPlanStatus.IN_APPROVAL,
        notes: `${bodies.length}`,
      });
      await send();
      expect(await plans.findOneLocalP({ uuid: 'p' })).toMatchObject({ approval_status_id: VisitPlanStatus.DRAFT });
    }
    expect(bodies).toHaveLength(2);
    for (const body of bodies) expect(body).not.toHaveProperty('approval_status_id');
  });

  it.each([
    // The others wait until the deletion of their visits was sent.
    ['deleteP', [1, 3]],
    ['deleteVisitPlanAndRelatedData', [3]],
  ] as const)('goes with its visits by %s', async (name, attendees) => {
    const visits = [1, 2].map((id) => ({ id, visit_plan_uuid: 'p' }));
    await keepHere(app, 'visits', [...visits, { id: 3 }]);
    await keepHere(app, 'attendees', [
      { id: 1, targetable_uuid: 'visits-1', targetable_type: modelType('Visit') },
      { id: 3, targetable_uuid: 'visits-3', targetable_type: modelType('Visit') },
    ]);
    const plans = app.get(VisitPlanService);
    await plans[name]((await plans.findOneLocalP({ uuid: 'p' }))!);
    const live = async (table: string) =>
      (await localTable(app, table).find({ deleted_at: null })).map((row) => Reflect.get(row, 'id'));
    expect([await live('visit_plans'), await live('visits'), await live('attendees')]).toEqual([[], [3], attendees]);
  });

  it('is measured by the back end', async () => {
    const figures = await app.get(VisitPlanService).getDashboardData();
    expect(figures).toContainEqual(expect.objectContaining({ user_id: ME, number_completed_visits_today: 0 }));
    backend.faults.add({ kind: 503 });
    await expect(app.get(VisitPlanService).getDashboardData()).rejects.toMatchObject({ status: 503 });
  });
});
