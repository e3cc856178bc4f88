import { of, Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { NoticesService } from '../core/notices.service';
import { QueueJob } from '../database/entities/system/queue-job';
import { KeyValueStore } from '../platform/key-value-store';
import { AuthService } from '../session/auth.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import type { GivenUpJob } from '../sync/queue/job-runner';
import { DeleteObjectsService } from './delete-objects.service';

const KEY = 'ann.todelete.tmp';

const givenUp = (index: number, connectionLost = false): GivenUpJob => {
  const payload = JSON.stringify({ event: 'removeRemoteDeletedObjectsLocally', eventParams: { index } });
  return { job: new QueueJob({ payload, sync_id: 'cafe0001' }), connectionLost, logId: 'beef0001' };
};

let givenUp$: Subject<GivenUpJob>;
beforeEach(() => void (givenUp$ = new Subject()));

async function start() {
  const injector = createInjector([
    ...platformProviders(),
    { provide: AuthService, useValue: { authenticatedUser$: of({ username: 'ann' }) } },
    { provide: JobQueueService, useValue: { givenUp$ } },
  ]);
  const storage = injector.get(KeyValueStore);
  await storage.set(KEY, '3');
  const service = injector.get(DeleteObjectsService);
  await vi.waitFor(() => expect(service.state.currentDeleteIndex).toBe(3));
  return { service, storage, errors: injector.get(NoticesService).errors };
}

it('goes on where it was, and ends when the third job of a position is given up', async () => {
  const { service, storage, errors } = await start();
  expect(service.state).toEqual({ servicesCount: 12, currentDeleteIndex: 3, storageKey: KEY });
  // Two of one position, one of the next, and any number while the connection is lost are no reason to end.
  for (const failure of [givenUp(3), givenUp(3), givenUp(4), ...Array(4).fill(givenUp(4, true)), givenUp(4)]) {
    givenUp$.next(failure);
  }
  await new Promise(setImmediate);
  expect(await storage.get(KEY)).toBe('3');
  expect(errors()).toEqual([]);

  givenUp$.next(givenUp(4));
  await vi.waitFor(() => expect(errors()).toHaveLength(1));
  expect(await storage.get(KEY)).toBeNull();
  expect(service.state.currentDeleteIndex).toBe(-1);
});
