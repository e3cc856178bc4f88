import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere, localTable } from '../../../../../testing/local-rows';
import { clock } from '../../../../core/clock';
import { NoticesService } from '../../../../core/notices.service';
import { VisitStatus } from '../../../../database/entities/visits/visit';
import { Position, PositionFailure } from '../../../../platform/position';
import { VisitService } from '../../../../services/visits/visit.service';
import { JobQueueService } from '../../../../sync/queue/job-queue.service';
import { VisitStepsService } from './visit-steps.service';

const { PLANNED, IN_PROGRESS, COMPLETED, CANCELED } = VisitStatus;
const OWNER = 1022;
const current = vi.fn();

let device: Device;
let app: Injector;

async function start(user: string): Promise<VisitStepsService> {
  app = await device.logIn(user);
  await keepHere(app, 'visits', [
    { uuid: 'visit', owner_id: OWNER, status_id: PLANNED },
    { uuid: 'left open', owner_id: OWNER, status_id: IN_PROGRESS, checkin_datetime: '2024-05-05 08:00:00' },
  ]);
  return app.get(VisitStepsService);
}
const visit = async () => (await app.get(VisitService).findOneLocalP({ uuid: 'visit' }))!;
const row = async (uuid: string) => (await localTable(app, 'visits').findOne({ uuid }))!;
const at = (time: string) => vi.spyOn(clock, 'now').mockReturnValue(Date.parse(`${time}Z`));
/** The visits that leave by themselves. */
const leaving = async () => {
  const jobs = await app.get(JobQueueService).getPendingJobs();
  return jobs.map((job) => job.payload_value.eventParams?.['uuid']).sort();
};

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }), [{ provide: Position, useValue: { current } }]);
  current.mockReset().mockResolvedValue({ coords: { latitude: 18.5, longitude: 73.8 } });
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

it('checks in, ends what was left open, and lets both leave', async () => {
  const steps = await start('planner.sfa');
  at('2024-05-06T09:00:00');
  await steps.checkIn(await visit());
  expect(await row('visit')).toMatchObject({
    status_id: IN_PROGRESS,
    checkin_datetime: '2024-05-06 09:00:00',
    checkin_latitude: '18.5',
  });
  expect(await row('left open')).toMatchObject({ status_id: COMPLETED, checkout_datetime: '2024-05-05 23:59:59' });
  expect(await leaving()).toEqual(['left open', 'visit']);
});

it.each([
  ['planner.sfa', { status_id: IN_PROGRESS, checkin_latitude: null }, 0],
  ['telesales.sfa', { status_id: PLANNED, checkin_datetime: null }, 1],
])('without a position %s gets %o', async (user, expected, messages) => {
  const steps = await start(user);
  const told = vi.spyOn(app.get(NoticesService), 'showError');
  current.mockRejectedValue(new PositionFailure(1, 'Denied'));
  await steps.checkIn(await visit());
  expect(await row('visit')).toMatchObject(expected);
  await vi.waitFor(() => expect(told).toHaveBeenCalledTimes(messages));

  current.mockResolvedValue({ coords: { latitude: 18.5, longitude: 73.8 } });
  await steps.checkIn(await visit());
  expect(app.get(NoticesService).errors()).toEqual([]);
});

it('has the time of the tap, however long the phone slept before it knew its position', async () => {
  const steps = await start('planner.sfa');
  const slept = (answer: () => unknown) =>
    current.mockImplementationOnce(async () => {
      at('2024-05-06T13:00:00');
      return answer();
    });
  at('2024-05-06T11:00:00');
  slept(() => ({ coords: { latitude: 18.5, longitude: 73.8 } }));
  await steps.checkIn(await visit());
  at('2024-05-06T12:00:00');
  slept(() => {
    throw new PositionFailure(3, 'Late');
  });
  await steps.checkOut(await visit(), { visit_notes: 'Done' });
  expect(await row('visit')).toMatchObject({
    checkin_datetime: '2024-05-06 11:00:00',
    checkout_datetime: '2024-05-06 12:00:00',
  });
});

it('keeps the first check-out of a visit that was held by telephone and reopened', async () => {
  const steps = await start('telesales.sfa');
  await steps.checkInWithCall(await visit());
  expect(current).not.toHaveBeenCalled();
  expect(await row('visit')).toMatchObject({ checked_in_with_call: 1, checkin_latitude: null });

  at('2024-05-06T10:00:00');
  await steps.checkOut(await visit(), { activity_type_ids: '[360001]', visit_notes: 'Call back' });
  await steps.reopen(await visit());
  at('2024-05-06T15:00:00');
  await steps.checkOut(await visit(), { activity_type_ids: '[360002]', visit_notes: 'Ordered' });
  expect(await row('visit')).toMatchObject({
    status_id: COMPLETED,
    checkout_datetime: '2024-05-06 10:00:00',
    activity_type_ids: '[360002]',
    visit_notes: 'Ordered',
  });
});

it('changes nothing when a step is given up while the device looks for its position', async () => {
  const steps = await start('planner.sfa');
  const givenUp = async (step: (until: AbortSignal) => Promise<unknown>) => {
    const user = new AbortController();
    // It never finds any: whoever left is not waited for.
    current.mockImplementationOnce(() => new Promise(() => setTimeout(() => user.abort())));
    return step(user.signal);
  };
  const planned = await visit();
  await givenUp((until) => steps.checkIn(planned, until));
  expect(await row('visit')).toMatchObject({ status_id: PLANNED, checkin_datetime: null });
  expect(await row('left open')).toMatchObject({ status_id: IN_PROGRESS });

  await steps.checkIn(planned);
  const begun = await visit();
  const values = { activity_type_ids: '[360001]', visit_notes: 'Too early' };
  expect(await givenUp((until) => steps.checkOut(begun, values, until))).toBe(false);
  expect(await row('visit')).toMatchObject({ status_id: IN_PROGRESS, checkout_datetime: null });
});

it('cancels a visit for a reason', async () => {
  const steps = await start('planner.sfa');
  await steps.cancel(await visit(), 370003);
  expect(await row('visit')).toMatchObject({ status_id: CANCELED, rejection_reason_id: 370003 });
  expect(await leaving()).toEqual(['visit']);
});
