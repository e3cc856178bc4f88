/*
 * Tests the availability check against a local database with an empty back end and a fixed clock.
 * Each test starts from one account, three product clusters and two visits, one known to the back
 * end and one without an id. What was stored is read back through the service itself.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere } from '../../../../../testing/local-rows';
import { clock } from '../../../../core/clock';
import { AccountSalesRegion } from '../../../../database/entities/accounts/account';
import { AvailabilityService } from './availability.service';

const NOW = '2026-05-20T08:15:30.000Z';
const BEFORE = '2026-05-19T10:00:00.000Z';

let device: Device;
let app: Injector;
let availability: AvailabilityService;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  // The service takes its times from this clock, so moving it between calls shows which call
  // stamped a row.
  vi.spyOn(clock, 'now').mockReturnValue(Date.parse(NOW));
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('planner.sfa');
  availability = app.get(AvailabilityService);
  await keepHere(app, 'accounts', [{ id: 3, region_of_sales_id: AccountSalesRegion.GUJARAT_AND_APT }]);
  await keepHere(app, 'visits', [
    { id: 5, uuid: 'known', account_id: 3 },
    { id: null, uuid: 'new', account_id: 3 },
  ]);
  // The clusters get the ids 1, 2 and 3 in this order.
  const names = ['Interior Emulsion', 'Satin Enamel', 'Wall Putty'];
  await keepHere(app, 'product_clusters', names.map((name, place) => ({ id: place + 1, name }))); // prettier-ignore
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

/**
 * Reads anew on each call, so a test sees the stored marks and not those of an earlier row object.
 */
const clusters = async (visit = 'known') => (await availability.read(visit))!.clusters;
const shown = async () => (await clusters()).map((row) => [row.product_cluster_name, row.is_available, row.checked_at]);

it('takes what a store should have for missing, and stamps what was found when the check is complete', async () => {
  vi.mocked(clock.now).mockReturnValue(Date.parse(BEFORE));
  await availability.begin((await availability.read('known'))!.visit);
  const [emulsion, enamel] = await clusters();
  // Both go from 0 to 1.
  for (const row of [emulsion, enamel]) await availability.toggle(row);
  // Needs a fresh row: the enamel read above still says 0 and would be set to 1 again. This one
  // says 1 and goes back to 0, which is why enamel keeps the earlier time.
  await availability.toggle((await clusters())[1]);
  vi.mocked(clock.now).mockReturnValue(Date.parse(NOW));
  await availability.complete(await clusters());
  expect(await shown()).toEqual([
    ['Interior Emulsion', 1, NOW],
    ['Satin Enamel', 0, BEFORE],
    ['Wall Putty', 0, BEFORE],
  ]);
});

it('shows each cluster once, and none to a visit without an id', async () => {
  const row = { product_cluster_id: 1, account_id: 3 };
  // The first two rows compete for one cluster of visit 5, and the one with the update time wins.
  // The third has no visit id, like the new visit, and must still not be listed for it.
  await keepHere(app, 'account_product_cluster', [
    { ...row, id: 1, visit_id: 5, is_available: 1, updated_at: '2026-05-20 08:00:00' },
    { ...row, id: 2, visit_id: 5, is_available: 0 },
    { ...row, id: 3, visit_id: null, is_available: 0 },
  ]);
  expect([(await shown()).map(([, isAvailable]) => isAvailable), await clusters('new')]).toEqual([[1], []]);
});
