/*
 * Tests when a position may be taken for an account and what taking it leaves behind.
 * Confirmation, geolocation and translation are replaced by stubs, so `start` runs through without
 * a dialog or a real position. The first test checks the offer against stored addresses in
 * different approval states; the second follows one failed and one successful attempt down to the
 * local row and the job queue.
 */
import { runInInjectionContext, type Injector } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere, localTable } from '../../../../../testing/local-rows';
import { AddressType } from '../../../../database/entities/accounts/address';
import { ApprovalStatus } from '../../../../database/entities/approvals/approval';
import { Position } from '../../../../platform/position';
import { AddressService } from '../../../../services/accounts/address.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { JobQueueService } from '../../../../sync/queue/job-queue.service';
import { positionCapture } from './position-capture';

const { OPEN, IN_APPROVAL, APPROVED, REJECTED, IN_CANCELATION } = ApprovalStatus;
const ACCOUNT = 5;
/**
 * Shared by all tests of the file and therefore reset before each, with a position as its default
 * result.
 */
const current = vi.fn();

let device: Device;
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  current.mockReset().mockResolvedValue({ coords: { latitude: 18.5, longitude: 73.8 } });
  device = new Device(createBackend({ empty: true }), [
    { provide: ConfirmService, useValue: { ask: async () => true } },
    { provide: Position, useValue: { current } },
    { provide: TranslateService, useValue: { instant: (key: string) => key } },
  ]);
  app = await device.logIn('planner.sfa');
});
afterEach(() => device.end());

const capture = () => runInInjectionContext(app, () => positionCapture(() => ACCOUNT));
const addresses = () => localTable(app, 'addresses').find({ account_id: ACCOUNT });

// An empty list allows a new position, and so do states that are all rejected or in cancelation.
// One other state is enough to forbid it, even null, which a row without an approval status has.
it.each([
  [[], true],
  [[REJECTED, IN_CANCELATION], true],
  [[REJECTED, APPROVED], false],
  [[IN_APPROVAL], false],
  [[OPEN], false],
  [[null], false],
])('with positions in the states %o a new one is offered: %s', async (states, expected) => {
  const taken = { account_id: ACCOUNT, type_id: AddressType.sfaAppVisit };
  // The first row is approved but of another type. It must not count, or the cases that expect
  // `true` would fail.
  await keepHere(app, 'addresses', [
    { id: 1, account_id: ACCOUNT, type_id: 230001, approval_status_id: APPROVED },
    ...states.map((approval_status_id, place) => ({ id: place + 2, ...taken, approval_status_id })),
  ]);
  const read = vi.spyOn(app.get(AddressService), 'findLocalP');
  const { isOffered } = capture();
  // Nothing is offered before it is known.
  expect(isOffered()).toBe(false);
  await vi.waitFor(() => expect(read).toHaveResolved());
  // `false` is also the value before the read, so waiting for the expected value could pass too
  // early. The test waits for the read instead, then one more turn for its result to arrive.
  await new Promise((resolve) => setTimeout(resolve));
  expect(isOffered()).toBe(expected);
});

it('stores where the user stands and lets it leave, once; nothing without a position', async () => {
  const position = capture();
  await vi.waitFor(() => expect(position.isOffered()).toBe(true));
  current.mockRejectedValueOnce({ code: 1 });
  await position.start();
  expect(await addresses()).toEqual([]);

  // Two starts at the same time must leave a single row, with the coordinates stored as text.
  await Promise.all([position.start(), position.start()]);
  expect(await addresses()).toMatchObject([{ type_id: AddressType.sfaAppVisit, lat: '18.5', lon: '73.8', main_address: 0 }]); // prettier-ignore
  expect(position.isOffered()).toBe(false);
  // The row is not just stored here: sending it at once has put its job on the queue.
  expect(await app.get(JobQueueService).isOnQueue('single_sync_addresses')).toBe(true);
});
