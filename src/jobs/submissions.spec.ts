import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { FaultKind } from '../../dev-server/faults';
import { Device } from '../../testing/device';
import { keepHere } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { VirtualTimers } from '../../testing/timers';
import { clock } from '../core/clock';
import { CustomToastService } from '../core/custom-toast.service';
import { NoticesService } from '../core/notices.service';
import { Timers } from '../core/timers';
import { UtilityService } from '../core/utility.service';
import { ApprovalStepStatus } from '../database/entities/approvals/approval';
import { VisitStatus } from '../database/entities/visits/visit';
import { VisitPlanStatus } from '../database/entities/visits/visit-plan';
import { REQUEST_APPROVAL, VISIT_PLAN } from '../services/approvals/approvables';
import { ApprovalRequests } from '../services/approvals/approval-requests.service';
import { ApprovalService } from '../services/approvals/approval.service';
import { VisitPlanService } from '../services/visits/visit-plan.service';
import { VisitService } from '../services/visits/visit.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { registerJobHandlers } from './register-job-handlers';
import { SavedRecordsService } from './saved-records.service';
import { SynchronizationService } from './synchronization.service';

const { DRAFT, IN_APPROVAL } = VisitPlanStatus;
const PLAN = { table: 'visit_plans', uuid: 'plan' };
const SUBMITTED = 'submitted';

let timers: VirtualTimers;
let backend: Backend;
let device: Device;
let app: Injector;
let toasts: string[];

/** A device with a new plan of two visits, and the queue at work. */
beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  timers = new VirtualTimers();
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  backend = createBackend({ empty: true, now: () => timers.now });
  device = new Device(backend, [{ provide: Timers, useValue: timers }]);
  app = await device.logIn('stores.quorvane');
  toasts = [];
  app.get(CustomToastService).activeToasts$.subscribe(({ message }) => {
    if (!message.includes('onnection')) toasts.push(message.split('.').at(-1)!);
  });
  registerJobHandlers(app);
  await app.get(JobQueueService).boot();
  await keepHere(app, 'accounts', [{ id: 1, name: 'Corner shop' }, { id: 2, name: 'Paint barn' }]); // prettier-ignore
  await app.get(VisitPlanService).upsertLocalP({ uuid: PLAN.uuid, name: 'May', end_date: '2999-01-01', approval_status_id: DRAFT }); // prettier-ignore
  const visits = [1, 2].map((account_id) => ({
    visit: record('visits', { uuid: `visit ${account_id}`, account_id, status_id: VisitStatus.DRAFT, visit_plan_uuid: PLAN.uuid }), // prettier-ignore
    calendarEvent: { start: '2024-05-06 12:00:00', end: '2024-05-06 13:00:00' },
  }));
  await app.get(VisitService).saveWholeVisits(visits);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

async function submit(): Promise<void> {
  await app.get(VisitPlanService).upsertLocalP({ uuid: PLAN.uuid, ...REQUEST_APPROVAL });
  await app.get(SavedRecordsService).send(PLAN, 'at once', { finishMessage: { success: SUBMITTED } });
}
async function jobsDone(): Promise<void> {
  const everything = async () => {
    await timers.advance(200_000);
    expect(await app.get(JobQueueService).findLocalP({})).toEqual([]);
  };
  // The first job loads its code.
  await vi.waitFor(everything, { timeout: 20_000 });
  // Its notice follows it.
  await timers.advance();
}
const isRefused = () =>
  vi.waitFor(
    async () => {
      await timers.advance();
      expect(toasts).toEqual(['notAccepted']);
    },
    { timeout: 20_000 },
  );
const here = () => app.get(VisitPlanService).findOneLocalP({ uuid: PLAN.uuid });
const there = () => backend.data.row(PLAN.table, PLAN.uuid);

const change = async () => {
  await app.get(ApprovalRequests).takeBack(VISIT_PLAN, PLAN.uuid);
  await app.get(VisitPlanService).upsertLocalP({ uuid: PLAN.uuid, notes: 'Fewer' });
  await app.get(SavedRecordsService).send(PLAN, 'at once');
};
const remove = async () => {
  await app.get(VisitPlanService).deleteVisitPlanAndRelatedData((await here())!);
  await app.get(SavedRecordsService).send(PLAN, 'at once');
};

it.each([
  { after: 'a change', work: [submit, change], status: DRAFT, told: ['requestTakenBack'] },
  { after: 'a change and a second submission', work: [submit, change, submit], status: IN_APPROVAL, told: ['requestTakenBack', SUBMITTED] }, // prettier-ignore
  { after: 'its deletion', work: [submit, remove], status: undefined, told: [] },
])('tells that a plan was submitted only where it was: after $after', async ({ work, status, told }) => {
  device.network.online = false;
  for (const step of work) await step();
  device.network.online = true;
  await jobsDone();
  expect([there()?.['approval_status_id'], toasts]).toEqual([status, told]);
});

it.each([0, 4])('says nothing of a submission taken back while its job ran, with %i refusals', async (times) => {
  backend.faults.add({ kind: 422, match: 'visits/upsert', times });
  const { fetch } = backend;
  let isChanged = false;
  backend.fetch = async (request) => {
    if (!isChanged && request.url.includes('upsert')) {
      isChanged = true;
      await change();
    }
    return fetch(request);
  };
  await submit();
  await jobsDone();
  expect([there()?.['approval_status_id'], toasts]).toEqual([DRAFT, ['requestTakenBack']]);
});

it.each([
  { status: 422, times: 1, told: [SUBMITTED] },
  // Its visits leave one by one with their times.
  { status: 500, times: 20, told: [SUBMITTED] },
  // The user has heard of the failure, and nothing of the job since.
  { status: 500, match: 'visits', times: 80, told: [] },
  // A gateway that does not find the back end refuses nothing.
  { status: 404, match: '', times: 6, told: [SUBMITTED] },
  { status: 403, kind: 'proxy', match: '', times: 20, told: [SUBMITTED] },
])('submits a plan though a visit is answered $times times with $status', async (fault) => {
  const { status, kind = status, match = 'visits/upsert', times, told } = fault;
  backend.faults.add({ kind: kind as FaultKind, status, match, times });
  await submit();
  await jobsDone();
  expect([there()?.['approval_status_id'], toasts]).toEqual([IN_APPROVAL, told]);
  // Its screen names who has to decide, also when his decision arrives later than the status.
  const waiting = { status_id: ApprovalStepStatus.PENDING };
  expect(await app.get(ApprovalService).findLocalP(waiting)).toHaveLength(1);
});

it('makes a plan a draft again when a visit is refused, and names the store, once', async () => {
  const tell = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
  backend.refused.add('visit 2');
  await submit();
  await isRefused();
  await timers.advance(3_600_000);
  expect(await here()).toMatchObject({ approval_status_id: DRAFT, request_approval: 0 });
  expect(toasts).toEqual(['notAccepted']);
  expect(tell.mock.lastCall![0].parameters).toEqual({ visitPlan: 'May', refused: 'Paint barn' });
  expect(app.get(NoticesService).errors()).toEqual([]);

  await app.get(VisitService).deleteP((await app.get(VisitService).findOneLocalP({ uuid: 'visit 2' }))!);
  await submit();
  await jobsDone();
  expect([there()?.['approval_status_id'], toasts]).toEqual([IN_APPROVAL, ['notAccepted', SUBMITTED]]);
});

it.each([
  { kind: 422, match: 'PATCH visit-plans' },
  { kind: 404, match: 'request-approval' },
] as const)('makes a plan a draft again when the back end refuses it: $match', async (fault) => {
  backend.faults.add(fault);
  await submit();
  await isRefused();
  expect((await here())!.request_approval).toBe(0);
});

it('submits a plan at the next start where the app ended before its job was stored', async () => {
  const stored = { uuid: PLAN.uuid, ...REQUEST_APPROVAL };
  await app.get(VisitPlanService).upsertLocalP(stored);
  timers.stop();
  app = await device.restart();
  registerJobHandlers(app);
  await app.get(JobQueueService).boot();
  await app.get(SynchronizationService).sendWhatWasLeft();
  await jobsDone();
  expect(there()?.['approval_status_id']).toBe(IN_APPROVAL);
});
