import { inject, Injectable } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import { TranslationService } from '../core/translation.service';
import { DatabaseService } from '../database/database.service';
import type { QueueJob } from '../database/entities/system/queue-job';
import type { SyncableEntity } from '../database/entity';
import { entityClassOf } from '../database/tables';
import { LateChanges } from '../services/approvals/late-changes.service';
import { newOwnerQuery } from '../services/record-parts';
import { refusedTables } from '../sync/part-failures';
import { SYNC_ERROR } from '../sync/queue/new-job';
import type { PushResult } from '../sync/row-push';
import { SyncSection } from '../sync/sync-section';
import type { SendingJob } from './record-sender';
import { RecordSenders } from './record-senders.service';
import { SINGLE_ENTITY_SYNC_HANDLERS } from './senders-by-table';

export interface SingleEntityParams {
  table: string;
  uuid: string;
  options?: Record<string, unknown>;
  syncId?: string;
}

const RESULTS: Record<PushResult, string> = {
  sent: 'Remote saved the model.',
  removed: 'Model deleted from both remote and local.',
  'nothing to send': 'Model skipped. It is already synced.',
};

/** Sends the changes of one record, as it is when the job runs. */
@Injectable({ providedIn: 'root' })
export class SingleEntitySyncService {
  private readonly database = inject(DatabaseService);
  private readonly lateChanges = inject(LateChanges);
  private readonly logger = inject(LoggerService);
  private readonly senders = inject(RecordSenders);
  private readonly translation = inject(TranslationService);

  async singleEntitySync({ table, uuid, options = {}, syncId }: SingleEntityParams, job: QueueJob): Promise<void> {
    const sending: SendingJob = { options, syncId };
    try {
      await this.send(table, uuid, sending);
    } catch (error) {
      await this.nameRefused(refusedTables(error), job);
      throw error;
    } finally {
      if (sending.isSilent) job.finish_message = null;
    }
  }

  private async send(table: string, uuid: string, sending: SendingJob): Promise<void> {
    const details = { section: SyncSection.SINGLE_ENTITY, table, uuid, sync_id: sending.syncId };
    // Its user has been told that it came too late.
    if (await this.lateChanges.giveUp(table, uuid)) sending.isSilent = true;
    // Its own job may wait for its next try: without it the back end would refuse this one.
    const owners = newOwnerQuery(table);
    for (const owner of owners ? await this.database.rows({ sql: owners, values: [uuid] }) : []) {
      await this.send(owner[0] as string, owner[1] as string, { options: {}, syncId: sending.syncId });
    }
    const record = (await this.database.getRepository(entityClassOf(table)).findOne({ uuid })) as SyncableEntity | null;
    if (!record) {
      sending.isSilent = true;
      void this.logger.info('No model found. It was probably deleted from local before being synced.', details);
      return;
    }
    if (SINGLE_ENTITY_SYNC_HANDLERS[table] === undefined) {
      const message = 'Single Entity Sync requested for unsupported Model';
      void this.logger.error(message, { ...details, id: record.id });
      throw new Error(message);
    }
    const sender = await this.senders.find(table);
    if (!sender) {
      // Nothing has left, so nothing may be told as sent. The record gets a new job once its table can be sent.
      sending.isSilent = true;
      void this.logger.debug('Records of this table cannot be sent yet.', details);
      return;
    }
    void this.logger.info('Starting single entity sync', { ...details, id: record.id });
    const result = await sender.push(uuid, sending);
    // Whoever has deleted it, the user or somebody there: what was to be done with it must not be told as done.
    if (result === 'removed') sending.isSilent = true;
    void this.logger.info(RESULTS[result], details);
    void this.logger.info('Finished single entity sync', details);
  }

  /**
   * Lets the notice of the failed job name the tables whose changes were refused: these stay here, and only their user
   * can mend them. A job with another notice, or with none, keeps it so.
   */
  private async nameRefused(tables: string[], job: QueueJob): Promise<void> {
    const message = job.finish_message_value;
    if (!tables.length || message?.error !== SYNC_ERROR) return;
    const names = await Promise.all(tables.map((table) => this.translation.translate(`models.${table}`)));
    const error = 'synchronization.message.error.changesRefused';
    job.finish_message = JSON.stringify({ ...message, error, params: { models: names.join(', ') } });
  }
}
