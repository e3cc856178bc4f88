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

/** Finds the edits that the back end does not have. */
@Injectable({ providedIn: 'root' })
export class UnsentRowsService {
  private readonly database = inject(DatabaseService);
  private readonly jobQueue = inject(JobQueueService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly senders = inject(RecordSenders);

  /** The records with such edits. What is sent with another record counts as that. */
  async count(): Promise<number> {
    const found = await Promise.all(Object.keys(SINGLE_ENTITY_SYNC_HANDLERS).map((table) => this.unsentOf(table)));
    return found.flat().length;
  }

  /**
   * For edits that nothing would send: the app ended between saving them and queueing their job. What a step of the
   * user's full synchronisation sends is left to it, but a submission leaves at once: somebody waits for it.
   */
  async queueMissingJobs(leaves: Leaving = 'with the synchronisation'): Promise<void> {
    const jobs = await this.jobQueue.findLocalP({});
    const queued = new Set(jobs.map((job) => job.payload_value.eventParams?.['uuid']));
    for (const table of Object.keys(SINGLE_ENTITY_SYNC_HANDLERS)) {
      const left = (await this.unsentOf(table)).filter((uuid) => !queued.has(uuid)).map((uuid) => ({ table, uuid }));
      const owing = left.length ? await this.owingCalls(table) : [];
      const [first, others] = [true, false].map((owes) => left.filter(({ uuid }) => owing.includes(uuid) === owes));
      // Its user has not just asked for it.
      await this.savedRecords.send(first, 'at once', { options: { isRepeated: true } });
      await this.savedRecords.send(others, leaves);
    }
  }

  private async unsentOf(table: string): Promise<string[]> {
    if (SENT_WITH_PARENT.includes(table)) return [];
    return (await (await this.senders.find(table))?.unsentUuids()) ?? [];
  }

  /** The records whose approval or cancellation is still to be asked for, or an approval to be recalled. */
  private async owingCalls(table: string): Promise<string[]> {
    const calls = OWED_CALLS.filter((name) => tableInfo(entityClassOf(table).table).places.has(name));
    if (!calls.length) return [];
    const sql = `SELECT uuid FROM ${table} WHERE deleted_at IS NULL AND (${calls.map((name) => `${name} > 0`).join(' OR ')})`;
    return columnValues<string>(this.database, { sql });
  }
}
