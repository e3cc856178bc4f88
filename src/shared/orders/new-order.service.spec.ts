/*
 * Runs `NewOrderService` on a new test device for each test, logged in to a back end created
 * empty. `start` returns nothing and handles its own failures, so the tests read its outcome
 * elsewhere: in the local table, the job queue, the fake router and the mocked notices.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { FakeRouter } from '../../../testing/router';
import { UtilityService } from '../../core/utility.service';
import { DatabaseService } from '../../database/database.service';
import { JobQueueService } from '../../sync/queue/job-queue.service';
import { SyncDates } from '../../sync/sync-dates.service';
import { NewOrderService } from './new-order.service';

const utility = { endNotices: vi.fn(), handleError: vi.fn(), presentI18nToast: vi.fn() };

let device: Device;
let app: Injector;

beforeEach(async () => {
  // The mocks outlive a test, so earlier calls must go before `lastCall` is read.
  vi.resetAllMocks();
  device = new Device(createBackend({ empty: true }), [{ provide: UtilityService, useValue: utility }]);
  app = await device.logIn('rep.sfa');
});
afterEach(() => device.end());

it('creates an order, queues it and opens it', async () => {
  await keepHere(app, 'pricelists', [{ id: 5, type_id: 180008 }]);
  await app.get(NewOrderService).start({ accountId: 1 });
  const [order] = (await localTable(app, 'direct_orders').find({})) as unknown as { uuid: string }[];
  expect(await app.get(JobQueueService).isOnQueue('single_sync_direct_orders')).toBe(true);
  expect(app.get(FakeRouter).sentTo).toEqual([['/sfa-talu/order-detail', order.uuid]]);
});

// The three starts take the three branches of `explain` in turn: price lists never read, read but
// none there, and a failure that is not about price lists.
it('tells the true reason when there is no order', async () => {
  const orders = app.get(NewOrderService);
  await orders.start({ accountId: 1 });
  expect(utility.presentI18nToast.mock.lastCall![0].key).toBe('directOrders.messages.noPricelistsYet');

  // With a date stored `isReady` turns true, so the same missing price list now goes to
  // `handleErrorPricelist` instead of the toast.
  await app.get(SyncDates).write('pricelists', '2024-05-01 10:00:00');
  await orders.start({ accountId: 1 });
  expect(utility.handleError.mock.lastCall![2]).toBe('directOrders.messages.pricelistErrorMessage');

  await keepHere(app, 'pricelists', [{ id: 5, type_id: 180008 }]);
  const full = Object.assign(new Error('No room'), { code: 'full' });
  vi.spyOn(app.get(DatabaseService), 'run').mockRejectedValue(full);
  await orders.start({ accountId: 1 });
  expect(utility.handleError).toHaveBeenLastCalledWith(full, 'new-order');
  expect(app.get(FakeRouter).sentTo).toEqual([]);
});
