import { inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { distinctUntilChanged, map } from 'rxjs';
import { JobQueueStateService } from '../../sync/queue/job-queue-state.service';

export interface RunningJob {
  label: string;
  /** The uuid of the record that it is about, if it is about one. */
  record: string | null;
}

/**
 * The job that runs just now, for field initialisers: any, or only one with one of the labels, such as
 * `single_sync_direct_orders` or a `SyncSection`. Nothing while none of them runs.
 */
export function jobRunning(...labels: string[]): Signal<RunningJob | null> {
  const state = inject(JobQueueStateService);
  const isMeant = (label: string) => !!label && (!labels.length || labels.includes(label));
  const job$ = state.state$.pipe(
    distinctUntilChanged((a, b) => a.jobLabel === b.jobLabel && a.jobRecord === b.jobRecord),
    map(({ jobLabel, jobRecord }) => (isMeant(jobLabel) ? { label: jobLabel, record: jobRecord } : null)),
  );
  return toSignal(job$, { requireSync: true });
}
