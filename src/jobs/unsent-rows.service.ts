import { inject, Injectable } from '@angular/core';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { RecordSenders } from './record-senders.service';
import { SavedRecordsService, type Leaving } from './saved-records.service';
import { SENT_WITH_PARENT, SINGLE_ENTITY_SYNC_HANDLERS } from './senders-by-table';

/**
 * Finds edits that nothing would send: the app ended between saving them and queueing their job. What a step of the
 * user's full synchronisation sends is left to it.
 */
@Injectable({ providedIn: 'root' })
export class UnsentRowsService {
  private readonly jobQueue = inject(JobQueueService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly senders = inject(RecordSenders);

  async queueMissingJobs(leaves: Leaving = 'with the synchronisation'): Promise<void> {
    const jobs = await this.jobQueue.findLocalP({});
    const queued = new Set(jobs.map((job) => job.payload_value.eventParams?.['uuid']));
    for (const table of Object.keys(SINGLE_ENTITY_SYNC_HANDLERS)) {
      if (SENT_WITH_PARENT.includes(table)) continue;
      const unsent = (await (await this.senders.find(table))?.unsentUuids()) ?? [];
      const left = unsent.filter((uuid) => !queued.has(uuid)).map((uuid) => ({ table, uuid }));
      await this.savedRecords.send(left, leaves);
    }
  }
}
