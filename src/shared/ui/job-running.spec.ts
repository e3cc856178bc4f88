import { DestroyRef, runInInjectionContext } from '@angular/core';
import { expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import { JobQueueStateService } from '../../sync/queue/job-queue-state.service';
import { SyncSection } from '../../sync/sync-section';
import { jobRunning } from './job-running';

it('follows the jobs that are meant, and their records', () => {
  const destroyRef = { provide: DestroyRef, useValue: { onDestroy: () => () => undefined } };
  const injector = createInjector([...platformProviders(), destroyRef]);
  const [any, full, orders] = runInInjectionContext(injector, () => [
    jobRunning(),
    jobRunning(SyncSection.FIRST, SyncSection.FULL),
    jobRunning('single_sync_direct_orders'),
  ]);
  const state = injector.get(JobQueueStateService);
  const seen = () => [any()?.label, full()?.label, orders()?.record];
  expect(seen()).toEqual([undefined, undefined, undefined]);
  state.setQueueState({ jobLabel: 'single_sync_direct_orders', jobRecord: 'a' });
  expect(seen()).toEqual(['single_sync_direct_orders', undefined, 'a']);
  state.setQueueState({ jobRecord: 'b' });
  expect(seen()[2]).toBe('b');
  state.setQueueState({ jobLabel: SyncSection.FULL, jobRecord: null });
  expect(seen()).toEqual([SyncSection.FULL, SyncSection.FULL, undefined]);
});
