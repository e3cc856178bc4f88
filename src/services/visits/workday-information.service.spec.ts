import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, SENT } from '../../../testing/local-rows';
import { clock } from '../../core/clock';
import { DateTimeHelper } from '../../core/date-time-helper';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { WorkdayInformationService } from './workday-information.service';

/** 00:30 on the 7th in Johannesburg. */
const NOW = Date.UTC(2024, 4, 6, 22, 30);

let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  vi.spyOn(clock, 'now').mockReturnValue(NOW);
  backend = createBackend({ empty: true, now: () => NOW });
  device = new Device(backend);
  app = await device.logIn('planner.sfa');
  DateTimeHelper.setDefaultTimezone('Africa/Johannesburg');
});
afterEach(async () => {
  DateTimeHelper.setDefaultTimezone(null);
  vi.restoreAllMocks();
  await device.end();
});

const created = (time: string) => ({ created_at: `2024-05-06 ${time}:00` });

it.each<[string, boolean, Record<string, unknown>[]]>([
  ['none', true, []],
  ['one of yesterday, which is still today in UTC', true, [{ start_datetime: '2024-05-06 23:30:00' }]],
  ['one of today', false, [{ start_datetime: '2024-05-07 00:10:00' }]],
  [
    'one of today that was deleted',
    true,
    [{ start_datetime: '2024-05-07 00:10:00', deleted_at: '2024-05-06 22:20:00' }],
  ],
  [
    'several, the last of today',
    false,
    [
      { id: 1, start_datetime: '2024-05-07 00:10:00', ...created('22:10') },
      { id: 2, start_datetime: '2024-05-06 08:00:00', ...created('06:00') },
    ],
  ],
])('with %s an entry is due: %s', async (_, isDue, rows) => {
  await keepHere(app, 'workday_information', rows);
  expect(await app.get(WorkdayInformationService).isEntryDue()).toBe(isDue);
});

it('a day that another device has begun is not asked for again, and a silent back end holds nobody up', async () => {
  const workdays = app.get(WorkdayInformationService);
  const { id: owner_id } = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
  await keepHere(app, 'workday_information', [{ start_datetime: '2024-05-06 08:00:00', ...created('06:00') }]);
  backend.data.insert('workday_information', { uuid: 'tablet', owner_id, start_datetime: '2024-05-07 00:10:00' });
  const { fetch } = backend;
  backend.fetch = () => new Promise(() => undefined);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const due = workdays.isEntryDue();
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(3000);
    expect(await Promise.race([due, 'waits'])).toBe(true);
  });
  vi.useRealTimers();

  backend.fetch = fetch;
  expect(await workdays.isEntryDue()).toBe(false);
  expect(await workdays.latestHere()).toMatchObject({ uuid: 'tablet' });
});

it('a device without records asks the back end for those of the last days', async () => {
  const workdays = app.get(WorkdayInformationService);
  const mine = { owner_id: backend.data.rows('users').find((user) => user['username'] === 'planner.sfa')!.id };
  backend.data.load('workday_information', [
    { uuid: 'old', ...mine, ...SENT, start_datetime: '2024-05-01 08:00:00' },
    { uuid: 'foreign', owner_id: 1, ...SENT, start_datetime: '2024-05-07 00:10:00' },
  ]);
  expect(await workdays.isEntryDue()).toBe(true);
  backend.data.insert('workday_information', { uuid: 'today', ...mine, start_datetime: '2024-05-07 00:10:00' });
  device.network.online = false;
  expect(await workdays.isEntryDue()).toBe(true);
  device.network.online = true;
  expect(await workdays.isEntryDue()).toBe(false);
  expect(await workdays.findLocalP()).toMatchObject([{ uuid: 'today' }]);
  expect(await workdays.unsentUuids()).toEqual([]);
});

it('a day that was ended while the latest ones were read stays ended', async () => {
  const workdays = app.get(WorkdayInformationService);
  const { id: owner_id } = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
  backend.data.insert('workday_information', { uuid: 'day', owner_id, start_datetime: '2024-05-06 08:00:00' });
  await workdays.isEntryDue();
  const { fetch } = backend;
  backend.fetch = async (request) => {
    const answer = await fetch(request);
    backend.fetch = fetch;
    await workdays.upsertLocalP({ uuid: 'day', end_datetime: '2024-05-06 17:00:00' });
    await workdays.push('day');
    return answer;
  };
  await workdays.isEntryDue();
  expect(await workdays.latestHere()).toMatchObject({ uuid: 'day', end_datetime: '2024-05-06 17:00:00' });
});
