/*
 * Creates the visit list of a plan's day without a template and checks that handing it a new order
 * changes what its live read shows. The local rows go in first: a draft plan, three visits and an
 * event for each. Only then is the component built, and the test waits for the first read before
 * it reorders.
 */
import { runInInjectionContext } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere } from '../../../../../testing/local-rows';
import type { Visit } from '../../../../database/entities/visits/visit';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import type { LiveRead } from '../../../../shared/lists/live-read';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { PlanVisitsComponent } from './plan-visits.component';

let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }), [
    { provide: ConfirmService, useValue: {} },
    { provide: PickerService, useValue: {} },
  ]);
});
afterEach(() => device.end());

it('goes on from the latest order when another visit is moved', async () => {
  const app = await device.logIn('rep.sfa');
  const plan = { id: 1, uuid: 'plan', approval_status_id: VisitPlanStatus.DRAFT };
  await keepHere(app, 'visit_plans', [plan]);
  // The index becomes sort_order, so a, b and c start at 0, 1 and 2.
  const visits = ['a', 'b', 'c'].map((uuid, sort_order) => ({ uuid, sort_order, visit_plan_uuid: 'plan' }));
  await keepHere(app, 'visits', visits);
  const event = { start: '2027-03-02 12:00:00', end: '2027-03-02 13:00:00' };
  await keepHere(app, 'calendar_events', visits.map(({ uuid }) => ({ uuid: `of ${uuid}`, eventable_uuid: uuid, ...event }))); // prettier-ignore

  const day = runInInjectionContext(app, () => new PlanVisitsComponent()) as unknown as {
    visits: LiveRead<Visit[]>;
    order(visits: Visit[]): void;
  };
  // No template binds the inputs here, so plain functions take the place of plan and day.
  Object.assign(day, { plan: () => plan, day: () => '2027-03-02' });
  const shown = () => day.visits.value()?.map(({ uuid }) => uuid);
  await vi.waitFor(() => expect(shown()).toEqual(['a', 'b', 'c']));
  // reverse() works in place. Without the copy it would turn round the array that the live read
  // holds, and the expectation below could pass without the new order having been taken over.
  day.order([...day.visits.value()!].reverse());
  await vi.waitFor(() => expect(shown()).toEqual(['c', 'b', 'a']));
});
