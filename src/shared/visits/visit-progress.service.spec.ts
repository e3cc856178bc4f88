import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { clock } from '../../core/clock';
import { VisitStatus } from '../../database/entities/visits/visit';
import { VisitProgressService } from './visit-progress.service';

const VISIT = { uuid: 'visit' };
const coords = { latitude: 51.5, longitude: 0.1 };

let device: Device;
let app: Injector;
let progress: VisitProgressService;

beforeEach(async () => {
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('rep.quorvane');
  await keepHere(app, 'visits', [{ ...VISIT, status_id: VisitStatus.PLANNED, visit_notes: 'Bring samples' }]);
  progress = app.get(VisitProgressService);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

const at = (time: string) => vi.spyOn(clock, 'now').mockReturnValue(Date.parse(`${time}Z`));

it('keeps time and position of each step, and the first check-out of a reopened visit where asked to', async () => {
  at('2024-05-06T08:00:00');
  expect(await progress.checkIn(VISIT, { coords, cn_coords: { cn_lat: 51.6, cn_lon: 0.2 } })).toMatchObject({
    status_id: VisitStatus.IN_PROGRESS,
    checkin_datetime: '2024-05-06 08:00:00',
    checkin_latitude: '51.6',
    checkin_longitude: '0.2',
  });
  at('2024-05-06T10:00:00');
  const done = await progress.checkOut(VISIT, { coords }, { activity_type_ids: [7, 8] });
  const first = { checkout_datetime: '2024-05-06 10:00:00', checkout_latitude: '51.5' };
  expect(done).toMatchObject({ ...first, status_id: VisitStatus.COMPLETED, activity_type_ids: '[7,8]' });

  at('2024-05-06T15:00:00');
  expect(await progress.reopen(VISIT, { visit_notes: '' })).toMatchObject({ ...first, visit_notes: '' });
  const again = await progress.checkOutAgain(VISIT, { visit_notes: 'Sold two' });
  expect(again).toMatchObject({ ...first, status_id: VisitStatus.COMPLETED, visit_notes: 'Sold two' });
});

it('empties the position when none was found, leaves it when none was asked for', async () => {
  await progress.checkIn(VISIT, { coords });
  expect(await progress.checkIn(VISIT)).toMatchObject({ checkin_latitude: '51.5' });
  expect(await progress.checkIn(VISIT, { code: 1 })).toMatchObject({ checkin_latitude: null, checkin_longitude: null });
});

it('does not store a visit anew that was removed meanwhile', async () => {
  await expect(progress.checkIn({ uuid: 'gone' })).rejects.toThrow('gone');
});
