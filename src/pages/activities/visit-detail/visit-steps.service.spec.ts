import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere, localTable } from '../../../../testing/local-rows';
import { NoticesService } from '../../../core/notices.service';
import { VisitStatus } from '../../../database/entities/visits/visit';
import { Position, PositionFailure } from '../../../platform/position';
import { AuthenticatedUserService } from '../../../session/authenticated-user.service';
import { VisitStepsService } from './visit-steps.service';

const FRANCE = 77;
const VISIT = { uuid: 'visit' };

let device: Device;
let app: Injector;
const current = vi.fn();

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  current.mockReset();
  device = new Device(createBackend({ empty: true }), [{ provide: Position, useValue: { current } }]);
  app = await device.logIn('coatings.quorvane');
  await keepHere(app, 'visits', [{ ...VISIT, status_id: VisitStatus.PLANNED, visit_notes: 'Bring samples' }]);
  await keepHere(app, 'std_list_items', [{ id: FRANCE, type: 'SelectionCountries', value: 'France' }]);
});
afterEach(() => device.end());

const stored = async () => (await localTable(app, 'visits').findOne(VISIT))!;

it.each([1, 2, 3] as const)('changes nothing without a position (code %i), and says why', async (code) => {
  current.mockRejectedValue(new PositionFailure(code, 'No position'));
  const told = vi.spyOn(app.get(NoticesService), 'showError');
  expect(await app.get(VisitStepsService).checkIn(VISIT)).toBeUndefined();
  expect(await app.get(VisitStepsService).checkOut(VISIT, 'Done')).toBeUndefined();
  await vi.waitFor(() => expect(told).toHaveBeenCalledTimes(2));
  expect(await stored()).toMatchObject({
    status_id: VisitStatus.PLANNED,
    checkin_datetime: null,
    visit_notes: 'Bring samples',
  });
});

it('changes nothing and tells nothing when it is given up while the device looks for its position', async () => {
  const told = vi.spyOn(app.get(NoticesService), 'showError');
  const user = new AbortController();
  current.mockImplementation(() => new Promise(() => setTimeout(() => user.abort())));
  expect(await app.get(VisitStepsService).checkIn(VISIT, user.signal)).toBeUndefined();
  expect(await app.get(VisitStepsService).checkOut(VISIT, 'Done', user.signal)).toBeUndefined();
  expect(await stored()).toMatchObject({ status_id: VisitStatus.PLANNED, visit_notes: 'Bring samples' });
  expect(told).not.toHaveBeenCalled();
});

it('asks nobody from France for a position', async () => {
  const users = app.get(AuthenticatedUserService);
  const user = (await users.getAuthenticatedUserP())!;
  await users.setAuthenticatedUserP(Object.assign(user, { country_id: FRANCE }));
  await app.get(VisitStepsService).checkIn(VISIT);
  await app.get(VisitStepsService).checkOut(VISIT, 'Done');
  expect(current).not.toHaveBeenCalled();
  expect(await stored()).toMatchObject({
    status_id: VisitStatus.COMPLETED,
    checkout_datetime: expect.any(String) as string,
    checkin_latitude: null,
    checkout_latitude: null,
    visit_notes: 'Done',
  });

  await app.get(VisitStepsService).reopen(VISIT);
  expect(await stored()).toMatchObject({ status_id: VisitStatus.IN_PROGRESS, visit_notes: '' });
});
