import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { callerOf } from '../../dev-server/caller';
import type { ReadyUser } from '../../dev-server/ready-users';
import { Device } from '../../testing/device';
import { record } from '../../testing/records';
import { CustomToastService } from '../core/custom-toast.service';
import { DateTimeHelper } from '../core/date-time-helper';
import { QueueJob } from '../database/entities/system/queue-job';
import { RECALL_APPROVAL, REQUEST_APPROVAL } from '../services/approvals/approvables';
import { ApprovalService } from '../services/approvals/approval.service';
import { StoreVisitService } from '../services/visits/store-visit.service';
import { VisitPlanService } from '../services/visits/visit-plan.service';
import { VisitRepairs } from '../services/visits/visit-repairs.service';
import { VisitService } from '../services/visits/visit.service';
import { SingleEntitySyncService } from './single-entity-sync.service';
import { VisitPlanCascade } from './visit-plan-cascade.service';

const [DRAFT, IN_APPROVAL, APPROVED, REJECTED] = [590001, 590002, 590003, 590004];
const [STEP_PENDING, STEP_APPROVED, STEP_REJECTED, STEP_RECALLED] = [580003, 580004, 580005, 580006];
const VISIT = { planned: 350001, completed: 350003, canceled: 350004, draft: 350006 };
const PLAN = 'plan';

/** The back end's clock. */
let now: number;
let backend: Backend;
let devices: Device[];
let toasts: string[];

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  now = Date.now();
  backend = createBackend({ empty: true, now: () => now });
  devices = [];
  toasts = [];
});
afterEach(() => {
  DateTimeHelper.setDefaultTimezone(null);
  return Promise.all(devices.map((device) => device.end()));
});

async function logIn(username: ReadyUser): Promise<Injector> {
  const device = new Device(backend);
  devices.push(device);
  const app = await device.logIn(username);
  app.get(CustomToastService).activeToasts$.subscribe(({ message }) => toasts.push(message.split('.').at(-1)!));
  return app;
}

/** A representative who has planned a visit of each status. */
async function planVisits(
  username: ReadyUser = 'stores.quorvane',
  times = { start: '2024-05-06 12:00:00', end: '2024-05-06 13:00:00' },
): Promise<Injector> {
  const app = await logIn(username);
  const plan = { uuid: PLAN, name: 'May', end_date: '2999-01-01', approval_status_id: DRAFT };
  await app.get(VisitPlanService).upsertLocalP(plan);
  await app.get(VisitService).saveWholeVisits(
    Object.entries(VISIT).map(([uuid, status_id]) => ({
      visit: record('visits', { uuid, status_id, visit_plan_uuid: PLAN }),
      calendarEvent: record('calendar_events', times),
    })),
  );
  return app;
}

/** Runs the record's job; resolves to whether its success would be told. */
async function run(app: Injector, table: string, uuid: string): Promise<boolean> {
  const job = new QueueJob({ finish_message: JSON.stringify({ success: 'done' }) });
  await app.get(SingleEntitySyncService).singleEntitySync({ table, uuid }, job);
  return !!job.finish_message;
}
async function ask(app: Injector, call: object): Promise<boolean> {
  await app.get(VisitPlanService).upsertLocalP({ uuid: PLAN, ...call });
  return run(app, 'visit_plans', PLAN);
}

const here = (app: Injector) => app.get(VisitPlanService).findOneLocalP({ uuid: PLAN });
const there = () => backend.data.row('visit_plans', PLAN)!;
const steps = () => backend.data.rows('approvals').map((step) => step['status_id']);
const visitsThere = () =>
  Object.fromEntries(backend.data.rows('visits').map((visit) => [visit.uuid, visit['status_id']]));

/** The manager's own device, with the step that he decides. */
async function decide(status_id: number, comment = ''): Promise<{ manager: Injector; step: string }> {
  const manager = await logIn('stores-manager.quorvane');
  await manager.get(VisitPlanService).synchronizeOneWayP();
  await manager.get(StoreVisitService).synchronizeOneWayP();
  await manager.get(ApprovalService).synchronizeOneWayP();
  const [{ uuid: step }] = await manager.get(ApprovalService).findLocalP({ status_id: STEP_PENDING });
  await manager.get(ApprovalService).upsertLocalP({ uuid: step, status_id, comment });
  const wished = status_id === STEP_APPROVED ? APPROVED : REJECTED;
  await manager.get(VisitPlanService).upsertLocalP({ uuid: PLAN, approval_status_id: wished });
  // What the owner writes meanwhile.
  backend.data.change('visit_plans', PLAN, { notes: 'Corrected' });
  backend.data.change('visits', 'draft', { location: 'Corrected' });
  return { manager, step };
}

it('submits a plan with its visits and recalls it, also when the answers are lost', async () => {
  const app = await planVisits();
  for (const { call, status } of [
    { call: REQUEST_APPROVAL, status: IN_APPROVAL },
    { call: RECALL_APPROVAL, status: DRAFT },
  ]) {
    backend.faults.add({ kind: 'answer-lost', match: 'PUT visit-plans', times: 1 });
    await expect(ask(app, call)).rejects.toMatchObject({ status: -1 });
    // A full synchronisation comes between.
    now += 60_000;
    await app.get(VisitPlanService).synchronizeP();
    expect(await app.get(VisitPlanCascade).unsentUuids()).toEqual([PLAN]);
    expect(await run(app, 'visit_plans', PLAN)).toBe(true);
    expect(there()['approval_status_id']).toBe(status);
    expect(await here(app)).toMatchObject({ approval_status_id: status, request_approval: 0, recall_approval: 0 });
    expect(await app.get(VisitPlanCascade).unsentUuids()).toEqual([]);
  }
  expect([steps(), toasts]).toEqual([[580001, STEP_RECALLED], []]);
  expect(visitsThere()).toEqual(VISIT);
});

it('submits what its user has seen, with its figures, and not what another device made of it meanwhile', async () => {
  const app = await planVisits();
  await run(app, 'visit_plans', PLAN);
  now += 60_000;
  const { id: visit_plan_id, owner_id } = there();
  const planned = { owner_id, visit_plan_id, visit_plan_uuid: PLAN, status_id: VISIT.draft };
  for (const uuid of ['second', 'third']) backend.data.insert('visits', record('visits', { ...planned, uuid }));
  backend.data.remove('visits', 'draft');
  await app.get(VisitPlanService).updateVisitPlanWithVisitsInfo((await here(app))!);
  expect(await ask(app, REQUEST_APPROVAL)).toBe(false);
  expect([there()['approval_status_id'], (await here(app))!.request_approval]).toEqual([DRAFT, 0]);
  expect(await ask(app, REQUEST_APPROVAL)).toBe(true);
  expect(there()).toMatchObject({ approval_status_id: IN_APPROVAL, number_total_visits: 5 });
  const visits = (await app.get(VisitService).findLocalP()).map(({ uuid }) => uuid);
  expect(visits.sort()).toEqual(Object.keys(visitsThere()).sort());
});

it.each([
  { start: '2024-05-07 07:00:00', isSeen: true },
  { start: '2024-05-08 07:00:00', isSeen: false },
])('submits a plan whose whole days got their hours on the back end, but no other day: $start', async (given) => {
  DateTimeHelper.setDefaultTimezone('Europe/Berlin');
  const app = await planVisits('stores.quorvane', { start: '2024-05-06 22:00:00', end: '2024-05-07 22:00:00' });
  await run(app, 'visit_plans', PLAN);
  now += 60_000;
  const [{ uuid }] = backend.data.rows('calendar_events');
  backend.data.change('calendar_events', uuid, { start: given.start });
  expect(await ask(app, REQUEST_APPROVAL)).toBe(given.isSeen);
  expect(toasts).toEqual(given.isSeen ? [] : ['changedMeanwhile']);
});

it.each([false, true])('deletes a plan with what others have planned in it (read before: %s)', async (isRead) => {
  const app = await planVisits();
  await run(app, 'visit_plans', PLAN);
  const { id: visit_plan_id, owner_id } = there();
  const planned = { owner_id, visit_plan_id, visit_plan_uuid: PLAN, status_id: VISIT.draft };
  backend.data.insert('visits', record('visits', planned));
  await app.get(VisitPlanService).deleteP(await here(app));
  if (isRead) await app.get(StoreVisitService).synchronizeOneWayP();
  await run(app, 'visit_plans', PLAN);
  expect([backend.data.rows('visit_plans'), backend.data.rows('visits')]).toEqual([[], []]);
});

it('gives a plan back with its drafts where none of it may be deleted, and says so', async () => {
  const app = await planVisits();
  await run(app, 'visit_plans', PLAN);
  await app.get(VisitPlanService).deleteVisitPlanAndRelatedData((await here(app))!);
  backend.faults.add({ kind: 403, match: 'DELETE' });
  await run(app, 'visit_plans', PLAN);
  expect(await here(app)).toMatchObject({ deleted_at: null });
  expect(await app.get(VisitService).findLocalP({ deleted_at: null })).toHaveLength(4);
  expect(new Set(toasts)).toEqual(new Set(['deletionRefused']));
});

it('leaves the visits of a new plan alone once they are sent: a manager may have made them real meanwhile', async () => {
  const app = await planVisits();
  await ask(app, REQUEST_APPROVAL);
  expect(await app.get(VisitRepairs).updateIncorrectDraftVisitsStatus()).toEqual([]);
  expect(await app.get(StoreVisitService).unsentUuids()).toEqual([]);
});

it.each([VISIT.draft, VISIT.planned])(
  'plans what was approved, whatever old copy is here (there: %s)',
  async (status) => {
    const app = await planVisits();
    await run(app, 'visit_plans', PLAN);
    now += 60_000;
    // Another device changed one draft and deleted one before the plan was approved. Only the plan has been read since.
    backend.data.change('visits', 'draft', { location: 'Corrected', status_id: status });
    const old = { status_id: VISIT.draft, visit_plan_id: null, noRefreshUpdateAt: true };
    await app.get(VisitService).upsertLocalP(['canceled', 'draft'].map((uuid) => ({ uuid, ...old })));
    backend.data.remove('visits', 'canceled');
    backend.data.change('visit_plans', PLAN, { approval_status_id: APPROVED });
    await app.get(VisitPlanService).synchronizeOneWayP();
    const repaired = await app.get(VisitRepairs).updateIncorrectDraftVisitsStatus();
    expect(repaired.map(({ uuid }) => uuid).sort()).toEqual(['canceled', 'draft']);
    for (const { uuid } of repaired) await run(app, 'visits', uuid);
    expect(backend.data.row('visits', 'draft')).toMatchObject({ location: 'Corrected', status_id: VISIT.planned });
    expect(await app.get(VisitService).findLocalP({ uuid: 'canceled' })).toEqual([]);
    expect([toasts, await app.get(StoreVisitService).unsentUuids()]).toEqual([[], []]);
  },
);

it('keeps showing what a manager decided while it cannot leave', async () => {
  const app = await planVisits();
  await ask(app, REQUEST_APPROVAL);
  const manager = await logIn('stores-manager.quorvane');
  const [plans, approvals] = [manager.get(VisitPlanService), manager.get(ApprovalService)];
  for (const service of [plans, manager.get(StoreVisitService), approvals]) await service.synchronizeP();
  const [{ uuid }] = await approvals.findLocalP({ status_id: STEP_PENDING });
  await approvals.upsertLocalP({ uuid, status_id: STEP_APPROVED });
  await plans.upsertLocalP({ uuid: PLAN, approval_status_id: APPROVED });
  backend.faults.add({ kind: 500, match: 'PATCH approvals', times: 1 });
  await expect(run(manager, 'visit_plans', PLAN)).rejects.toMatchObject({ status: 500 });
  await plans.synchronizeP();
  expect([(await here(manager))!.approval_status_id, there()['approval_status_id']]).toEqual([APPROVED, IN_APPROVAL]);
  expect(visitsThere()).toEqual(VISIT);
  await run(manager, 'visit_plans', PLAN);
  expect(there()['approval_status_id']).toBe(APPROVED);
  expect(visitsThere()).toEqual({ ...VISIT, draft: VISIT.planned });
});

it('hears of a rejection though the answer to its request was lost, and submits nothing again', async () => {
  const app = await planVisits();
  backend.faults.add({ kind: 'answer-lost', match: 'PUT visit-plans', times: 1 });
  await expect(ask(app, REQUEST_APPROVAL)).rejects.toMatchObject({ status: -1 });
  now += 60_000;
  const { manager, step } = await decide(STEP_REJECTED, 'Too few');
  await run(manager, 'approvals', step);
  // Neither what is read meanwhile nor a later edit makes the app forget that it asked.
  await app.get(VisitPlanService).synchronizeOneWayP();
  await app.get(VisitPlanService).upsertLocalP({ uuid: PLAN, name: 'June' });
  expect(await run(app, 'visit_plans', PLAN)).toBe(false);
  expect(toasts).toEqual(['rejected', 'rejected']);
  expect(steps()).toEqual([580001, STEP_REJECTED]);
  expect(there()['name']).toBe('June');
  expect(await here(app)).toMatchObject({ name: 'June', request_approval: 0 });
  expect(await app.get(ApprovalService).findLocalP({ comment: 'Too few' })).toHaveLength(1);
});

it("brings the manager's comment though no synchronisation came between submission and rejection", async () => {
  const app = await planVisits();
  await ask(app, REQUEST_APPROVAL);
  now += 60_000;
  const { manager, step } = await decide(STEP_REJECTED, 'Too few');
  await run(manager, 'approvals', step);
  await app.get(VisitPlanService).synchronizeP();
  await app.get(ApprovalService).synchronizeP();
  expect(await here(app)).toMatchObject({ approval_status_id: REJECTED });
  expect(await app.get(ApprovalService).findLocalP({ comment: 'Too few' })).toHaveLength(1);
});

it('lets only drafts become planned, once the back end has approved the plan', async () => {
  const app = await planVisits('telesales.sfa');
  expect(await run(app, 'visit_plans', PLAN)).toBe(true);
  expect(visitsThere()).toEqual(VISIT);
  expect(await ask(app, REQUEST_APPROVAL)).toBe(true);
  expect(there()['approval_status_id']).toBe(APPROVED);
  expect(visitsThere()).toEqual({ ...VISIT, draft: VISIT.planned });
});

it('sends what is not refused, and does not submit a plan that lacks a visit there', async () => {
  const app = await planVisits();
  backend.refused.add('planned');
  await expect(ask(app, REQUEST_APPROVAL)).rejects.toMatchObject({ status: 422 });
  const { planned: _, ...others } = VISIT;
  expect([visitsThere(), there()['name']]).toEqual([others, 'May']);
  expect((await here(app))!.request_approval).toBe(0);
  await app.get(VisitPlanService).upsertLocalP({ uuid: PLAN, ...REQUEST_APPROVAL });
  await app.get(VisitPlanService).synchronizeP();
  await app.get(ApprovalService).synchronizeVisitPlanApprovals();
  expect([there()['approval_status_id'], (await here(app))!.request_approval]).toEqual([DRAFT, 1]);
});

it.each([
  ['recall a plan that is decided', APPROVED, RECALL_APPROVAL, 'approvalNotRecalled'],
  // Its status is one that this version does not know.
  ['submit a plan that cannot be submitted any more', 590009, REQUEST_APPROVAL, 'approvalDataNotUpdated'],
])('tells who wants to %s, and shows how it stands', async (_, status, call, toast) => {
  const app = await planVisits();
  await ask(app, REQUEST_APPROVAL);
  now += 60_000;
  backend.data.change('visit_plans', PLAN, { approval_status_id: status, notes: 'Theirs' });
  const [step] = backend.data.rows('approvals').filter((row) => row['status_id'] === STEP_PENDING);
  backend.data.change('approvals', step.uuid, { status_id: STEP_APPROVED });
  expect(await ask(app, call)).toBe(false);
  expect(await here(app)).toMatchObject({ approval_status_id: status, request_approval: 0, recall_approval: 0 });
  expect(await app.get(ApprovalService).findLocalP({ status_id: STEP_APPROVED })).toHaveLength(1);
  expect(toasts).toEqual([toast]);
});

it.each([
  { status: STEP_APPROVED, plan: APPROVED, toast: 'approved', isLost: false },
  { status: STEP_APPROVED, plan: APPROVED, toast: 'approved', isLost: true },
  { status: STEP_REJECTED, plan: REJECTED, toast: 'rejected', isLost: false },
])("sends a manager's decision: $toast (answer lost: $isLost)", async ({ status, plan, toast, isLost }) => {
  const app = await planVisits();
  await ask(app, REQUEST_APPROVAL);
  await app.get(ApprovalService).synchronizeP();
  now += 60_000;
  const { manager, step } = await decide(status, 'Because');
  if (isLost) {
    backend.faults.add({ kind: 'answer-lost', match: 'PATCH approvals', times: 1 });
    await expect(run(manager, 'approvals', step)).rejects.toMatchObject({ status: -1 });
  }
  expect(await run(manager, 'approvals', step)).toBe(true);
  expect(await run(manager, 'visit_plans', PLAN)).toBe(true);
  expect([there()['approval_status_id'], (await here(manager))!.approval_status_id]).toEqual([plan, plan]);
  expect([there()['notes'], (await here(manager))!.notes]).toEqual(['Corrected', 'Corrected']);
  expect(backend.data.row('visits', 'draft')).toMatchObject({
    status_id: plan === APPROVED ? VISIT.planned : VISIT.draft,
    location: 'Corrected',
  });
  expect(toasts).toEqual([toast]);

  now += 60_000;
  await app.get(VisitPlanService).synchronizeP();
  await app.get(ApprovalService).synchronizeP();
  expect((await here(app))!.approval_status_id).toBe(plan);
  expect(await app.get(ApprovalService).findLocalP({ comment: 'Because' })).toHaveLength(1);
});

it.each([
  { order: 'before he decided', seconds: 0 },
  { order: 'while his decision was on its way', seconds: 60 },
])('shows a manager how a plan stands that was recalled $order', async ({ seconds }) => {
  const app = await planVisits();
  await ask(app, REQUEST_APPROVAL);
  const { manager, step } = await decide(STEP_APPROVED);
  now += seconds * 1000;
  await callerOf(backend, 'stores.quorvane')(`PUT visit-plans/${PLAN}/recall-approval`, { comment: 'Wait' });
  // The plan's job comes first: it sends the decision, too.
  expect(await run(manager, 'visit_plans', PLAN)).toBe(false);
  expect(await run(manager, 'approvals', step)).toBe(true);
  expect(there()).toMatchObject({ approval_status_id: DRAFT, notes: 'Corrected' });
  expect(await here(manager)).toMatchObject({ approval_status_id: DRAFT, notes: 'Corrected' });
  const [known] = await manager.get(ApprovalService).findLocalP({ uuid: step });
  expect(known).toMatchObject({ status_id: STEP_RECALLED, comment: 'Wait' });
  expect(visitsThere()).toEqual(VISIT);
  expect(toasts).toEqual(['approvalDataNotUpdated']);
});

it.each([
  { job: 'approvals', gone: 'its plan' },
  { job: 'visit_plans', gone: 'its plan' },
  { job: 'visit_plans', gone: 'its plan and its steps' },
])('makes no visits of a plan that was deleted before its manager approved it: $job, $gone', async ({ job, gone }) => {
  const app = await planVisits();
  await ask(app, REQUEST_APPROVAL);
  const { manager, step } = await decide(STEP_APPROVED);
  backend.data.remove('visit_plans', PLAN);
  if (gone.includes('steps'))
    for (const { uuid } of backend.data.rows('approvals')) backend.data.remove('approvals', uuid);
  now += 60_000;
  await run(manager, job, job === 'approvals' ? step : PLAN);
  expect([await here(manager), await manager.get(ApprovalService).findLocalP()]).toEqual([null, []]);
  expect(await manager.get(VisitRepairs).updateIncorrectDraftVisitsStatus()).toEqual([]);
  expect([await manager.get(VisitPlanCascade).unsentUuids(), visitsThere()]).toEqual([[], VISIT]);
  // The later one takes the place of the first.
  expect(new Set(toasts)).toEqual(new Set(['approvalDataNotUpdated']));
});
