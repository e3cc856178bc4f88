import { inject, Injectable } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import type { QueuedEntity } from '../sync/queue/new-job';
import { needsOwnJob } from './step-lists/editions';
import { SyncUserService } from './sync-user.service';

/** Lets what a screen has saved leave the device. */
@Injectable({ providedIn: 'root' })
export class SavedRecordsService {
  private readonly jobQueue = inject(JobQueueService);
  private readonly logger = inject(LoggerService);
  private readonly syncUser = inject(SyncUserService);

  /** Queues a job, unless the record leaves with the full synchronisation. Never fails. */
  async send(record: QueuedEntity): Promise<void> {
    try {
      const { user, edition } = await this.syncUser.current();
      if (needsOwnJob(record.table, user, edition)) await this.jobQueue.dispatchSingleEntitySync(record);
    } catch (error) {
      // The record is saved. The next full synchronisation finds it and queues the job again.
      void this.logger.error('A saved record got no job.', { section: 'job-queue', ...record, error: String(error) });
    }
  }
}
