import { inject, Injectable } from '@angular/core';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { RecordSenders } from './record-senders.service';
import { SENT_WITH_PARENT, SINGLE_ENTITY_SYNC_HANDLERS } from './single-entity-sync';
import { isOnlyRead, isSentByFullSync, needsOwnJob } from './step-lists/editions';
import { SyncUserService } from './sync-user.service';

/** Finds edits that nothing would send: the app ended between saving them and queueing their job. */
@Injectable({ providedIn: 'root' })
export class UnsentRowsService {
  private readonly jobQueue = inject(JobQueueService);
  private readonly senders = inject(RecordSenders);
  private readonly syncUser = inject(SyncUserService);

  async queueMissingJobs(): Promise<void> {
    const { user, edition } = await this.syncUser.current();
    const jobs = await this.jobQueue.findLocalP({});
    const queued = new Set(jobs.map((job) => job.payload_value.eventParams?.['uuid']));
    for (const table of Object.keys(SINGLE_ENTITY_SYNC_HANDLERS)) {
      if (SENT_WITH_PARENT.includes(table) || isOnlyRead(table, user, edition)) continue;
      const sender = needsOwnJob(table, user, edition) && (await this.senders.find(table));
      if (!sender) continue;
      // The full synchronisation tells of refused edits by itself.
      const overrides = isSentByFullSync(table, user, edition) ? { finishMessage: undefined } : {};
      for (const uuid of await sender.unsentUuids()) {
        if (!queued.has(uuid)) await this.jobQueue.dispatchSingleEntitySync({ table, uuid }, overrides);
      }
    }
  }
}
