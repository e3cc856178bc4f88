import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { record } from '../../testing/records';
import { AccountContactService } from '../services/contacts/account-contact.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { SavedRecordsService } from './saved-records.service';
import { SynchronizationService } from './synchronization.service';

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
  // His full synchronisation reads before it sends, so that a later change of a colleague wins.
  ['rep.quorvane', 0],
  // His leaves contacts out.
  ['deco.quorvane', 1],
])('%s gets %i jobs for a saved contact, also when the app looks for what it forgot', async (user, jobs) => {
  const app = await device.logIn(user);
  const { uuid } = await app.get(AccountContactService).upsertLocalP(record('contacts', { account_id: 1 }));
  await app.get(SavedRecordsService).send({ table: 'contacts', uuid }, 'with the synchronisation');
  await app.get(SynchronizationService).sendWhatWasLeft();
  const queued = await app.get(JobQueueService).getPendingJobs();
  expect(queued.map(({ payload_value }) => payload_value.eventParams?.['uuid'])).toEqual(Array(jobs).fill(uuid));
});
