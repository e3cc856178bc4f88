import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { record } from '../../../testing/records';
import { clock } from '../../core/clock';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { AssortmentPlanService } from './assortment-plan.service';
import { MyAssortmentPlanService } from './my-assortment-plan.service';

let backend: Backend;
let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

it.each([
  { now: Date.UTC(2024, 10, 30), read: ['2024-11', '2024-12', '2025-01', '2025-12'] },
  { now: Date.UTC(2024, 11, 31, 23), read: ['2024-12', '2025-01', '2025-12'] },
  { now: Date.UTC(2025, 0, 1), read: ['2025-01', '2025-12'] },
])('reads the plans from this month on: $read', async ({ now, read }) => {
  const app = await device.logIn('rep.sfa');
  const plans = app.get(MyAssortmentPlanService);
  const owner_id = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!.id;
  const { id: account_id } = backend.data.insert('accounts', record('accounts', { owner_id }));
  for (const name of ['2023-12', '2024-10', '2024-11', '2024-12', '2025-01', '2025-12']) {
    const [year, month] = name.split('-').map(Number);
    backend.data.load('assortment_plans', [{ uuid: name, account_id, year, month: plans.getMonthId(month - 1) }]);
  }
  vi.spyOn(clock, 'now').mockReturnValue(now);
  await plans.synchronizeOneWayP();
  expect((await plans.findLocalP()).map(({ uuid }) => uuid).sort()).toEqual(read);
});

it('knows the months of the standard list', async () => {
  const plans = (await device.logIn('rep.sfa')).get(AssortmentPlanService);
  expect([-1, 0, 11, 12].map((month) => plans.getMonthId(month))).toEqual([3500001, 3500001, 3500012, 3500012]);
});
