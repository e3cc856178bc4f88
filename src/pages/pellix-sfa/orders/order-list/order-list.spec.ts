/*
 * Runs the rules of the tabs and of the day filter against rows stored on a test device, so it
 * checks which orders they find and not how the rules are written. Each test starts with a fresh
 * device and a logged-in user, stores its own orders and compares the ids that DirectOrderService
 * returns.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere } from '../../../../../testing/local-rows';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import type { WhereGroup, WhereRule } from '../../../../database/where-query';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { filterRules, NO_FILTER } from './order-filter';
import { ordersOf, type OrderTab } from './order-tabs';

let device: Device;
let app: Injector;

beforeEach(async () => {
  // The tests compare complete lists of ids, so there must be no orders besides those they store
  // themselves.
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('rep.sfa');
});
afterEach(async () => {
  // The time zone is a setting of DateTimeHelper and not of the device, so it would outlast the
  // test that sets it.
  DateTimeHelper.setDefaultTimezone(null);
  await device.end();
});

/**
 * Passes on nothing but the given rules; NOT_DELETED, which the page adds, is left out here.
 */
async function idsOf(rules: (WhereRule | WhereGroup)[]) {
  const found = await app.get(DirectOrderService).findLocalWhereP({ condition: 'AND', rules });
  return found.map(({ id }) => id);
}

it('shows each order under the tabs of its state', async () => {
  // Marks the orders for which a cancellation was asked. Those that carry it differ in the
  // outcome: 6 was rejected, 7 is still open and 8 is cancelled.
  const asked = { sent_cancellation_at: '2024-05-02 10:00:00' };
  await keepHere(app, 'direct_orders', [
    { id: 1, approval_status_id: 590001 },
    { id: 2, approval_status_id: 590002 },
    { id: 3, approval_status_id: 590003, send_status_id: null },
    { id: 4, approval_status_id: 590003, send_status_id: 9980003 },
    { id: 5, approval_status_id: 590004 },
    { id: 6, approval_status_id: 590004, ...asked },
    { id: 7, approval_status_id: 590005, status_id: 6930004, ...asked },
    { id: 8, approval_status_id: 590003, status_id: 6930004, ...asked },
  ]);
  // An order may stand under several tabs: 6 is both rejected and mailed, 8 both approved and
  // cancelled. Order 3 has no send status and must count as approved, not completed. The Record
  // type makes a new tab without an expectation a compile error.
  const expected: Record<OrderTab, number[]> = {
    all: [1, 2, 3, 4, 5, 6, 7, 8],
    draft: [1],
    submitted: [2],
    rejected: [5, 6],
    approved: [3, 8],
    completed: [4],
    mailed: [3, 4, 6],
    cancelled: [8],
    inCancellation: [7],
  };
  for (const [tab, ids] of Object.entries(expected)) {
    // A soft expectation lets the loop go on after a failure, so one run names every tab that is
    // wrong.
    expect.soft(await idsOf(ordersOf(tab as OrderTab)), tab).toEqual(ids);
  }
});

it('finds the orders of a day by the clock of the user', async () => {
  DateTimeHelper.setDefaultTimezone('Europe/Budapest');
  // Budapest is two hours ahead of UTC in May. The times lie one second outside and exactly on
  // each end of 2 May there, so the inner two, which get the ids 2 and 3, are to be found.
  const times = ['2024-05-01 21:59:59', '2024-05-01 22:00:00', '2024-05-02 21:59:59', '2024-05-02 22:00:00'];
  await keepHere(app, 'direct_orders', times.map((submitted_at, i) => ({ id: i + 1, submitted_at }))); // prettier-ignore
  expect(await idsOf(filterRules({ ...NO_FILTER, submissionDate: '2024-05-02' }))).toEqual([2, 3]);
});
