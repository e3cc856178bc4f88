/*
 * Checks against local rows how a manager's decision changes a visit plan and its approval steps.
 * Each test starts with a plan in approval and two waiting steps, one for somebody else and one
 * for the logged user. The tests decide or hand on through the service and then read the rows
 * back, also to see that a decision which comes too late changes nothing.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { VISIT_PLAN } from '../../services/approvals/approvables';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { PlanDecisionService } from './plan-decision.service';

/**
 * Deciding looks the plan up by its uuid, while the latest decision is found by the id, so both
 * are given.
 */
const PLAN = { uuid: 'plan', id: 3 };
const [PENDING, APPROVED, REJECTED, REASSIGNED] = [580003, 580004, 580005, 580007];

let device: Device;
let app: Injector;
let decisions: PlanDecisionService;
let me: number;

beforeEach(async () => {
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('stores-manager.quorvane');
  // The steps are laid out relative to this id: me is the logged user, and me + 1 and me + 2 are
  // others.
  me = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!.id!;
  const step = { approvable_type: VISIT_PLAN.type, approvable_id: 3, type_id: 570003, comment: '', order: 1 };
  await keepHere(app, 'visit_plans', [{ ...PLAN, approval_status_id: 590002 }]);
  // The step of the other approver comes first, so a service that simply took the first waiting
  // step would fail the tests below.
  await keepHere(app, 'approvals', [
    { id: 1, ...step, approver_id: me + 1, status_id: PENDING },
    { id: 2, ...step, approver_id: me, status_id: PENDING },
  ]);
  decisions = app.get(PlanDecisionService);
});
afterEach(() => device.end());

/**
 * Reads the four values a decision could touch, in this order: plan status, status and comment of
 * the own step, status of the other step.
 */
const state = async () => {
  const find = (table: string, id: number) =>
    localTable(app, table).findOne({ id }) as unknown as Promise<Record<string, unknown>>;
  const [plan, mine, other] = [await find('visit_plans', 3), await find('approvals', 2), await find('approvals', 1)];
  return [plan['approval_status_id'], mine['status_id'], mine['comment'], other['status_id']];
};

it('decides the own step and the plan together, once', async () => {
  expect(await decisions.reject(PLAN, ' ')).toBe(true);
  // The blank comment is trimmed to nothing and replaced by the standard sentence. The other step
  // goes on waiting.
  const rejected = [590004, REJECTED, 'Visit Plan rejected without comment.', PENDING];
  expect(await state()).toEqual(rejected);
  // The plan is no longer in approval, so no step is found, even though the other one still waits.
  expect(await decisions.approve(PLAN)).toBe(false);
  expect(await state()).toEqual(rejected);
});

it('hands a plan on without deciding it', async () => {
  await decisions.forward(PLAN, { uuid: 'tom', fullname: 'Tom Verhoeven' });
  // Handing on passes no plan status, so the plan keeps 590002 and only the own step changes.
  expect(await state()).toEqual([590002, REASSIGNED, 'Approval reassigned to Tom Verhoeven.', PENDING]);
});

it('decides also where the step names somebody else, but not what was handed on or is the own plan', async () => {
  const [approvals, plans] = ['approvals', 'visit_plans'].map((table) => localTable(app, table));
  await decisions.forward(PLAN, { uuid: 'tom', fullname: 'Tom Verhoeven' });
  // The other step still waits, but the user's own reassigned step leaves the decision to others.
  expect(await decisions.approve(PLAN)).toBe(false);
  // Without the reassigned step nothing counts as handed on, so in the next attempt only the
  // ownership of the plan stands in the way.
  await approvals.remove(['approvals-2']);
  await plans.save([{ uuid: 'plan', owner_id: me }]);
  expect(await decisions.approve(PLAN)).toBe(false);
  // Now the plan belongs to somebody else and the user has no step, so the first waiting step is
  // taken. Its approver_id stays as it was.
  await plans.save([{ uuid: 'plan', owner_id: me + 2 }]);
  expect(await decisions.approve(PLAN)).toBe(true);
  expect(await approvals.find({})).toMatchObject([{ id: 1, status_id: APPROVED, approver_id: me + 1 }]);
});

it('finds the latest decision with its approver, not a step that waits', async () => {
  // Both steps still wait, so there is no decision yet.
  expect(await decisions.latest(PLAN)).toBeNull();
  await keepHere(app, 'users', [{ id: 77, fullname: 'Ann Peeters' }]);
  const step = { approvable_type: VISIT_PLAN.type, approvable_id: 3, type_id: 570003, comment: 'Too short', order: 1 };
  // Both are decided, step 9 a day later than step 8, so its comment and approver are expected.
  // The two waiting steps are still there and must not be returned.
  await keepHere(app, 'approvals', [
    { id: 8, ...step, approver_id: 5, status_id: APPROVED, updated_at: '2024-05-01 10:00:00' },
    { id: 9, ...step, approver_id: 77, status_id: REJECTED, updated_at: '2024-05-02 10:00:00' },
  ]);
  expect(await decisions.latest(PLAN)).toMatchObject({ approver_fullname: 'Ann Peeters', comment: 'Too short' });
});
