/*
 * Checks that an open review follows the stored plan: new figures appear in it, and a plan that is
 * a draft again can no longer be decided on. A manager logs in on a device with an empty backend
 * and gets one plan in approval as a local row. The modal is created as a plain class, without its
 * template, and the changes go through VisitPlanService, as the live read has to notice them.
 */
import { ElementRef, runInInjectionContext, type InputSignal, type Signal } from '@angular/core';
import { SIGNAL } from '@angular/core/primitives/signals';
import { afterEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere } from '../../../../../testing/local-rows';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { PlanReviewModal, type TeamPlan } from './plan-review.modal';

const { DRAFT, IN_APPROVAL } = VisitPlanStatus;

let device: Device;
afterEach(() => device.end());

it('shows a manager the plan as its owner has submitted it since, and offers no decision about a recalled one', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }), [
    { provide: ConfirmService, useValue: {} },
    { provide: ElementRef, useValue: {} },
  ]);
  const app = await device.logIn('manager.sfa');
  await keepHere(app, 'visit_plans', [{ id: 1, number_total_visits: 23, approval_status_id: IN_APPROVAL }]);
  const plans = app.get(VisitPlanService);
  const plan = (await plans.findOneLocalP({ id: 1 })) as TeamPlan;
  const modal = runInInjectionContext(app, () => new PlanReviewModal());
  // No template binds the required input, and reading it unset would throw. So the value is put in
  // through the inner node of the signal, before stored is first read.
  const input = (modal.plan as InputSignal<TeamPlan>)[SIGNAL];
  input.applyValueToInputSignal(input, plan);
  const shown = modal as unknown as { stored: Signal<TeamPlan>; isInApproval: Signal<boolean> };
  expect([shown.stored().number_total_visits, shown.isInApproval()]).toEqual([23, true]);

  await plans.upsertLocalP({ uuid: plan.uuid, number_total_visits: 21 });
  // The live read answers later, so the expectation is repeated until it holds. The status must
  // still be in approval, as only the total was changed.
  await vi.waitFor(() => expect([shown.stored().number_total_visits, shown.isInApproval()]).toEqual([21, true]));
  await plans.upsertLocalP({ uuid: plan.uuid, approval_status_id: DRAFT });
  await vi.waitFor(() => expect(shown.isInApproval()).toBe(false));
});
