import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { clock } from '../../core/clock';
import { DateTimeHelper } from '../../core/date-time-helper';
import { UtilityService } from '../../core/utility.service';
import { VisitStatus, type Visit } from '../../database/entities/visits/visit';
import { VisitPlanStatus, type VisitPlan } from '../../database/entities/visits/visit-plan';
import { CalendarEventService } from './calendar-event.service';
import { StoreVisitService } from './store-visit.service';
import { LIVE_EVENT } from './visit-joins';
import { VisitRepairs } from './visit-repairs.service';
import { VisitLists } from './visit-lists.service';
import { VisitService } from './visit.service';

const { PLANNED, IN_PROGRESS, COMPLETED, CANCELED, DRAFT } = VisitStatus;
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

/** Visits named by their uuids, each with a time. */
async function visits(rows: Record<string, Record<string, unknown>>): Promise<void> {
  const list = Object.entries(rows).map(([uuid, { start, end = start, allDay = 0, ...row }], i) => {
    const visit = { uuid, id: i + 1, owner_id: ME, status_id: PLANNED, ...row };
    return { visit, event: start && { id: i + 1, eventable_uuid: uuid, start, end, is_all_day_event: allDay } };
  });
  await keepHere(app, 'visits', list.map(({ visit }) => visit)); // prettier-ignore
  await keepHere(app, 'calendar_events', list.flatMap(({ event }) => event || []) as Record<string, unknown>[]); // prettier-ignore
}
const names = (found: Visit[]) => found.map(({ uuid }) => uuid);

describe('the calendar', () => {
  it('shows the days of the user with all that reaches into them, and a schedule as it is stored', async () => {
    await visits({
      before: { start: '2024-04-30 20:00:00', end: '2024-04-30 22:00:00' },
      overnight: { start: '2024-04-30 20:00:00', end: '2024-04-30 22:00:01' },
      fair: { start: '2024-04-01 08:00:00', end: '2024-06-30 16:00:00' },
      first: { start: '2024-04-30 22:00:00' },
      last: { start: '2024-05-31 21:59:59' },
      after: { start: '2024-05-31 22:00:00' },
      deleted: { start: '2024-05-10 08:00:00', deleted_at: GONE },
      timeless: {},
    });
    const shown = await app.get(VisitLists).findCalendarVisits('2024-05-01', '2024-05-31');
    expect(shown.map(({ uuid }) => uuid)).toEqual(['fair', 'overnight', 'first', 'last']);
    const stored = await app.get(VisitLists).getVisitSchedule('2024-05-01 00:00:00', '2024-05-31 23:59:59');
    expect(stored.map(({ uuid }) => uuid).sort()).toEqual(['after', 'last']);
  });

  it('shows the user what he has to do on a day or in its month', async () => {
    await keepHere(app, 'accounts', [{ id: 5, name: 'Painter' }]);
    await keepHere(app, 'contacts', [1, 2].map((id) => ({ id, account_id: 5, account_main_contact: 1 }))); // prettier-ignore
    await visits({
      late: { start: '2024-05-06 21:59:59', account_id: 5 },
      early: { start: '2024-05-05 22:00:00' },
      next: { start: '2024-05-06 22:00:00' },
      last: { start: '2024-05-31 21:59:58' },
      foreign: { start: '2024-05-06 08:00:00', owner_id: 1 },
      canceled: { start: '2024-05-06 08:00:00', status_id: CANCELED },
      draft: { start: '2024-05-06 08:00:00', status_id: DRAFT },
    });
    const moved = { id: 99, eventable_uuid: 'next', start: '2024-05-06 08:00:00', deleted_at: GONE };
    await keepHere(app, 'calendar_events', [moved]);
    const agenda = (period?: 'month') => app.get(VisitLists).findSfaPeriodAgenda({ date: '2024-05-06', period });
    const day = await agenda();
    expect(names(day)).toEqual(['early', 'late']);
    expect(day[1]).toMatchObject({ account_name: 'Painter', calendar_event_start: '2024-05-06 21:59:59' });
    expect(names(await agenda('month'))).toEqual(['early', 'late', 'next', 'last']);
  });
});

it('keeps the account of a visit that was begun before it went to a colleague', async () => {
  await keepHere(app, 'accounts', [{ id: 5, name: 'Painter', deleted_at: GONE }]);
  const at = { start: '2024-05-06 08:00:00', account_id: 5 };
  await visits({
    completed: { ...at, status_id: COMPLETED },
    open: { ...at, status_id: IN_PROGRESS },
    planned: { ...at, status_id: PLANNED },
  });
  const agenda = await app.get(VisitLists).findSfaPeriodAgenda({ date: '2024-05-06' });
  const accounts = agenda.map((visit) => [visit.uuid, Reflect.get(visit, 'account_name') ?? null]);
  expect(Object.fromEntries(accounts)).toEqual({ completed: 'Painter', open: 'Painter', planned: null });
});

it('begins a day with what takes all of it, in the order in which the user planned it', async () => {
  const [midnight, noon] = ['2024-05-05 22:00:00', '2024-05-06 10:00:00'];
  await visits({
    morning: { start: '2024-05-06 07:00:00' },
    third: { start: midnight, allDay: 1, sort_order: 2 },
    first: { start: noon, allDay: 1, sort_order: 0 },
    second: { start: midnight, allDay: 1, sort_order: 1 },
  });
  const agenda = await app.get(VisitLists).findSfaPeriodAgenda({ date: '2024-05-06' });
  expect(names(agenda)).toEqual(['first', 'second', 'third', 'morning']);
});

it('a visit has the time that still holds, not one that was deleted', async () => {
  const event = { eventable_uuid: 'moved' };
  await keepHere(app, 'visits', [{ uuid: 'moved', id: 1 }]);
  await keepHere(app, 'calendar_events', [
    { ...event, id: 1, subject: 'Before', deleted_at: GONE },
    { ...event, id: 2, subject: 'Now' },
  ]);
  const visit = await app.get(VisitService).findOneLocalP({ uuid: 'moved', deleted_at: null }, [LIVE_EVENT]);
  expect(visit!.calendar_event_subject).toBe('Now');
});

it('finds the last visit of an account that was really ended', async () => {
  const done = { account_id: 5, status_id: COMPLETED };
  await visits({
    older: { ...done, checkout_datetime: '2024-05-01 10:00:00' },
    newer: { ...done, checkout_datetime: '2024-05-03 10:00:00', start: '2024-05-03 09:00:00' },
    zero: { ...done, checkout_datetime: '0000-00-00 00:00:00' },
    never: { ...done, checkout_datetime: 'N/A' },
    open: { account_id: 5, checkout_datetime: '2024-05-09 10:00:00' },
  });
  expect(await app.get(VisitLists).findLatestByAccount(5)).toMatchObject({
    uuid: 'newer',
    calendar_event_start: '2024-05-03 09:00:00',
  });
  expect(await app.get(VisitLists).findLatestByAccount(6)).toBeNull();
  expect([...(await app.get(VisitLists).findLatestDays([5, 6]))]).toEqual([[5, '2024-05-03']]);
});

it.each([
  ['2024-05-06 00:00:00', '2024-05-06 10:00:00'],
  ['2024-05-05 23:59:59', '2024-05-05 23:59:59'],
  [null, '2024-05-06 10:00:00'],
])('a check-in at 10:00 closes a visit begun at %s at %s', async (checkin_datetime, closed) => {
  const current = { status_id: IN_PROGRESS, checkin_datetime };
  await visits({
    other: current,
    foreign: { ...current, owner_id: 1 },
    deleted: { ...current, deleted_at: GONE },
    planned: { ...current, status_id: PLANNED },
    this: { ...current, checkin_datetime: '2024-05-06 10:00:00' },
  });
  const service = app.get(VisitService);
  const changed = await app
    .get(VisitRepairs)
    .completePreviousCheckedInVisits((await service.findOneLocalP({ uuid: 'this' }))!);
  const automatic = { status_id: COMPLETED, checked_out_automatically: 1 };
  expect(changed).toMatchObject([{ uuid: 'other', checkout_datetime: closed, ...automatic }]);
  expect(await service.unsentUuids()).toEqual(['other']);
});

it('a check-in leaves the check-out of a visit that was reopened, or that was ended on another device', async () => {
  const here = { status_id: IN_PROGRESS, checkin_datetime: '2024-05-06 08:00:00' };
  const checkOut = { checkout_datetime: '2024-05-06 10:00:00', checkout_latitude: '51.5', visit_notes: 'Sold two' };
  await visits({
    reopened: { ...here, ...checkOut },
    old: { ...here, start: '2024-05-06 08:00:00' },
    this: { ...here, checkin_datetime: '2024-05-06 15:00:00' },
  });
  backend.data.insert('visits', {
    ...{ ...here, uuid: 'old', owner_id: ME, ...checkOut, activity_type_ids: [360001] },
    status_id: COMPLETED,
  });
  const service = app.get(VisitService);
  await app.get(VisitRepairs).completePreviousCheckedInVisits((await service.findOneLocalP({ uuid: 'this' }))!);
  const kept = { ...checkOut, status_id: COMPLETED, checked_out_automatically: 0 };
  expect(await service.findOneLocalP({ uuid: 'reopened' })).toMatchObject(kept);

  await service.push('old');
  expect(backend.data.row('visits', 'old')).toMatchObject({ ...kept, activity_type_ids: [360001] });
  expect(await service.findOneLocalP({ uuid: 'old' })).toMatchObject(kept);
});

it('drafts of approved plans become planned, also where the plan was only known by its uuid', async () => {
  const { APPROVED } = VisitPlanStatus;
  await keepHere(app, 'visit_plans', [
    { uuid: 'approved', id: 7, approval_status_id: APPROVED },
    { uuid: 'draft', id: 8, approval_status_id: VisitPlanStatus.DRAFT },
    { uuid: 'new', id: null, approval_status_id: APPROVED },
  ]);
  const draft = { status_id: DRAFT };
  await visits({
    linked: { ...draft, visit_plan_uuid: 'approved' },
    known: { ...draft, visit_plan_uuid: 'approved', visit_plan_id: 7 },
    done: { status_id: COMPLETED, visit_plan_uuid: 'approved', visit_plan_id: 7 },
    waiting: { ...draft, visit_plan_uuid: 'draft' },
    early: { ...draft, visit_plan_uuid: 'new' },
    unsent: { ...draft, visit_plan_uuid: 'draft', updated_at: '2024-05-01 10:00:01' },
  });
  const service = app.get(StoreVisitService);
  const changed = await app.get(VisitRepairs).updateIncorrectDraftVisitsStatus();
  expect(changed.map((visit) => [visit.uuid, visit.status_id, visit.visit_plan_id])).toEqual([
    ['known', PLANNED, 7],
    ['linked', PLANNED, 7],
    ['waiting', DRAFT, 8],
  ]);
  expect((await service.unsentUuids()).sort()).toEqual(['known', 'linked', 'unsent', 'waiting']);
  expect(await app.get(VisitRepairs).updateIncorrectDraftVisitsStatus()).toEqual([]);
});

it('what was begun or called off outlasts that others plan it later, and nobody hears of a repair that gave way', async () => {
  const toasts = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
  await keepHere(app, 'visit_plans', [{ uuid: 'plan', id: 7, approval_status_id: VisitPlanStatus.APPROVED }]);
  const draft = { status_id: DRAFT, visit_plan_uuid: 'plan', visit_plan_id: 7 };
  await visits({ begun: draft, calledOff: { ...draft, status_id: PLANNED }, begunThere: draft });
  await app.get(VisitRepairs).updateIncorrectDraftVisitsStatus();
  const service = app.get(VisitService);
  await service.upsertLocalP({ uuid: 'begun', status_id: IN_PROGRESS });
  await service.upsertLocalP({ uuid: 'calledOff', status_id: CANCELED });

  const there = { ...draft, owner_id: ME, updated_at: '2999-01-01 00:00:00' };
  backend.data.load('visits', [
    { ...there, uuid: 'begun', id: 1, status_id: PLANNED },
    { ...there, uuid: 'calledOff', id: 2, status_id: DRAFT },
    { ...there, uuid: 'begunThere', id: 3, status_id: IN_PROGRESS },
  ]);
  const uuids = ['begun', 'calledOff', 'begunThere'];
  await service.readAgain(uuids);
  const here = await Promise.all(uuids.map((uuid) => service.findOneLocalP({ uuid })));
  expect(here.map((visit) => visit!.status_id)).toEqual([IN_PROGRESS, CANCELED, IN_PROGRESS]);
  expect(toasts).not.toHaveBeenCalled();
});

it('a visit that never left is deleted with all its parts, any other is only marked', async () => {
  const service = app.get(VisitService);
  const whole = (uuid: string) => ({
    visit: { uuid },
    calendarEvent: { start: GONE, end: GONE },
    attendees: [{ attendable_id: ME }],
  });
  await service.saveWholeVisits([whole('new'), whole('sent')]);
  await localTable(app, 'visits').save([{ uuid: 'sent', synced_at: GONE, noRefreshUpdateAt: true }]);
  await service.deleteP(await service.findLocalP());
  expect(await service.findLocalP({})).toMatchObject([{ uuid: 'sent', deleted_at: expect.any(String) }]);
  expect(await localTable(app, 'calendar_events').find({})).toMatchObject([{ eventable_uuid: 'sent' }]);
  expect(await localTable(app, 'attendees').find({})).toMatchObject([{ targetable_uuid: 'sent' }]);
});

it('a new download of all visits drops times without a visit, but no edit', async () => {
  await visits({ live: { start: GONE }, deleted: { start: GONE, deleted_at: GONE } });
  await keepHere(app, 'calendar_events', [{ id: 8, eventable_uuid: 'gone' }, { id: 9, eventable_uuid: 'gone' }]); // prettier-ignore
  await localTable(app, 'calendar_events').save([{ uuid: 'calendar_events-9', subject: 'Edited' }]);
  await app.get(CalendarEventService).deleteEventsWithoutVisits();
  const left = (await localTable(app, 'calendar_events').find({})).map((event) => Reflect.get(event, 'id'));
  expect(left.sort()).toEqual([1, 9]);
});

describe('the visits of plans', () => {
  const noon = (day: string) => `${day} 12:00:00`;
  const plan = { uuid: 'p', start_date: '2024-05-06', end_date: '2024-05-12' } as VisitPlan;
  const ofPlan = { visit_plan_uuid: 'p' };

  it('are found by their noon, and by the user’s day', async () => {
    await visits({
      second: { ...ofPlan, start: noon('2024-05-06'), sort_order: 2 },
      first: { ...ofPlan, start: noon('2024-05-06'), sort_order: 1 },
      sunday: { ...ofPlan, start: noon('2024-05-12'), sort_order: 3 },
      tooLate: { ...ofPlan, start: '2024-05-12 12:00:01' },
      tooEarly: { ...ofPlan, start: '2024-05-06 11:59:59' },
      midnight: { ...ofPlan, start: '2024-05-05 22:00:00' },
      dayBefore: { ...ofPlan, start: '2024-05-05 21:59:59' },
      other: { visit_plan_uuid: 'q', start: noon('2024-05-06') },
    });
    const service = app.get(StoreVisitService);
    expect(names(await service.findLocalByVisitPlan(plan))).toEqual(['first', 'second', 'sunday']);
    expect(names(await service.findLocalByVisitPlan(plan, '2024-05-06'))).toEqual(['first', 'second']);
    expect(names(await service.findLocalByVisitPlan(plan, '2024-05-07', '2024-05-12'))).toEqual(['sunday']);
    const day = await service.findLocalDayByVisitPlan({ visitPlan: plan, date: '2024-05-06' });
    expect(names(day).sort()).toEqual(['first', 'midnight', 'second', 'tooEarly']);
  });

  it('are due on a day unless they or their plans are not', async () => {
    await keepHere(app, 'visit_plans', [
      { uuid: 'p', approval_status_id: VisitPlanStatus.APPROVED },
      { uuid: 'rejected', approval_status_id: VisitPlanStatus.REJECTED },
    ]);
    const start = '2024-05-06 23:59:59';
    await visits({
      due: { ...ofPlan, start },
      draft: { ...ofPlan, start, status_id: DRAFT },
      rejected: { start, visit_plan_uuid: 'rejected' },
      elsewhere: { start, visit_plan_uuid: 'unknown' },
      next: { ...ofPlan, start: '2024-05-07 00:00:00' },
    });
    expect(names(await app.get(StoreVisitService).findLocalByDate('2024-05-06'))).toEqual(['due']);
  });

  it('tell how often an account was visited within a year', async () => {
    vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2025, 4, 6));
    const done = { account_id: 5, status_id: COMPLETED };
    await visits({
      recent: { ...done, start: '2024-05-07 00:00:00' },
      old: { ...done, start: '2024-05-05 00:00:00' },
      ahead: { account_id: 5, start: '2025-06-01 00:00:00' },
    });
    expect(await app.get(StoreVisitService).countLatestByAccount(5)).toBe(1);
  });
});
