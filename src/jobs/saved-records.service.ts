import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';
import { LoggerService } from '../core/logger.service';
import { Timers } from '../core/timers';
import type { QueueJobFinishMessage } from '../database/entities/system/queue-job';
import { ModelServices } from '../services/model-services';
import { JobQueueStateService } from '../sync/queue/job-queue-state.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import type { QueuedEntity } from '../sync/queue/new-job';
import { RecordSenders } from './record-senders.service';
import { SENT_WITH_PARENT } from './senders-by-table';
import { isOnlyRead, sendersOf } from './step-lists/editions';
import { SyncUserService } from './sync-user.service';

/**
 * When a saved record leaves the device:
 * - `at once`: by a job of its own, with everything that belongs to it, as the user saw it;
 * - `with the synchronisation`: by the next full one, which reads first, so that a later change of a colleague wins.
 *   Where that of the user does not send the record, or the last one was given up, it gets a job that does the same.
 */
export type Leaving = 'at once' | 'with the synchronisation';

export interface SendingOptions {
  /** For what sends the records of the table. */
  options?: Record<string, unknown>;
  /** What the user hears at the end, as translation keys. By default only a failure is told. */
  finishMessage?: QueueJobFinishMessage;
}

/** Milliseconds after which a job is tried again that could not be stored, should the queue stay as empty as it is. */
const NEXT_TRY = 120_000;

/** Lets what a screen has saved leave the device: the one way for screens. */
@Injectable({ providedIn: 'root' })
export class SavedRecordsService {
  private readonly jobQueue = inject(JobQueueService);
  private readonly logger = inject(LoggerService);
  private readonly queueState = inject(JobQueueStateService);
  private readonly senders = inject(RecordSenders);
  private readonly services = inject(ModelServices);
  private readonly syncUser = inject(SyncUserService);
  private readonly timers = inject(Timers);

  /** Calls of `send` whose jobs could not be stored, to be made again. */
  private readonly refused: (() => Promise<void>)[] = [];

  constructor() {
    const isEmpty$ = this.queueState.pendingJobsCount$.pipe(filter((count) => count === 0));
    isEmpty$.subscribe(() => this.sendRefused());
  }

  /** Ends once the jobs are stored, not when they are done. Never fails. */
  async send(
    records: QueuedEntity | QueuedEntity[],
    leaves: Leaving,
    { options, finishMessage }: SendingOptions = {},
  ): Promise<void> {
    const saved = [records].flat();
    const waits = leaves === 'with the synchronisation';
    const job = {
      eventParams: { options: { ...options, ...(waits && { isRepeated: true }) } },
      ...(finishMessage && { finishMessage }),
    };
    try {
      await this.jobQueue.dispatchSingleEntitySyncBatch(waits ? await this.withoutStep(saved) : saved, job);
    } catch (error) {
      // The records are saved. Their jobs are tried again when the queue has run empty, and at the next start.
      const waiting = this.refused.push(() => this.send(saved, leaves, { options, finishMessage }));
      // One timer serves all: with one for each they would be tried ever more often.
      if (waiting === 1) this.timers.after(NEXT_TRY, () => this.sendRefused());
      const details = { section: 'job-queue', records: JSON.stringify(saved), error: String(error) };
      void this.logger.error('A saved record got no job.', details);
    }
  }

  private sendRefused(): void {
    for (const send of this.refused.splice(0)) void send();
  }

  /** The records that the user's full synchronisation will not send, though they are his to send. */
  private async withoutStep(saved: QueuedEntity[]): Promise<QueuedEntity[]> {
    const { user, edition } = await this.syncUser.current();
    const left: QueuedEntity[] = [];
    for (const table of new Set(saved.map((record) => record.table))) {
      if (!this.senders.has(table) || isOnlyRead(table, user, edition)) continue;
      const steps = this.queueState.isSyncGivenUp ? [] : sendersOf(table, user, edition);
      if (steps.length && SENT_WITH_PARENT.includes(table)) continue;
      const services = await Promise.all(steps.map((name) => this.services.find(name)));
      const sent = new Set((await Promise.all(services.map((service) => service.unsentUuids()))).flat());
      left.push(...saved.filter((record) => record.table === table && !sent.has(record.uuid)));
    }
    return left;
  }
}
