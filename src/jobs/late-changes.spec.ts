import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { callerOf } from '../../dev-server/caller';
import type { ReadyUser } from '../../dev-server/ready-users';
import type { RowValues } from '../../dev-server/table';
import { Device } from '../../testing/device';
import { keepHere, localTable, SENT } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { CustomToastService } from '../core/custom-toast.service';
import { DatabaseService } from '../database/database.service';
import { ApprovalStatus } from '../database/entities/approvals/approval';
import { QueueJob } from '../database/entities/system/queue-job';
import { VisitStatus } from '../database/entities/visits/visit';
import { LocalTable } from '../database/local-table';
import { ASKED, REQUEST_APPROVAL } from '../services/approvals/approvables';
import { ModelServices, type ServiceName } from '../services/model-services';
import type { SpecificationService } from '../services/specifications/specification.service';
import { modelType } from '../services/system/model-type';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { jobRow, singleEntityJob } from '../sync/queue/new-job';
import { SingleEntitySyncService } from './single-entity-sync.service';
import type { Step } from './step-lists/step';
import { StepRunner } from './step-runner';

const { OPEN, IN_APPROVAL, APPROVED, REJECTED } = ApprovalStatus;
const KEY = 'record';

interface Kind {
  name: string;
  user: ReadyUser;
  table: string;
  path: string;
  values: RowValues;
  part: { table: string; column: string; text: string; values: (id: number) => RowValues };
  /** Of the record, then of its parts. */
  services: ServiceName[];
}

const KINDS: Kind[] = [
  {
    name: 'an order',
    user: 'rep.sfa',
    table: 'direct_orders',
    path: 'direct-orders',
    values: { account_id: 1, customer_reference: 'Mine', approval_status_id: OPEN },
    part: {
      table: 'direct_order_products',
      column: 'direct_order_uuid',
      text: 'quantity',
      values: (direct_order_id) => ({ direct_order_id, quantity: 1 }),
    },
    services: ['DirectOrderService', 'DirectOrderProductService'],
  },
  ...(['stores.quorvane', 'rep.sfa'] as const).map((user) => ({
    name: `a visit plan of ${user}`,
    user,
    table: 'visit_plans',
    path: 'visit-plans',
    values: { name: 'May', end_date: '2999-01-01', approval_status_id: OPEN },
    part: {
      table: 'visits',
      column: 'visit_plan_uuid',
      text: 'location',
      values: (visit_plan_id: number) => ({ visit_plan_id, status_id: VisitStatus.DRAFT }),
    },
    services: ['VisitPlanService', 'StoreVisitService'] as ServiceName[],
  })),
  {
    name: 'a specification',
    user: 'specifier.quorvane',
    table: 'specifications',
    path: 'specifications',
    values: { name: 'Town hall', is_open: 1, approval_status_id: OPEN },
    part: {
      table: 'specification_section',
      column: 'specification_id',
      text: 'weight',
      values: (specification_id) => ({ specification_id, section_id: 1 }),
    },
    services: ['SpecificationService', 'SpecificationSectionService'],
  },
];

let now: number;
let backend: Backend;
let device: Device;
let app: Injector;
let toasts: string[];

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  now = Date.now();
  backend = createBackend({ empty: true, now: () => now });
  device = new Device(backend);
});
afterEach(() => device.end());

const run = (steps: Step[]) => app.get(StepRunner).run(app.get(StepRunner).operations(steps), 'test');
async function runJob(table: string, uuid: string): Promise<boolean> {
  const job = new QueueJob({ finish_message: JSON.stringify({ success: 'done' }) });
  await app.get(SingleEntitySyncService).singleEntitySync({ table, uuid }, job);
  return !!job.finish_message;
}
const service = (name: ServiceName) => app.get(ModelServices).find(name);

/** A record with two parts, on the device as on the back end. */
async function share({ user, table, values, part, services }: Kind): Promise<number> {
  app = await device.logIn(user);
  toasts = [];
  app.get(CustomToastService).activeToasts$.subscribe(({ key, stays }) => toasts.push(`${key}${stays ? '!' : ''}`));
  const owner_id = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!.id;
  await keepHere(app, 'accounts', [{ id: 1, name: 'Painter' }]);
  const { id } = backend.data.insert(table, record(table, { uuid: KEY, owner_id, ...values }));
  for (const uuid of ['a', 'b']) {
    const link = { [part.column]: part.column.endsWith('_uuid') ? KEY : id };
    backend.data.insert(part.table, record(part.table, { uuid, owner_id, ...part.values(id), ...link }));
    if (part.table === 'visits') {
      const time = { eventable_type: modelType('Visit'), start: '2024-05-06 12:00:00', end: '2024-05-06 13:00:00' };
      backend.data.insert('calendar_events', record('calendar_events', { uuid: `time ${uuid}`, eventable_uuid: uuid, ...time })); // prettier-ignore
    }
  }
  await run(services.map((name): Step => `${name} one-way`));
  expect((await localTable(app, part.table).find({})).length).toBe(2);
  return id;
}

/** What a user does who does not know that the record is no longer his: he changes one part, removes one and adds one. */
async function changeHere({ table, part, services }: Kind, id: number): Promise<void> {
  now += 60_000;
  const parts = app.get(ModelServices);
  const [records, others] = await Promise.all(services.map((name) => parts.find(name)));
  const local = others as unknown as {
    deleteP(row: object): Promise<void>;
    upsertLocalP(row: object): Promise<object>;
  };
  await local.upsertLocalP({ uuid: 'a', [part.text]: 7 });
  await local.deleteP((await localTable(app, part.table).findOne({ uuid: 'b' }))!);
  const link = { [part.column]: part.column.endsWith('_uuid') ? KEY : id };
  await local.upsertLocalP(record(part.table, { uuid: 'c', ...part.values(id), ...link }));
  if (table === 'direct_orders') await (records as unknown as typeof local).upsertLocalP({ uuid: KEY, price: 7 });
}

const shown = (rows: readonly object[], { part }: Kind) =>
  rows.filter((row) => !Reflect.get(row, 'deleted_at')).map((row) => `${Reflect.get(row, 'uuid')}: ${Reflect.get(row, part.text) || ''}`).sort(); // prettier-ignore

async function expectAsThere(kind: Kind, before: string[]): Promise<void> {
  expect(shown(backend.data.rows(kind.part.table), kind)).toEqual(before);
  expect(shown(await localTable(app, kind.part.table).find({}), kind)).toEqual(before);
  for (const name of kind.services) expect(await (await service(name)).unsentUuids(), name).toEqual([]);
}

describe.each(KINDS)('$name', (kind) => {
  const { table, path, user, part, services } = kind;
  const submitThere = () => callerOf(backend, user)(`PUT ${path}/${KEY}/request-approval`, {});

  it.each([
    ['its own job', () => runJob(table, KEY)],
    ['the job of a part', () => runJob(part.table, 'a')],
    ['a synchronisation', () => run(services.map((name): Step => `${name} two-way`)).then(() => false)],
  ])('that was submitted elsewhere stays as it is when %s sends an old copy', async (_, send) => {
    const id = await share(kind);
    await changeHere(kind, id);
    const before = shown(backend.data.rows(part.table), kind);
    await submitThere();
    expect(await send()).toBe(false);
    await expectAsThere(kind, before);
    expect(backend.data.rows('approvals')).toHaveLength(2);
    const here = await localTable(app, table).findOne({ uuid: KEY });
    expect(here).toMatchObject({ approval_status_id: IN_APPROVAL, request_approval: 0 });
    await vi.waitFor(() => expect(toasts).toEqual([`lateChanges.submitted.${table}!`]));
  });

  it('that was approved elsewhere stays so, also when this device has read it before it sends', async () => {
    const id = await share(kind);
    await changeHere(kind, id);
    const before = shown(backend.data.rows(part.table), kind);
    now += 60_000;
    backend.data.change(table, KEY, { approval_status_id: APPROVED });
    await (await service(services[0])).synchronizeOneWayP();
    expect(await runJob(part.table, 'c')).toBe(false);
    expect(shown(backend.data.rows(part.table), kind)).toEqual(before);
    expect((await localTable(app, table).findOne({ uuid: KEY }))).toMatchObject({ approval_status_id: APPROVED }); // prettier-ignore
    await vi.waitFor(() => expect(toasts).toEqual([`lateChanges.submitted.${table}!`]));
  });

  it('that was deleted elsewhere is gone here as well, and nothing of it is sent', async () => {
    const id = await share(kind);
    await changeHere(kind, id);
    for (const uuid of ['a', 'b']) backend.data.remove(part.table, uuid);
    backend.data.remove(table, KEY);
    expect(await runJob(table, KEY)).toBe(false);
    expect(backend.data.rows(part.table)).toEqual([]);
    expect(await localTable(app, table).find({})).toEqual([]);
    expect((await localTable(app, part.table).find({ deleted_at: null })).length).toBe(0);
    await vi.waitFor(() => expect(toasts).toEqual(['lateChanges.deleted.records!']));
  });

  it.each([
    { isOther: false, isRead: false },
    { isOther: true, isRead: false },
    { isOther: true, isRead: true },
  ])('that both devices submit is submitted once: %o', async ({ isOther, isRead }) => {
    await share(kind);
    if (isOther) backend.data.remove(part.table, 'a');
    await submitThere();
    const before = shown(backend.data.rows(part.table), kind);
    const records = (await service(services[0])) as unknown as { upsertLocalP(row: object): Promise<object> };
    await records.upsertLocalP({ uuid: KEY, ...REQUEST_APPROVAL });
    if (isRead) await localTable(app, table).save([{ uuid: KEY, approval_status_id: IN_APPROVAL }]);
    // Nothing but the wish is left when a synchronisation has sent the record.
    await localTable(app, table).save([{ uuid: KEY, synced_at: '2999-01-01 00:00:00', noRefreshUpdateAt: true }]);
    const jobs = new LocalTable(app.get(DatabaseService), QueueJob, 'job');
    const waiting = jobRow(singleEntityJob({ table, uuid: KEY }, { finishMessage: { success: 'submitted' } }));
    await jobs.save([waiting]);
    expect(await runJob(table, KEY)).toBe(!isOther);
    // The job that follows must not tell of a success that there was not.
    expect((await jobs.findOne({}))!.finish_message_value?.success).toBe(isOther ? undefined : 'submitted');
    await expectAsThere(kind, before);
    expect(backend.data.rows('approvals')).toHaveLength(2);
    expect(await localTable(app, table).findOne({ uuid: KEY })).toMatchObject({ approval_status_id: IN_APPROVAL });
    await vi.waitFor(() => expect(toasts).toEqual(isOther ? [`lateChanges.submitted.${table}!`] : []));
  });

  it('that was rejected, or is still open, takes every change, for one question more', async () => {
    const id = await share(kind);
    await changeHere(kind, id);
    // A plan for stores is closed then.
    if (user !== 'stores.quorvane') backend.data.change(table, KEY, { approval_status_id: REJECTED });
    const asked = vi.spyOn(backend, 'fetch');
    for (const [place, uuid] of [KEY, 'a', 'b', 'c'].entries()) await runJob(place ? part.table : table, uuid);
    expect(asked.mock.calls.filter(([{ url, method }]) => method === 'GET' && url.includes(`/${path}/${KEY}`)).length).toBeLessThan(3); // prettier-ignore
    expect(shown(backend.data.rows(part.table), kind)).toEqual(['a: 7', expect.stringMatching(/^c: /)]);
    expect(toasts).toEqual([]);
  });
});

it.each([
  { what: 'its approval', here: { approval_status_id: APPROVED } },
  { what: 'a request for it whose answer was lost', here: { approval_status_id: OPEN, request_approval: ASKED } },
])('takes of a specification what may be changed after $what', async ({ here }) => {
  const kind = KINDS.at(-1)!;
  const { table, part } = kind;
  const id = await share(kind);
  // The approval is older than what is changed here.
  now -= 60_000;
  backend.data.change(table, KEY, { approval_status_id: APPROVED });
  // Known for long.
  await localTable(app, table).save([{ uuid: KEY, ...here, ...SENT, noRefreshUpdateAt: true }]);
  await changeHere(kind, id);
  expect(await runJob(part.table, 'a')).toBe(true);
  await localTable(app, table).save([{ uuid: KEY, date_due: '2030-01-01' }]);
  expect(await runJob(table, KEY)).toBe(true);
  expect(backend.data.row(part.table, 'a')).toMatchObject({ [part.text]: 7 });
  expect(backend.data.row(table, KEY)).toMatchObject({ date_due: '2030-01-01', approval_status_id: APPROVED });
  expect(toasts).toEqual([]);
});

it('keeps a new name out of a specification that was read as submitted before the name has left', async () => {
  const kind = KINDS.at(-1)!;
  await share(kind);
  const specifications = (await service(kind.services[0])) as unknown as SpecificationService;
  await specifications.upsertLocalP({ uuid: KEY, name: 'Too late' });
  now += 60_000;
  backend.data.change(kind.table, KEY, { approval_status_id: IN_APPROVAL });
  await specifications.synchronizeOneWayP();
  await runJob(kind.table, KEY);
  expect(backend.data.row(kind.table, KEY)).toMatchObject({ name: 'Town hall' });
});

it('who need not ask for approvals goes on with a specification that was approved elsewhere', async () => {
  const kind = { ...KINDS.at(-1)!, user: 'specifier-uk.quorvane' as const };
  const id = await share(kind);
  await changeHere(kind, id);
  backend.data.change(kind.table, KEY, { approval_status_id: APPROVED });
  for (const uuid of ['a', 'b', 'c']) await runJob(kind.part.table, uuid);
  expect(shown(backend.data.rows(kind.part.table), kind)).toEqual(['a: 7', 'c: ']);
  expect(toasts).toEqual([]);
});

it.each(KINDS.filter(({ table }) => table === 'visit_plans'))(
  '$name that was approved elsewhere is here as it is there, also once its drafts were read as real visits',
  async (kind) => {
    await share(kind);
    const { table, path, part, services } = kind;
    const synchronise = () => run(services.map((name): Step => `${name} one-way`));
    const here = async () => (await localTable(app, table).findOne({ uuid: KEY }))!;
    const before = shown(backend.data.rows(part.table), kind);
    const visits = (await service(services[1])) as unknown as { upsertLocalP(row: object): Promise<object> };
    const edit = async () => {
      now += 60_000;
      await visits.upsertLocalP({ uuid: 'a', location: '7' });
      now += 60_000;
    };
    const decide = (approval_status_id: ApprovalStatus, status_id: VisitStatus) => {
      backend.data.change(table, KEY, { approval_status_id });
      for (const uuid of ['a', 'b']) backend.data.change('visits', uuid, { status_id });
    };

    await edit();
    decide(APPROVED, VisitStatus.PLANNED);
    await synchronise();
    expect(await here()).toMatchObject({ approval_status_id: APPROVED });
    await expectAsThere(kind, before);
    await vi.waitFor(() => expect(toasts).toEqual([`lateChanges.submitted.${table}!`]));

    // Where nobody can tell at first whether the edit came too late, the plan comes with the next synchronisation.
    now += 60_000;
    decide(OPEN, VisitStatus.DRAFT);
    await synchronise();
    await edit();
    decide(APPROVED, VisitStatus.PLANNED);
    backend.faults.add({ kind: 500, match: `${path}/${KEY}`, times: 1 });
    for (let i = 0; i < 2; i++) {
      now += 3_600_000;
      await synchronise();
    }
    expect(await here()).toMatchObject({ approval_status_id: APPROVED });
  },
);
