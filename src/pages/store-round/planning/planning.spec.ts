/*
 * Tests the planning screens on a test device with a back end of its own and rows put straight
 * into local tables. A typical test logs in, stores its rows, and then builds a page or an open
 * plan with the injector of the app, without rendering a template. logIn sets the device and the
 * injector that the helpers share, so it has to come before rows and pages. Records are read in
 * the background, which is why many tests wait for a state before they change or check something.
 */
import { runInInjectionContext, type Injector, type InputSignal } from '@angular/core';
import { SIGNAL } from '@angular/core/primitives/signals';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import type { ReadyUser } from '../../../../dev-server/ready-users';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { VisitPlan } from '../../../database/entities/visits/visit-plan';
import { StoreVisitService } from '../../../services/visits/store-visit.service';
import { VisitPlanTemplateService } from '../../../services/visits/visit-plan-template.service';
import { VisitPlanService } from '../../../services/visits/visit-plan.service';
import { AuthService } from '../../../session/auth.service';
import { LeaveScreenService } from '../../../shared/pages/leave-screen.service';
import { UnsavedInputService } from '../../../shared/pages/unsaved-input.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { addDays } from '../../../shared/ui/week-days';
import { JobQueueService } from '../../../sync/queue/job-queue.service';
import { OpenPlan } from './plan-detail/open-plan';
import { planCards } from './plan-detail/plan-cards';
import { VisitPlanDetailPage } from './plan-detail/visit-plan-detail.page';
import { VisitPlanningPage } from './plan-list/visit-planning.page';
import { TemplateDetailPage } from './template-detail/template-detail.page';
import { TemplateListPage } from './template-list/template-list.page';

const ME = 1021;
const [DRAFT, IN_APPROVAL, APPROVED] = [590001, 590002, 590003];

let device: Device;
let app: Injector;
/**
 * The keys of the questions put to the user, in order; emptied before each test.
 */
let asked: string[];

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  asked = [];
});
afterEach(() => device.end());

async function logIn(username: ReadyUser = 'stores.quorvane'): Promise<void> {
  // push returns the new length, which is at least 1, so each question is noted and answered with
  // yes.
  const askFor = async (key: string) => !!asked.push(key);
  // The controllers for modals and popovers are empty objects: a test that reached one of their
  // methods would fail.
  device = new Device(createBackend({ empty: true }), [
    { provide: ConfirmService, useValue: { askFor } },
    { provide: ModalController, useValue: {} },
    { provide: PopoverController, useValue: {} },
  ]);
  app = await device.logIn(username);
  await app.get(AuthService).loadCurrentUser();
}

/** A screen with the parts that its template uses, at the address of a record. */
function show<Parts>(type: new () => object, uuid?: string): Parts {
  // The fields of a page call inject, which works only inside an injection context.
  const page = runInInjectionContext(app, () => new type());
  // An input signal has no setter, so the uuid is written to its inner node, as a route or a
  // parent would otherwise provide it. Without a uuid the input is not touched.
  const node = uuid && (Reflect.get(page, 'uuid') as InputSignal<string>)[SIGNAL];
  if (node) node.applyValueToInputSignal(node, uuid);
  return page as unknown as Parts;
}

/** What the templates of these screens use. */
interface TemplateListParts {
  list: TemplateListPage['list'];
  days: TemplateListPage['days'];
}
interface TemplateParts {
  editor: TemplateDetailPage['editor'];
  shown: TemplateDetailPage['shown'];
  remove: TemplateDetailPage['remove'];
}

/**
 * The uuid is fixed, so a test that uses this has to store its plan as 'plan'.
 */
const openPlan = () => runInInjectionContext(app, () => new OpenPlan(() => 'plan'));

it('keeps the chosen day within a plan of more than a year, whatever its range becomes', async () => {
  await logIn();
  // From a Wednesday on.
  const days = { start_date: '2025-01-01', end_date: '2026-01-08' };
  await keepHere(app, 'visit_plans', [{ uuid: 'plan', approval_status_id: DRAFT, owner_id: ME, ...days }]);
  const plan = openPlan();
  await vi.waitFor(() => expect(plan.editor.state()).toBe('ready'));
  // The week shown begins on Monday, 30 December 2024. Its first two days lie before the start of
  // the plan, and there is no earlier day to go to.
  expect([plan.day(), plan.dayBefore(), plan.outside()]).toEqual(['2025-01-01', undefined, ['2024-12-30', '2024-12-31']]); // prettier-ignore
  // The second week with the number 1.
  plan.day.set('2025-12-31');
  // The week from 29 December to 4 January lies wholly within the plan, so no day is outside and
  // the next step leads to the Monday after it.
  expect([plan.dayAfter(), plan.outside()]).toEqual(['2026-01-05', []]);
  plan.editor.merge({ end_date: '2025-06-30' });
  // The chosen 31 December is now past the end, so the day is drawn back to the last one of the
  // plan.
  expect(plan.day()).toBe('2025-06-30');
  plan.editor.merge({ start_date: '2025-06-30', end_date: '2025-07-31' });
  // Limiting 31 December to the new range would give 31 July. That it stays 30 June shows that the
  // day drawn back before has replaced the one chosen first.
  expect(plan.day()).toBe('2025-06-30');
});

it('shows this week of a plan that came without dates, and plans nothing in it', async () => {
  await logIn();
  await keepHere(app, 'visit_plans', [{ uuid: 'plan', approval_status_id: DRAFT, owner_id: ME }]);
  const plan = openPlan();
  // No range limits the day here, so it falls back to today.
  await vi.waitFor(() => expect(plan.day()).toBe(DateTimeHelper.localSqlDateString()));
  expect(plan.canPlan()).toBe(false);
});

it('lets the start of a running plan be put back, also after the screen has saved the wrong one', () => {
  // One field serves all the calls below; taking a new one from planCards for each would lose what
  // it remembers.
  const { between } = planCards()[0].fields.find(({ name }) => name === 'start_date')!;
  const today = DateTimeHelper.localSqlDateString();
  const from = (days: number) => between!(new VisitPlan({ start_date: addDays(today, days) })).min;
  // A start in two days allows today as the earliest. A start three days ago allows that day, and
  // it remains the earliest when the record afterwards holds a later start again.
  expect([from(2), from(-3), from(2)]).toEqual([today, addDays(today, -3), addDays(today, -3)]);
});

it('opens days beyond a shortened plan as long as they hold visits, for its owner to remove those', async () => {
  await logIn();
  // Monday to Sunday, so that the whole next week lies beyond the plan.
  const range = { start_date: '2025-01-06', end_date: '2025-01-12' };
  await keepHere(app, 'visit_plans', [{ uuid: 'plan', approval_status_id: DRAFT, owner_id: ME, ...range }]);
  // The Tuesday after it, and the Wednesday of two weeks later.
  const days = ['2025-01-14', '2025-01-29'];
  // Each visit has its day as its uuid, and the calendar event below refers to it by that, so the
  // days can be compared with uuids directly.
  await keepHere(app, 'visits', days.map((uuid) => ({ uuid, visit_plan_uuid: 'plan', owner_id: ME, status_id: 350006 }))); // prettier-ignore
  await keepHere(app, 'calendar_events', days.map((day) => ({ uuid: `at-${day}`, eventable_uuid: day, start: `${day} 12:00:00` }))); // prettier-ignore
  const plan = openPlan();
  // The next day is not the 13th, which is empty, but the first one beyond the end that holds a
  // visit.
  await vi.waitFor(() => expect(plan.dayAfter()).toBe(days[0]));
  plan.day.set(plan.dayAfter());
  // Going back skips the empty 13th and lands on the last day of the plan. Going on skips to the
  // 29th. Nothing new can be planned on a day beyond the end.
  expect([plan.dayBefore(), plan.dayAfter(), plan.canPlan()]).toEqual(['2025-01-12', days[1], false]);
  // Six of the seven days are closed; the 14th is open because of its visit.
  expect(plan.outside()).toEqual(['2025-01-13', '2025-01-15', '2025-01-16', '2025-01-17', '2025-01-18', '2025-01-19']);
  await vi.waitFor(() => expect(plan.visits.value()).toHaveLength(1));
  expect(plan.canDelete(plan.visits.value()![0])).toBe(true);
  await app.get(StoreVisitService).deleteP(plan.visits.value()![0]);
  // With its visit gone the 14th is closed too, which makes all seven days.
  await vi.waitFor(() => expect(plan.outside()).toHaveLength(7));
  // The user is not moved away from the day that has just been emptied, and the later visit can
  // still be reached.
  expect([plan.day(), plan.dayAfter()]).toEqual(days);
});

it.each([
  [{}, true],
  [{ request_approval: 1 }, false],
  // The answer of the back end was lost.
  [{ request_approval: 2 }, false],
  [{ approval_status_id: APPROVED }, false],
  [{ owner_id: 1 }, false],
])('a draft with %j can be changed: %s', async (values, isEditable) => {
  await logIn();
  // The values of the case come last, so they override the status or the owner of an otherwise
  // editable draft.
  await keepHere(app, 'visit_plans', [{ uuid: 'plan', approval_status_id: DRAFT, owner_id: ME, ...values }]);
  const plan = openPlan();
  await vi.waitFor(() => expect(plan.editor.state()).toBe('ready'));
  expect(plan.canEdit()).toBe(isEditable);
});

it('deletes nothing of a plan that another device has submitted while its user was asked', async () => {
  await logIn();
  await keepHere(app, 'visit_plans', [{ uuid: 'plan', approval_status_id: DRAFT, owner_id: ME }]);
  await keepHere(app, 'visits', [{ uuid: 'visit', visit_plan_uuid: 'plan', owner_id: ME }]);
  const [plans, visits] = [app.get(VisitPlanService), app.get(StoreVisitService)];
  // Both records are read while the plan is still a draft, so they are out of date after the
  // change below.
  const plan = (await plans.findOneLocalP({ uuid: 'plan' }))!;
  const visit = (await visits.findOneLocalP({ uuid: 'visit' }))!;
  const page = show<{ deletion: VisitPlanDetailPage['deletion'] }>(VisitPlanDetailPage, 'plan');
  const list = show<{ deletion: VisitPlanningPage['deletion'] }>(VisitPlanningPage);
  await plans.upsertLocalP({ uuid: 'plan', approval_status_id: 590002 });
  await page.deletion.start(visit);
  // run is called directly, so isOffered has no say and the check after the question has to stop
  // the deletion.
  await list.deletion.run(plan);
  // Two questions show that both deletions got past the confirmation and were stopped only
  // afterwards.
  expect(asked).toHaveLength(2);
  expect([await plans.findLocalP({ deleted_at: null }), await visits.findLocalP({ deleted_at: null })]).toMatchObject([[{}], [{}]]); // prettier-ignore
});

it('keeps and sends what was typed into a plan when the app is put aside', async () => {
  await logIn();
  await keepHere(app, 'visit_plans', [{ uuid: 'plan', name: 'Old', approval_status_id: DRAFT, owner_id: ME }]);
  const plan = openPlan();
  await vi.waitFor(() => expect(plan.editor.state()).toBe('ready'));
  plan.editor.merge({ name: 'New' });
  // The test saves nothing itself: putting the app aside has to reach the open editor.
  await app.get(UnsavedInputService).putAside();
  expect((await app.get(VisitPlanService).findOneLocalP({ uuid: 'plan' }))!.name).toBe('New');
  expect(await app.get(JobQueueService).isOnQueue('visit_plans')).toBe(true);
});

it.each([
  ['stores.quorvane', ['draft', 'today']],
  ['stores-manager.quorvane', ['today']],
] as const)('lists the plans of %s that end from today on', async (username, names) => {
  await logIn(username);
  const today = DateTimeHelper.localSqlDateString();
  await keepHere(app, 'visit_plans', [
    { uuid: '1', name: 'today', end_date: today, approval_status_id: APPROVED },
    { uuid: '2', name: 'yesterday', end_date: addDays(today, -1), approval_status_id: APPROVED },
    { uuid: '3', name: 'draft', end_date: addDays(today, 30), approval_status_id: DRAFT },
  ]);
  const { list } = show<{ list: VisitPlanningPage['list'] }>(VisitPlanningPage);
  await list.enter();
  // Names run from A to Z by default, so 'draft' comes before 'today' although it was stored last.
  // The plan of yesterday is missing for both users, the draft only for the manager.
  expect(list.rows().map(({ name }) => name)).toEqual(names);
});

/**
 * Builds the entries of all seven weekdays; those not given get no stores. week({ 1: [5] }) plans
 * store 5 on Monday only.
 */
const week = (stores: Record<number, number[]>) =>
  [1, 2, 3, 4, 5, 6, 7].map((weekday) => ({ weekday, account_ids: stores[weekday] ?? [] }));

it('finds templates by their weekdays beyond the first page, also while it searches', async () => {
  await logIn();
  const names = Array.from({ length: 30 }, (_, place) => `Round ${String(place).padStart(2, '0')}`);
  // The first 28 templates are planned on Mondays; only 'Round 28' and 'Round 29' have a Saturday.
  await keepHere(app, 'visit_plan_templates', names.map((name, place) => ({ uuid: name, name, details: JSON.stringify(week(place < 28 ? { 1: [5] } : { 6: [5] })) }))); // prettier-ignore
  const { list, days } = show<TemplateListParts>(TemplateListPage);
  // Set before the list is entered, so that the first read already respects it. Saturday alone is
  // enough for a match, as no template has a Sunday.
  days.set([6, 7]);
  await list.enter();
  expect(list.rows().map(({ name }) => name)).toEqual(['Round 28', 'Round 29']);
  // The text also fits 'Round 09' and 'Round 19', which the weekdays keep out.
  await list.search('9');
  expect(list.rows().map(({ name }) => name)).toEqual(['Round 29']);
});

it('saves a template when it is left, and asks about one that lacks its name', async () => {
  await logIn();
  await keepHere(app, 'accounts', [{ id: 5, name: 'Store 5' }]);
  // Only store 5 exists here, so 11 and 12 stand for stores that are gone.
  await keepHere(app, 'visit_plan_templates', [{ uuid: 'round', name: 'Round', details: JSON.stringify(week({ 1: [11, 5, 12] })) }]); // prettier-ignore
  const page = show<TemplateParts>(TemplateDetailPage, 'round');
  // Missing stores come first and in reverse, hence 12 before 11, followed by the one that was
  // found.
  await vi.waitFor(() => expect(page.shown().map(({ id }) => id)).toEqual([12, 11, 5]));
  page.remove({ id: 12 });
  const stored = () => app.get(VisitPlanTemplateService).findOneLocalP({ uuid: 'round' });
  const leave = () => app.get(LeaveScreenService).mayGo([page.editor]);
  // The template is complete, so leaving saves it without a question.
  expect([await leave(), asked]).toEqual([true, []]);
  expect((await stored())!.weekdays).toEqual(week({ 1: [11, 5] }));

  page.editor.merge({ name: ' ' });
  // A name of blanks counts as none. The question is answered with yes, so the screen may be left,
  // but the stored name below is still the old one.
  expect([await leave(), asked]).toEqual([true, ['templateList.message.dialog.leavePage']]);
  expect((await stored())!.name).toBe('Round');
});

it('changes no plan that was submitted on another device while its range was chosen', async () => {
  await logIn();
  const plan = { uuid: 'plan', name: 'Round', owner_id: ME, start_date: '2025-01-06', end_date: '2025-01-12' };
  await keepHere(app, 'visit_plans', [{ ...plan, approval_status_id: DRAFT }]);
  const page = openPlan();
  await vi.waitFor(() => expect(page.editor.state()).toBe('ready'));
  page.editor.merge({ end_date: '2025-01-19' });
  // Changes the stored plan behind the editor, which has loaded it as a draft.
  await app.get(VisitPlanService).updateLocal('plan', { approval_status_id: IN_APPROVAL });
  expect(await page.editor.leave!()).toBe('refused');
  // The refused input is kept in the editor and still counts as a change.
  expect(page.editor.isChanged()).toBe(true);
  expect(await app.get(VisitPlanService).findOneLocalP({ uuid: 'plan' })).toMatchObject({ end_date: '2025-01-12' });
});
