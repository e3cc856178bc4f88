/*
 * Tests the list of the user's own plans and what happens when a rejected one is opened. The page
 * is made without a template, and the tests work on its list, tab and opening directly. Its
 * questions are answered by mocks, while plans and visits are real rows on a simulated device.
 * What counts in the end is what is stored there and whether the router was sent anywhere.
 */
import { runInInjectionContext, type Injector, type WritableSignal } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere } from '../../../../../testing/local-rows';
import { FakeRouter } from '../../../../../testing/router';
import { clock } from '../../../../core/clock';
import { VisitPlanStatus, type VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { VisitService } from '../../../../services/visits/visit.service';
import { CurrentUser } from '../../../../session/current-user';
import type { PagedList } from '../../../../shared/lists/paged-list';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { MyVisitPlansPage } from './my-visit-plans.page';

const { DRAFT, APPROVED, REJECTED } = VisitPlanStatus;
const ME = 1013;
/**
 * `askEither` has three answers: true, false, and undefined for none. `askFor` is the second
 * question, before something is deleted.
 */
const confirm = { askEither: vi.fn(), askFor: vi.fn() };

let device: Device;
let app: Injector;
/**
 * These members are not public, so the page is cast to the part that the tests use.
 */
let page: {
  list: PagedList<VisitPlan>;
  tab: WritableSignal<'current' | 'history'>;
  opening: { start(plan: VisitPlan): Promise<void> };
};

// The mocks are reset first, as that would also undo the clock and the silent console set after
// it.
beforeEach(async () => {
  vi.resetAllMocks();
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2026, 4, 15, 12));
  device = new Device(createBackend({ empty: true }), [
    { provide: CurrentUser, useValue: { user: () => ({ id: ME }) } },
    { provide: ConfirmService, useValue: confirm },
    { provide: PickerService, useValue: {} },
  ]);
  app = await device.logIn('rep.sfa');
  // Ids count from 1 in this order, so 6 is the rejected plan and 7 the draft. Number 8 is a copy
  // of the draft with another owner and must not be listed.
  const plans = [
    ['2026-01-31', APPROVED],
    ['2026-02-01', APPROVED],
    ['2026-04-30', APPROVED],
    ['2026-05-14', APPROVED],
    ['2026-05-15', APPROVED],
    ['2026-06-30', REJECTED],
    ['2026-07-31', DRAFT],
  ].map(([end_date, approval_status_id], id) => ({ id: id + 1, owner_id: ME, name: end_date, start_date: end_date, end_date, approval_status_id })); // prettier-ignore
  await keepHere(app, 'visit_plans', [...plans, { ...plans[6], id: 8, owner_id: 1012 }]);
  // Two visits for plan 6 and one for plan 7; no plan has a stored count.
  await keepHere(app, 'visits', [6, 6, 7].map((plan, id) => ({ id, visit_plan_uuid: `visit_plans-${plan}` }))); // prettier-ignore
  page = runInInjectionContext(app, () => new MyVisitPlansPage()) as never;
  // The rows are there once this is done, and the tests read them at once.
  await page.list.enter();
});
afterEach(() => device.end());

const stored = (id: number) => app.get(VisitPlanService).findOneLocalP({ uuid: `visit_plans-${id}` });
const listed = () => page.list.rows().map(({ name, number_total_visits }) => [name, number_total_visits]);

it('lists what ends today or later, or ended of late, and changes only a draft that was never counted', async () => {
  // The plan that ends on the day of the test is still a current one. The counts are those of the
  // visits, although none was stored.
  expect(listed()).toEqual([
    ['2026-05-15', 0],
    ['2026-06-30', 2],
    ['2026-07-31', 1],
  ]);
  // The count of the draft is stored a little after the list is shown, hence the wait. The
  // rejected plan shows its 2 as well, but stays unchanged, so just the draft waits to be sent.
  await vi.waitFor(async () => expect(await stored(7)).toMatchObject({ number_total_visits: 1 }));
  expect(await app.get(VisitPlanService).unsentUuids()).toEqual(['visit_plans-7']);
  page.tab.set('history');
  await vi.waitFor(() => expect(listed().map(([name]) => name)).toEqual(['2026-02-01', '2026-04-30']));
});

// `isSure` is missing where the second question is not expected. `opened` is how often the router
// was sent on: once after adjusting, which also makes the plan a draft again.
it.each([
  { does: 'adjusts it', answer: true, status: DRAFT, visits: 2, opened: 1 },
  { does: 'leaves it', answer: undefined, status: REJECTED, visits: 2, opened: 0 },
  { does: 'deletes it', answer: false, isSure: true, status: undefined, visits: 0, opened: 0 },
  { does: 'is not sure', answer: false, isSure: false, status: REJECTED, visits: 2, opened: 0 },
])('a rejected plan tells why, and its owner $does', async ({ answer, isSure, status, visits, opened }) => {
  confirm.askEither.mockResolvedValue(answer);
  confirm.askFor.mockResolvedValue(isSure);
  // The second row is plan 6, which ends on 30 June.
  await page.opening.start(page.list.rows()[1]);
  const plan = await stored(6);
  // A deleted plan may still have its row, so a `deleted_at` counts as gone. Its visits have to go
  // with it.
  expect(plan?.deleted_at ? undefined : plan?.approval_status_id).toBe(status);
  const left = await app.get(VisitService).findLocalP({ visit_plan_uuid: 'visit_plans-6', deleted_at: null });
  expect([left.length, app.get(FakeRouter).sentTo.length]).toEqual([visits, opened]);
});
