/*
 * Checks how SynchronizationService keeps its dates in the key-value store: which keys a reset
 * rewrites, which keys are forgotten, and when a reconnect asks for a first synchronisation. Each
 * test calls start for an injector of its own, with login, database and queue replaced by stubs,
 * then compares what storage, settings and queue hold afterwards.
 */
import { expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { clock } from '../core/clock';
import { SettingsService } from '../core/settings.service';
import { DatabaseService } from '../database/database.service';
import { User } from '../database/entities/users/user';
import { KeyValueStore } from '../platform/key-value-store';
import { AuthService } from '../session/auth.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { SynchronizationService } from './synchronization.service';
import { UnsentRowsService } from './unsent-rows.service';

const INITIAL = '2016-01-01 00:00:00';
/**
 * Differs from INITIAL, so a rewritten key can be told from an untouched one. The last test sets
 * the clock to this same moment, where month 4 of Date.UTC is May.
 */
const LATER = '2024-05-01 10:00:00';

/**
 * The database names a second user whose name begins with "ann.", so keys of "ann.smith" also
 * begin like keys of the logged-in "ann" and must still be left alone.
 */
function start() {
  const queue = { resume: vi.fn(), retryGivenUpJobs: vi.fn(), createSyncJob: vi.fn() };
  const injector = createInjector([
    ...platformProviders(),
    { provide: AuthService, useValue: { loggedUser: () => new User({ username: 'ann' }) } },
    { provide: DatabaseService, useValue: { userNames: async () => ['ann', 'ann.smith'], isConnected: () => true } },
    { provide: JobQueueService, useValue: queue },
    { provide: UnsentRowsService, useValue: { queueMissingJobs: async () => undefined } },
  ]);
  return {
    queue,
    service: injector.get(SynchronizationService),
    settings: injector.get(SettingsService),
    storage: injector.get(KeyValueStore),
  };
}

it("resets the dates of the user's tables and no other key", async () => {
  const { service, storage } = start();
  // The last four keep LATER: latestSyncDate has no model part before a date suffix, and the
  // others do not begin with "ann.synchronization.".
  const expected: Record<string, unknown> = {
    'ann.synchronization.accounts.date': INITIAL,
    'ann.synchronization.accounts.quick_sync_date': INITIAL,
    // The catalogue's date is kept in unix seconds.
    'ann.synchronization.product-catalog.date': 1451606400,
    'ann.synchronization.latestSyncDate': LATER,
    'ann.specSynchronization.date': LATER,
    'ann.smith.synchronization.accounts.date': LATER,
    'joann.synchronization.accounts.date': LATER,
  };
  for (const key of Object.keys(expected)) await storage.set(key, LATER);
  await service.resetLatestSyncDates();
  for (const [key, value] of Object.entries(expected)) expect([key, await storage.get(key)]).toEqual([key, value]);
});

it('forgets all dates of a user whose database begins empty', async () => {
  const { service, storage } = start();
  const kept = ['ann.settings.language', 'ann.smith.synchronization.accounts.date'];
  const dates = ['ann.synchronization.accounts.date', 'ann.synchronization.latestSyncDate'];
  for (const key of [...kept, ...dates]) await storage.set(key, LATER);
  await service.forgetDates({ username: 'ann' });
  const left = await storage.keys();
  // Other keys may be in the store as well, so this asks just that the kept ones are among them.
  expect(left).toEqual(expect.arrayContaining(kept));
  expect(left.filter((key) => dates.includes(key))).toEqual([]);
});

it('queues a first synchronisation on reconnecting as long as none has ended', async () => {
  vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 1, 10));
  const { service, settings, queue } = start();
  await service.resumeAfterReconnecting();
  expect(queue.createSyncJob.mock.calls).toEqual([['first-sync']]);

  await service.setLatestSyncDate();
  expect([await service.getLatestSyncDateP(), settings.state.utcLatestSyncDate]).toEqual([LATER, LATER]);
  await service.resumeAfterReconnecting();
  expect(queue.createSyncJob).toHaveBeenCalledOnce();
  // Given-up jobs are retried on both reconnects, whether or not a first synchronisation was
  // queued.
  expect(queue.retryGivenUpJobs).toHaveBeenCalledTimes(2);
});
