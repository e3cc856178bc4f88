import { inject, Injectable } from '@angular/core';
import { columnValues } from '../database/connection';
import { DatabaseService } from '../database/database.service';
import { tableInfo } from '../database/table-info';
import { entityClassOf } from '../database/tables';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { OWED_CALLS } from '../sync/row-markers';
import { RecordSenders } from './record-senders.service';
import { SavedRecordsService, type Leaving } from './saved-records.service';
import { SENT_WITH_PARENT, SINGLE_ENTITY_SYNC_HANDLERS } from './senders-by-table';

/**
 * Finds edits that nothing would send: the app ended between saving them and queueing their job. What a step of the
 * user's full synchronisation sends is left to it, but a submission leaves at once: somebody waits for it.
 */
@Injectable({ providedIn: 'root' })
export class UnsentRowsService {
  private readonly database = inject(DatabaseService);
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
      const owing = left.length ? await this.owingCalls(table) : [];
      const [first, others] = [true, false].map((owes) => left.filter(({ uuid }) => owing.includes(uuid) === owes));
      // Its user has not just asked for it.
      await this.savedRecords.send(first, 'at once', { options: { isRepeated: true } });
      await this.savedRecords.send(others, leaves);
    }
  }

  /** The records whose approval or cancellation is still to be asked for, or an approval to be recalled. */
  private async owingCalls(table: string): Promise<string[]> {
    const calls = OWED_CALLS.filter((name) => tableInfo(entityClassOf(table).table).places.has(name));
    if (!calls.length) return [];
    const sql = `SELECT uuid FROM ${table} WHERE deleted_at IS NULL AND (${calls.map((name) => `${name} > 0`).join(' OR ')})`;
    return columnValues<string>(this.database, { sql });
  }
}
