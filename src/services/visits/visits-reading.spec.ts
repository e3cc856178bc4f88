import type { Injector, Type } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import type { ReadyUser } from '../../../dev-server/ready-users';
import type { Row } from '../../../dev-server/table';
import { Device } from '../../../testing/device';
import { keepHere, localTable, SENT } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { clock } from '../../core/clock';
import { DatabaseService } from '../../database/database.service';
import { AccountType3 } from '../../database/entities/accounts/account';
import { VisitStatus } from '../../database/entities/visits/visit';
import type { SyncableEntity } from '../../database/entity';
import { AppInformation } from '../../platform/app-information';
import type { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { storeRows } from '../../sync/store-rows';
import { modelType } from '../system/model-type';
import { CalendarEventService } from './calendar-event.service';
import { StoreCalendarEventService } from './store-calendar-event.service';
import { StoreVisitService } from './store-visit.service';
import { VisitAttendeeService } from './visit-attendee.service';
import { VisitPlanTemplateService } from './visit-plan-template.service';
import { VisitPlanService } from './visit-plan.service';
import { SyncDates } from '../../sync/sync-dates.service';
import { AccountStoreService } from '../accounts/account-store.service';
import { MyAccountProductClusterService } from '../accounts/my-account-product-cluster.service';
import { VisitAccountService } from '../accounts/visit-account.service';
import { VisitCampaignService } from './visit-campaign.service';
import { VisitInstoreProductsService } from '../products/visit-instore-products.service';
import { VISIT_ROWS } from './visit-source';
import { MyVisitsService } from './my-visits.service';
import { VisitLists } from './visit-lists.service';
import { VisitService } from './visit.service';
import { WorkdayInformationService } from './workday-information.service';

type Service = Type<BaseRemoteModelService<SyncableEntity>>;

/** The last day of a month that is longer than the one before it. */
const NOW = Date.UTC(2025, 0, 31, 10);
const ME = 1004;
const MY_REPORT = 2001;
const HIS_REPORT = 2002;
const STRANGER = 2003;

let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  vi.spyOn(clock, 'now').mockReturnValue(NOW);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

async function start(username: ReadyUser = 'rep.quorvane', version = '4.2.0'): Promise<void> {
  backend = createBackend({ empty: true, now: () => NOW });
  device = new Device(backend, [{ provide: AppInformation, useValue: { version: async () => version } }]);
  app = await device.logIn(username);
}

const idsHere = async (table: string) =>
  (await localTable(app, table).find({})).map((row) => Reflect.get(row, 'id') as number).sort();
const there = (table: string, rows: Record<string, unknown>[]) =>
  backend.data.load(
    table,
    rows.map((row) => record(table, { uuid: `${table}-${row['id']}`, ...SENT, ...row }) as { uuid: string }),
  );

/** Visits 1 to n, each with a time. */
function visitsThere(rows: Record<string, unknown>[]): void {
  there('visits', rows.map(({ start: _, ...row }, i) => ({ id: i + 1, status_id: 350001, ...row }))); // prettier-ignore
  there(
    'calendar_events',
    rows.map(({ start = '2025-01-06 12:00:00' }, i) => ({
      id: i + 1,
      eventable_id: i + 1,
      eventable_type: modelType('Visit'),
      start,
      end: start,
    })),
  );
}

it.each<{ edition: string; type: Service; owners: number[] }>([
  { edition: '4.2.0', type: VisitService, owners: [ME, MY_REPORT] },
  { edition: '4.2.0', type: MyVisitsService, owners: [ME, MY_REPORT] },
  { edition: 'sfa-4.2.0', type: VisitService, owners: [ME] },
])('$type.name reads the visits since October of $owners in $edition, with their times', async (given) => {
  await start('rep.quorvane', given.edition);
  const team = [
    { id: MY_REPORT, manager_id: ME },
    { id: HIS_REPORT, manager_id: MY_REPORT },
  ];
  await keepHere(app, 'users', team);
  there('users', team);
  const owners = [ME, MY_REPORT, HIS_REPORT, STRANGER];
  visitsThere([
    ...owners.map((owner_id) => ({ owner_id, start: '2024-10-01 00:00:00' })),
    { owner_id: ME, start: '2024-09-30 23:59:59' },
  ]);
  const service = app.get(given.type);
  // Also at a later run, though the visits did not change.
  for (const read of [() => service.synchronizeFirst(new Set()), () => service.synchronizeOneWayP()]) {
    await read();
    expect(await idsHere('visits')).toEqual(given.owners.map((owner) => owners.indexOf(owner) + 1));
  }
  // The back end did not say whose times they are.
  expect(await localTable(app, 'calendar_events').find({ eventable_uuid: 'visits-1' })).toMatchObject([{ id: 1 }]);
});

it.each<{ edition: string; type: Service; read: 'synchronizeP' | 'synchronizeOneWayP' }>([
  { edition: '4.2.0', type: StoreVisitService, read: 'synchronizeP' },
  { edition: 'sfa-4.2.0', type: MyVisitsService, read: 'synchronizeOneWayP' },
])('drops the visits of a plan that another device has replaced since $type.name read them', async (given) => {
  await start('rep.quorvane', given.edition);
  const plans = [{ id: 7, uuid: 'plan', end_date: '2025-02-02' }];
  there('visit_plans', plans);
  await keepHere(app, 'visit_plans', plans);
  const planned = { owner_id: ME, visit_plan_id: 7, visit_plan_uuid: 'plan', status_id: 350006 };
  visitsThere([planned, planned]);
  const service = app.get(given.type);
  await service[given.read]();
  expect(await idsHere('visits')).toEqual([1, 2]);
  backend.data.remove('visits', 'visits-1');
  there('visits', [{ id: 3, ...planned, updated_at: '2025-01-31 10:00:00' }]);
  there('calendar_events', [{ id: 3, eventable_id: 3, eventable_type: modelType('Visit'), start: '2025-01-07 12:00:00' }]); // prettier-ignore
  await service[given.read]();
  expect(await idsHere('visits')).toEqual([2, 3]);
});

it('an old visit outlives another first synchronisation as long as its time has to be sent', async () => {
  await start();
  await keepHere(app, 'visits', [{ id: 1 }, { id: 2 }]);
  await keepHere(app, 'calendar_events', [1, 2].map((id) => ({ id, eventable_uuid: `visits-${id}` }))); // prettier-ignore
  await localTable(app, 'calendar_events').save([{ uuid: 'calendar_events-2', subject: 'Edited' }]);
  const visits = app.get(VisitService);
  await visits.synchronizeFirst(new Set());
  expect([await idsHere('visits'), await visits.unsentUuids()]).toEqual([[2], ['visits-2']]);
});

it('a visit brings its campaign and its surveys', async () => {
  await start();
  visitsThere([{ owner_id: ME, primary_campaign_id: 7 }]);
  there('campaigns', [{ id: 7, name: 'Spring' }]);
  there('distribution_surveys', [{ id: 1, visit_id: 1 }]);
  there('pricing_surveys', [{ id: 1, visit_id: 1 }]);
  await app.get(VisitService).synchronizeOneWayP();
  expect(await localTable(app, 'campaigns').find({})).toMatchObject([{ name: 'Spring' }]);
  expect(await localTable(app, 'distribution_surveys').find({ visit_id: 1 })).toHaveLength(1);
  expect(await localTable(app, 'pricing_surveys').find({ visit_id: 1 })).toHaveLength(1);

  // A single survey may come without a list around it.
  const survey = { uuid: 'single', id: 9 };
  const visit = { uuid: 'other', id: 2, pricingSurveys: { data: survey } };
  await storeRows(app.get(DatabaseService), VISIT_ROWS, [visit]);
  expect(await localTable(app, 'pricing_surveys').find({ visit_id: 2 })).toMatchObject([survey]);
});

it('a visit created online brings what its screens need', async () => {
  await start();
  there('accounts', [{ id: 5 }]);
  there('campaigns', [{ id: 7 }, { id: 8 }]);
  there('campaign_targets', [
    { id: 1, campaign_id: 7, targetable_id: 5 },
    { id: 2, campaign_id: 8, targetable_id: 5 },
  ]);
  there('campaign_visits', [{ id: 3, campaign_id: 7, survey_ids: [9] }]);
  there('surveys', [{ id: 9 }]);
  there('survey_questions', [{ id: 90, survey_id: 9 }]);
  const form = { owner_id: ME, account_id: 5, campaign_visit_id: 3, activity_type_ids: [3, 7], subject: 'Paint' };
  const times = { start: '2025-02-03 08:00:00', end: '2025-02-03 09:00:00' };
  const visit = await app.get(VisitService).createRemoteVisit({ ...form, ...times });
  expect(visit).toMatchObject({ primary_campaign_id: 7, activity_type_ids: '[3,7]' });
  expect(await app.get(VisitLists).getVisitSchedule(times.start, times.end)).toMatchObject([{ uuid: visit.uuid }]);
  const links = { visit_campaigns: { visit_id: visit.id, campaign_id: 7 }, campaign_surveys: { campaign_id: 7, survey_id: 9 } }; // prettier-ignore
  for (const [table, link] of Object.entries(links)) expect(await localTable(app, table).find(link)).toHaveLength(1);
  expect([await idsHere('surveys'), await idsHere('survey_questions')]).toEqual([[9], [90]]);
  expect(await idsHere('visit_campaigns')).toHaveLength(2);

  // The links are made by the device, each once.
  await keepHere(app, 'campaign_targets', [{ id: 1, campaign_id: 7, targetable_id: 5 }, { id: 3, campaign_id: 9, targetable_id: 5 }]); // prettier-ignore
  const campaigns = app.get(VisitCampaignService);
  await campaigns.initializeTable();
  await campaigns.initializeTable();
  expect(await idsHere('visit_campaigns')).toHaveLength(3);
});

it('a visit created online may get another uuid there, and is not made twice when its answer was lost', async () => {
  await start();
  backend.faults.add({ kind: 'own-uuids' });
  const times = { start: '2025-02-03 08:00:00', end: '2025-02-03 09:00:00' };
  const form = { uuid: 'mine', owner_id: ME, account_id: 5, ...times };
  const visits = app.get(VisitService);
  const { fetch } = backend;
  backend.fetch = async (request) => {
    await fetch(request);
    throw new Error('The answer got lost.');
  };
  await expect(visits.createRemoteVisit(form)).rejects.toMatchObject({ status: -1 });
  backend.fetch = fetch;
  const { uuid } = await visits.createRemoteVisit({ ...form, location: 'Back door' }, true);
  expect(backend.data.rows('visits')).toMatchObject([{ uuid, location: 'Back door' }]);
  expect(uuid).not.toBe('mine');
  await visits.createRemoteVisit({ ...form, uuid: 'other', account_id: 6 }, true);
  expect(backend.data.rows('visits')).toHaveLength(2);
});

it.each<{ type: Service; edition?: string; before?: Record<string, object[]>; rows: Record<string, Partial<Row>[]> }>([
  {
    type: StoreVisitService,
    rows: { visits: [{ owner_id: ME, visit_plan_uuid: 'p' }, { owner_id: STRANGER }] },
  },
  {
    type: CalendarEventService,
    before: { visits: [{ id: 1 }, { id: 2, visit_plan_id: 3 }] },
    rows: {
      calendar_events: [
        { eventable_id: 1, eventable_type: modelType('Visit') },
        { eventable_id: 2, eventable_type: modelType('Visit') },
        { eventable_id: 1, eventable_type: modelType('Task') },
      ],
    },
  },
  {
    type: StoreCalendarEventService,
    rows: { calendar_events: [{ owner_id: ME }, { owner_id: STRANGER }] },
  },
  {
    type: StoreCalendarEventService,
    edition: 'sfa-4.2.0',
    rows: { calendar_events: [{ owner_id: ME }, { owner_id: STRANGER }] },
  },
  {
    type: VisitPlanService,
    rows: {
      visit_plans: [
        { owner_id: ME, end_date: '2024-01-31' },
        { owner_id: ME, end_date: '2024-01-30' },
      ],
    },
  },
  {
    type: VisitAccountService,
    before: { visits: [{ account_id: 1 }, { account_id: 2, deleted_at: '2024-05-02 00:00:00' }] },
    rows: { accounts: [{ owner_id: STRANGER }, {}] },
  },
  {
    type: VisitInstoreProductsService,
    before: { distribution_survey_items: [{ product_id: 1 }], pricing_survey_items: [{ product_id: 1 }] },
    rows: { products: [{}, {}] },
  },
  {
    type: WorkdayInformationService,
    rows: { workday_information: [{ owner_id: ME }, { owner_id: STRANGER }] },
  },
])('$type.name reads only the first of the rows ($edition)', async ({ type, edition, before = {}, rows }) => {
  await start('rep.quorvane', edition);
  for (const [table, list] of Object.entries(before)) await keepHere(app, table, list as Record<string, unknown>[]);
  const [[table, list]] = Object.entries(rows);
  there(table, list.map((row, i) => ({ ...row, id: i + 1 }))); // prettier-ignore
  await app.get(type).synchronizeFirst(new Set());
  expect(await idsHere(table)).toEqual([1]);
});

it('a new device knows the names of customers who have gone to a colleague since they were visited', async () => {
  await start('rep.quorvane', 'sfa-4.2.0');
  there('accounts', [5, 6, 7].map((id) => ({ id, name: `Painter ${id}`, owner_id: STRANGER }))); // prettier-ignore
  await keepHere(app, 'accounts', [{ id: 7, name: 'Mine' }]);
  const visit = { status_id: VisitStatus.COMPLETED, owner_id: ME };
  const planned = { account_id: 6, status_id: VisitStatus.PLANNED };
  await keepHere(app, 'visits', [{ ...visit, id: 1, account_id: 5 }, { ...visit, id: 2, ...planned }, { ...visit, id: 3, account_id: 7 }]); // prettier-ignore
  await app.get(VisitAccountService).synchronizeOneWayP();
  const accounts = await localTable(app, 'accounts').find({});
  const shown = accounts.map((row) => [Reflect.get(row, 'name'), !!Reflect.get(row, 'deleted_at')]);
  expect(Object.fromEntries(shown)).toEqual({ 'Painter 5': true, Mine: false });
  expect(await app.get(VisitAccountService).unsentUuids()).toEqual([]);
});

it.each<[string, Service, object]>([
  ['visit_plans', VisitPlanService, { end_date: '2025-01-31' }],
  ['accounts', AccountStoreService, { ocf_account_type_3_id: AccountType3.SSO }],
])('reads the older %s of somebody who joins the team, or that of one of his managers', async (table, type, row) => {
  await start('rep.quorvane', 'sfa-4.2.0');
  there(table, [HIS_REPORT, STRANGER].map((owner_id, i) => ({ id: i + 1, owner_id, ...row }))); // prettier-ignore
  const service = app.get<BaseRemoteModelService<SyncableEntity>>(type);
  await service.synchronizeOneWayP();
  expect(await idsHere(table)).toEqual([]);
  const team = [{ id: MY_REPORT, manager_id: ME }, { id: HIS_REPORT, manager_id: MY_REPORT }]; // prettier-ignore
  there('users', team);
  await keepHere(app, 'users', team);
  await service.synchronizeOneWayP();
  expect(await idsHere(table)).toEqual([1]);
});

it('reads the old checks of visits that the user takes over, but not once more those of all that he has', async () => {
  await start('rep.quorvane', 'sfa-4.2.0');
  there('account_product_cluster', [1, 2, 3].map((id) => ({ id, owner_id: ME, visit_id: id }))); // prettier-ignore
  const checks = app.get(MyAccountProductClusterService);
  await keepHere(app, 'account_product_cluster', [{ id: 9, owner_id: ME, visit_id: 9 }]); // prettier-ignore
  // An earlier version of the app has read them by their dates alone.
  await app.get(SyncDates).write(checks.modelStorageKey, '2025-01-30 10:00:00');
  const completed = { status_id: VisitStatus.COMPLETED };
  await keepHere(app, 'visits', [{ id: 1, ...completed }]);
  await checks.synchronizeOneWayP();
  expect(await idsHere('account_product_cluster')).toEqual([9]);
  await keepHere(app, 'visits', [{ id: 2, ...completed }, { id: 3, status_id: VisitStatus.PLANNED }]); // prettier-ignore
  await checks.synchronizeOneWayP();
  expect(await idsHere('account_product_cluster')).toEqual([2, 9]);
});

it('templates keep their week, however it comes', async () => {
  await start();
  const details = [{ weekday: 1, account_ids: [5, 6] }];
  there('visit_plan_templates', [
    { id: 1, owner_id: ME, details },
    { id: 2, owner_id: ME, details: JSON.stringify(details) },
  ]);
  const templates = app.get(VisitPlanTemplateService);
  await templates.synchronizeP();
  for (const template of await templates.findLocalP()) expect(template.weekdays).toEqual(details);
});

it.each([
  ['4.2.0', [1]],
  ['sfa-4.2.0', [1, 2, 3]],
])('edition %s keeps the attendees %j, and reads bring none back', async (edition, kept) => {
  await start('rep.quorvane', edition);
  await keepHere(app, 'visits', [{ id: 1, uuid: 'v' }]);
  there('users', [{ id: STRANGER, username: 'sam' }]);
  const ofVisit = { targetable_type: modelType('Visit'), targetable_id: 1 };
  const person = (attendable_id: number) => ({ attendable_type: modelType('User'), attendable_id });
  there('attendees', [
    { id: 1, ...ofVisit, ...person(STRANGER) },
    // Taken out of the visit here; the back end has him a second time.
    { id: 2, ...ofVisit, ...person(ME) },
    { id: 3, ...ofVisit, attendable_type: modelType('Contact'), attendable_id: 7 },
  ]);
  const deleted = { uuid: 'old', deleted_at: '2025-01-30 10:00:00', updated_at: '2025-01-30 10:00:00' };
  await keepHere(app, 'attendees', [{ ...ofVisit, targetable_uuid: 'v', ...person(ME), ...deleted }]);
  const attendees = app.get(VisitAttendeeService);
  await attendees.synchronizeOneWayP();
  const read = await attendees.findLocalP();
  expect(read.map(({ id }) => id).sort()).toEqual(kept);
  expect(read[0].targetable_uuid).toBe('v');
  expect(await localTable(app, 'users').find({ id: STRANGER })).toHaveLength(edition === '4.2.0' ? 1 : 0);
});

it('shows somebody once whom two devices have added, and takes him out of the visit with both rows', async () => {
  await start('rep.quorvane', 'sfa-4.2.0');
  await keepHere(app, 'contacts', [{ id: 7, full_name: 'Eva' }, { id: 8, full_name: 'Max' }]); // prettier-ignore
  const ofVisit = { targetable_type: modelType('Visit'), targetable_uuid: 'v', attendable_type: modelType('Contact') };
  await keepHere(app, 'attendees', [7, 7, 8].map((attendable_id, id) => ({ ...ofVisit, id, attendable_id }))); // prettier-ignore
  const attendees = app.get(VisitAttendeeService);
  const people = await attendees.findPeople(['v']);
  expect(people.map(({ name }) => name)).toEqual(['Eva', 'Max']);
  await attendees.leaveOut(people[0]);
  expect(await attendees.findLocalP()).toMatchObject([{ attendable_id: 8 }]);
});
