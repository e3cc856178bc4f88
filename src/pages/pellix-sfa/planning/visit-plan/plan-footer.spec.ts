/*
 * Tests the actions on a plan against a simulated device and backend, with the pickers, the
 * dialogs and the navigation replaced. The components are created as plain objects in the device's
 * injector, without a template, and their actions are started directly. Most of the cases let the
 * plan change while the user is being asked, then compare the local tables and the toasts with
 * what should have come of it. Each test begins with one draft plan that has one visit.
 */
import { ElementRef, runInInjectionContext, type Injector, type InputSignal } from '@angular/core';
import { SIGNAL } from '@angular/core/primitives/signals';
import { NavController } from '@ionic/angular/nav-controller';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere, localTable } from '../../../../../testing/local-rows';
import { CustomToastService } from '../../../../core/custom-toast.service';
import { ApprovalStepStatus, ApprovalType } from '../../../../database/entities/approvals/approval';
import { VisitPlanStatus, type VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { ASKED, VISIT_PLAN } from '../../../../services/approvals/approvables';
import { ApprovalRequests } from '../../../../services/approvals/approval-requests.service';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import type { EditedCopy } from '../../../../shared/pages/edited-copy';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import type { SingleAction } from '../../../../shared/ui/single-action';
import { PlanFooterComponent } from './plan-footer.component';
import { PlanVisitsComponent } from './plan-visits.component';
import { SubmitPlanModal } from './submit-plan.modal';

const { DRAFT, IN_APPROVAL, APPROVED, REJECTED } = VisitPlanStatus;
const Step = ApprovalStepStatus;
const ACCOUNT = { id: 5, account_full_name: 'Painter' };
const pickers = { open: vi.fn() };
const confirm = { askFor: vi.fn() };
const navigation = { navigateBack: vi.fn() };

let device: Device;
let app: Injector;
let toasts: string[];

/** A plan that waits to be submitted, with a visit. */
beforeEach(async () => {
  // After the reset a picker or dialog without an answer of its own gives undefined, which the
  // actions take as a no.
  vi.resetAllMocks();
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }), [
    { provide: ConfirmService, useValue: confirm },
    { provide: ElementRef, useValue: { nativeElement: { closest: () => null } } },
    { provide: NavController, useValue: navigation },
    { provide: PickerService, useValue: pickers },
  ]);
  app = await device.logIn('planner.sfa');
  toasts = [];
  // Keeps the last part of each message key: "visitPlanDetail.message.approvalNotRecalled" becomes
  // "approvalNotRecalled". The subscription must stand before an action starts, or its toast could
  // be missed.
  app.get(CustomToastService).activeToasts$.subscribe(({ message }) => toasts.push(message.split('.').at(-1)!));
  // The plan is still a draft but already asks for approval: the state in which a change has to
  // take the request back.
  await keepHere(app, 'visit_plans', [{ id: 9, uuid: 'plan', approval_status_id: DRAFT, request_approval: 1 }]);
  await keepHere(app, 'visits', [{ uuid: 'visit', visit_plan_uuid: 'plan' }]);
});
afterEach(() => device.end());

/**
 * The members that the tests reach into, gathered from three classes. No single part has them all,
 * so a test may use only those of the class it shows.
 */
interface Parts {
  form: EditedCopy<{ notes: string }>;
  recall: SingleAction<[]>;
  standing: { value(): { name?: string | null } | null | undefined };
  adding: SingleAction<[]>;
  removal: SingleAction<[object?]>;
}
async function show(type: new () => object, others = {}): Promise<Parts> {
  // The plan is read once and handed over as it was then. Rows saved later do not reach the input,
  // and this is how a test gets a screen that is behind the table.
  const plan = (await app.get(VisitPlanService).findOneLocalP({ uuid: 'plan' })) as VisitPlan;
  const part = runInInjectionContext(app, () => new type());
  for (const [name, value] of Object.entries({ plan, day: '2026-05-04', ...others })) {
    // There is no template to bind the inputs, so the values are set on the signals' inner nodes.
    // A name that the class does not have is passed over, so one set of values fits every part.
    const input = (Reflect.get(part, name) as InputSignal<unknown> | undefined)?.[SIGNAL];
    input?.applyValueToInputSignal(input, value);
  }
  return part as Parts;
}
/**
 * Counts rows without a deletion date, since a deleted row may still lie in the table with its
 * date set.
 */
const live = async (table: string) => (await localTable(app, table).find({ deleted_at: null })).length;

/**
 * What is left is given as plans, then visits. Adding ends at [1, 2], deleting the plan at [0, 0],
 * and removing its only visit at [1, 0].
 */
const ACTIONS: { name: string; start: () => Promise<void>; left: number[]; told: string[] }[] = [
  {
    name: 'adds accounts',
    start: async () => (await show(PlanFooterComponent)).adding.start(),
    left: [1, 2],
    told: ['requestTakenBack'],
  },
  { name: 'deletes it', start: async () => (await show(PlanFooterComponent)).removal.start(), left: [0, 0], told: [] },
  {
    name: 'removes a visit',
    start: async () => (await show(PlanVisitsComponent)).removal.start((await localTable(app, 'visits').findOne({}))!),
    left: [1, 0],
    told: ['requestTakenBack'],
  },
];

it.each(ACTIONS)('who $name changes a plan that still waits', async ({ start, left, told }) => {
  // Both answers are given for every action, though each one asks only the picker or only the
  // dialog.
  pickers.open.mockResolvedValue([ACCOUNT]);
  confirm.askFor.mockResolvedValue(true);
  await start();
  expect([await live('visit_plans'), await live('visits')]).toEqual(left);
  await vi.waitFor(() => expect(toasts).toEqual(told));
});

// Two ways for a plan to leave, times three actions, make six cases: the request has been sent
// off, or the plan is already in approval.
it.each(
  [{ request_approval: ASKED }, { request_approval: 0, approval_status_id: IN_APPROVAL }].flatMap((leaves) =>
    ACTIONS.map((action) => ({ ...action, leaves })),
  ),
)('who $name changes nothing where the plan has left meanwhile: $leaves', async ({ start, leaves }) => {
  // Changes the plan at the very moment the user is asked, then answers. The list serves the
  // picker as a choice and the dialog as a yes, so only the check that follows can stop the
  // action.
  const answer = async () => {
    await localTable(app, 'visit_plans').save([{ uuid: 'plan', ...leaves }]);
    return [ACCOUNT];
  };
  pickers.open.mockImplementation(answer);
  confirm.askFor.mockImplementation(answer);
  await start();
  expect([await live('visit_plans'), await live('visits')]).toEqual([1, 1]);
  // The state that arrived meanwhile must survive: an action that wrote its older copy of the plan
  // would undo it.
  expect(await localTable(app, 'visit_plans').findOne({})).toMatchObject(leaves);
  await vi.waitFor(() => expect(toasts).toEqual(['submittedMeanwhile']));
  expect(navigation.navigateBack).not.toHaveBeenCalled();
});

it('keeps the notes of a plan that others have changed while they were written, and does not submit it', async () => {
  const seen = await app.get(ApprovalRequests).seen(VISIT_PLAN, 'plan');
  const { form } = await show(SubmitPlanModal, { seen });
  // Stored after the state was noted, so the plan no longer matches what the user has seen.
  await keepHere(app, 'visits', [{ uuid: 'theirs', visit_plan_uuid: 'plan' }]);
  form.change('notes', 'No store on Mondays');
  await form.save();
  const plan = await localTable(app, 'visit_plans').findOne({});
  expect(plan).toMatchObject({ notes: 'No store on Mondays', request_approval: 0 });
  await vi.waitFor(() => expect(toasts).toEqual(['changedMeanwhile']));
});

it('submits a plan with the notes that another device has written meanwhile', async () => {
  const seen = await app.get(ApprovalRequests).seen(VISIT_PLAN, 'plan');
  const { form } = await show(SubmitPlanModal, { seen });
  // The form has not been touched here, so its older, empty notes must not replace these.
  await localTable(app, 'visit_plans').save([{ uuid: 'plan', notes: 'Theirs' }]);
  await form.save();
  expect(await localTable(app, 'visit_plans').findOne({})).toMatchObject({ notes: 'Theirs', request_approval: 1 });
});

it('recalls no plan whose manager has decided while its user was asked', async () => {
  const decided = (status: VisitPlanStatus) => localTable(app, 'visit_plans').save([{ uuid: 'plan', approval_status_id: status }]); // prettier-ignore
  await decided(IN_APPROVAL);
  // The decision is stored while the question is open. The result of the save passes for the
  // user's yes, which lets the recall go on to its second look at the status.
  confirm.askFor.mockImplementation(() => decided(APPROVED));
  await (await show(PlanFooterComponent)).recall.start();
  expect(await localTable(app, 'visit_plans').findOne({})).toMatchObject({ recall_approval: 0 });
  await vi.waitFor(() => expect(toasts).toEqual(['approvalNotRecalled']));
});

it.each([
  { plan: IN_APPROVAL, steps: [], name: 'Manager' },
  {
    plan: APPROVED,
    steps: [
      [Step.REJECTED, 'Ann'],
      [Step.APPROVED, 'Bob'],
    ],
    name: 'Bob',
  },
  // The decision has not arrived yet.
  {
    plan: APPROVED,
    steps: [
      [Step.REJECTED, 'Ann'],
      [Step.PENDING, 'Bob'],
    ],
    name: 'Bob',
  },
  { plan: REJECTED, steps: [[Step.PENDING, 'Bob']], name: 'Bob' },
  { plan: APPROVED, steps: [], name: undefined },
])('names as who decides about a plan: $name ($plan, $steps)', async ({ plan, steps, name }) => {
  await keepHere(app, 'users', [{ id: 1, manager_id: 2 }, { id: 2, fullname: 'Manager' }, { id: 3, fullname: 'Ann' }, { id: 4, fullname: 'Bob' }]); // prettier-ignore
  await localTable(app, 'visit_plans').save([{ uuid: 'plan', owner_id: 1, approval_status_id: plan, request_approval: 0 }]); // prettier-ignore
  const ofPlan = { approvable_type: VISIT_PLAN.type, approvable_id: 9, type_id: ApprovalType.APPROVAL };
  // The place in the list gives both id and date, so a later step is the more recent: the first is
  // dated 2026-05-01, the second 2026-05-02. They belong to the plan by its id, 9.
  await keepHere(app, 'approvals', steps.map(([status_id, who], id) => ({ ...ofPlan, id, status_id, approver_id: who === 'Ann' ? 3 : 4, updated_at: `2026-05-0${id + 1} 10:00:00` }))); // prettier-ignore
  const { standing } = await show(PlanFooterComponent);
  await vi.waitFor(() => expect(standing.value()).toBeTruthy());
  // Null and undefined both count as no name.
  expect(standing.value()!.name ?? undefined).toBe(name);
});
