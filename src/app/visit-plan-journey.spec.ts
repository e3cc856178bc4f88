/*
 * Plays the approval of a visit plan across several devices that share one test back end and one
 * virtual clock. The owner creates and submits a plan, a manager rejects it, the owner adjusts it,
 * the manager hands it on and a deputy approves it. Each step is saved on one device and sent, and
 * the others synchronise before their state is compared. The order matters, since each step relies
 * on what the one before has sent.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { ReadyUser } from '../../dev-server/ready-users';
import { RunningApp } from '../../testing/running-app';
import { VirtualTimers } from '../../testing/timers';
import { clock } from '../core/clock';
import { Account } from '../database/entities/accounts/account';
import { ApprovalStepStatus } from '../database/entities/approvals/approval';
import { VisitStatus, type Visit } from '../database/entities/visits/visit';
import { VisitPlanStatus } from '../database/entities/visits/visit-plan';
import { DatabaseService } from '../database/database.service';
import { SavedRecordsService } from '../jobs/saved-records.service';
import { REQUEST_APPROVAL, VISIT_PLAN } from '../services/approvals/approvables';
import { ApprovalService } from '../services/approvals/approval.service';
import { StoreCalendarEventService } from '../services/visits/store-calendar-event.service';
import { StoreVisitService } from '../services/visits/store-visit.service';
import { VisitPlanService } from '../services/visits/visit-plan.service';
import { VisitService } from '../services/visits/visit.service';

const { DRAFT, PLANNED } = VisitStatus;
const { APPROVED, IN_APPROVAL, REJECTED } = VisitPlanStatus;
/** Within this time the app looks for visits that have to become planned. */
const TWO_MINUTES = 120_000;

let timers: VirtualTimers;
let backend: Backend;
let apps: RunningApp[];

// The timers come first, because the clock and the back end both read their time from them. Apps
// and back end thus agree on what is older or newer.
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  timers = new VirtualTimers();
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  backend = createBackend({ largestPortfolio: 20, now: () => timers.now });
  apps = [];
});
// Runs after a failed test too, so no app is left running. The apps end before the mocks are
// restored, while the clock is still the virtual one.
afterEach(async () => {
  await Promise.all(apps.map((app) => app.end()));
  vi.restoreAllMocks();
});

/**
 * The apps of a test are started through here, because the clean-up ends only those in the list.
 */
async function logIn(username: ReadyUser): Promise<RunningApp> {
  const app = await RunningApp.logIn(backend, timers, username);
  apps.push(app);
  return app;
}

/** A plan with two visits on different days. */
async function createPlan(app: RunningApp): Promise<string> {
  const plans = app.get(VisitPlanService);
  const plan = await plans.upsertLocalP({
    name: 'Week 19',
    approval_status_id: VisitPlanStatus.DRAFT,
    start_date: '2024-05-06',
    end_date: '2024-05-12',
    owner_id: app.user.id,
  });
  // At least two accounts of the user's own must be found, since the loop below takes stores[0]
  // and stores[1].
  const own = { sql: 'owner_id = ? AND deleted_at IS NULL', values: [app.user.id] };
  const stores = await app.get(DatabaseService).getRepository(Account).find(own);
  for (const [place, date] of ['2024-05-06', '2024-05-08'].entries()) {
    const events = app.get(StoreCalendarEventService);
    await events.createVisitPlanEvent({ date, account: stores[place], visitPlanUuid: plan.uuid });
  }
  await plans.updateVisitPlanWithVisitsInfo(plan);
  return plan.uuid;
}

async function submit(app: RunningApp, uuid: string): Promise<void> {
  await app.get(VisitPlanService).upsertLocalP({ uuid, ...REQUEST_APPROVAL });
  await app.get(SavedRecordsService).send({ table: 'visit_plans', uuid }, 'at once');
  await app.passTime();
}

/** Ends the step that waits for this approver, a while after it was given to him. */
async function decide(app: RunningApp, plan: string, decision: object, status?: VisitPlanStatus): Promise<void> {
  await app.passTime(5000);
  await app.synchronise();
  // Approvals point to their plan by id, not by uuid, so the plan has to be on the device by now.
  // That is why the synchronisation comes first.
  const { id } = (await app.get(VisitPlanService).findOneLocalP({ uuid: plan }))!;
  const waiting = { approvable_type: VISIT_PLAN.type, approvable_id: id, status_id: ApprovalStepStatus.PENDING };
  const step = await app.get(ApprovalService).findOneLocalP({ ...waiting, approver_id: app.user.id });
  // Throws if no pending step belongs to this user, so an approver who acts out of turn fails the
  // test here.
  await app.get(ApprovalService).upsertLocalP({ uuid: step!.uuid, ...decision });
  await app.get(SavedRecordsService).send({ table: 'approvals', uuid: step!.uuid }, 'at once');
  // When a step is only handed on, no status is given and the plan itself is not saved.
  if (status) {
    await app.get(VisitPlanService).upsertLocalP({ uuid: plan, approval_status_id: status });
    await app.get(SavedRecordsService).send({ table: 'visit_plans', uuid: plan }, 'at once');
  }
  await app.passTime();
}

/** How the plan and its visits stand on a device. */
async function stateOn(app: RunningApp, uuid: string) {
  // The plan's status comes first, then one per visit, such as [IN_APPROVAL, DRAFT, DRAFT]. A plan
  // that is not on the device gives undefined, so the comparison fails instead of this function.
  const plan = await app.get(VisitPlanService).findOneLocalP({ uuid });
  const visits = await app.get(VisitService).findLocalP({ visit_plan_uuid: uuid, deleted_at: null });
  return [plan?.approval_status_id, ...visits.map(({ status_id }) => status_id)];
}
/** Whether each planned visit is here with its store and the address of that. */
async function storesOn(app: RunningApp, uuid: string) {
  const plan = (await app.get(VisitPlanService).findOneLocalP({ uuid }))!;
  const found = await app.get(StoreVisitService).findLocalByVisitPlan(plan, '2024-05-01', '2024-05-31');
  const visits = found as (Visit & { address_city?: string })[];
  return visits.map((visit) => !!visit.account_name && !!visit.address_city);
}
/**
 * Reads the tables of the back end directly, in the same form as stateOn, so both can be compared
 * with one expected list.
 */
function stateThere(uuid: string) {
  const visits = backend.data.table('visits').where('visit_plan_uuid', uuid);
  return [backend.data.row('visit_plans', uuid)!['approval_status_id'], ...visits.map((visit) => visit['status_id'])];
}

it.each([
  { owner: 'stores.quorvane', manager: 'stores-manager.quorvane', second: 'stores-deputy.quorvane' },
  { owner: 'rep.sfa', manager: 'manager.sfa', second: 'director.sfa' },
] as const)('a plan of $owner is rejected, adjusted, handed on and approved', async ({ owner, manager, second }) => {
  const representative = await logIn(owner);
  // A second device of the owner that takes no part until the end, where it must learn the result
  // by synchronising.
  const tablet = await logIn(owner);
  const approver = await logIn(manager);
  const deputy = await logIn(second);
  await representative.passTime(5000);

  const plan = await createPlan(representative);
  await submit(representative, plan);
  await representative.synchronise();
  expect(await stateOn(representative, plan)).toEqual([IN_APPROVAL, DRAFT, DRAFT]);

  await decide(approver, plan, { status_id: ApprovalStepStatus.REJECTED, comment: 'Too few' }, REJECTED);
  expect((await stateOn(approver, plan))[0]).toBe(REJECTED);
  await representative.synchronise();
  expect(await stateOn(representative, plan)).toEqual([REJECTED, DRAFT, DRAFT]);
  expect(await representative.get(ApprovalService).findLocalP({ comment: 'Too few' })).toHaveLength(1);

  const adjusted = { approval_status_id: VisitPlanStatus.DRAFT, notes: 'No more stores there' };
  await representative.get(VisitPlanService).upsertLocalP({ uuid: plan, ...adjusted });
  await submit(representative, plan);
  const handOn = { status_id: ApprovalStepStatus.REASSIGNED, reassign_user_uuid: deputy.user.uuid };
  // All that belongs to the plan is older than this.
  await deputy.passTime(TWO_MINUTES);
  // This synchronisation happens before the step is handed over, so the next one has to bring a
  // plan and visits that were last saved before it.
  await deputy.synchronise();
  await decide(approver, plan, handOn);
  expect(stateThere(plan)).toEqual([IN_APPROVAL, DRAFT, DRAFT]);
  await deputy.synchronise();
  if (second === 'stores-deputy.quorvane') expect(await storesOn(deputy, plan)).toEqual([true, true]);
  await decide(deputy, plan, { status_id: ApprovalStepStatus.APPROVED }, APPROVED);

  await representative.synchronise();
  // Gives the owner's app the time to turn the visits of the approved plan to planned. The tablet
  // synchronises only afterwards, as it is expected to show the final state.
  await representative.passTime(TWO_MINUTES);
  await tablet.synchronise();
  const done = [APPROVED, PLANNED, PLANNED];
  expect(stateThere(plan)).toEqual(done);
  expect(await stateOn(representative, plan)).toEqual(done);
  expect(await stateOn(tablet, plan)).toEqual(done);
});
