import { inject, Injectable, Injector } from '@angular/core';
import type { QueueJob } from '../database/entities/system/queue-job';
import type { PushResult } from '../sync/row-push';
import { MODEL_SERVICES, ModelServices } from './model-services';
import { SINGLE_ENTITY_SYNC_HANDLERS } from './single-entity-sync';

/** The job in which a record is sent. */
export interface SendingJob {
  /** What the job was queued with beside the record. */
  options: Record<string, unknown>;
  syncId?: string;
  job: QueueJob;
}

/**
 * Sends the records of a table. Where other rows belong to a record, a cascade sends them with it, in order; it reads
 * everything as it is stored when the job runs.
 */
export interface RecordSender {
  push(uuid: string, sending: SendingJob): Promise<PushResult>;
  /** The records that the back end does not have as they are here, in any of their parts. */
  unsentUuids(): Promise<string[]>;
}

/** Finds what sends the records of each table. */
@Injectable({ providedIn: 'root' })
export class RecordSenders {
  private readonly injector = inject(Injector);
  private readonly services = inject(ModelServices);

  /** Nothing as long as the table cannot be sent. */
  async find(table: string): Promise<RecordSender | null> {
    const handler = SINGLE_ENTITY_SYNC_HANDLERS[table];
    if (typeof handler === 'function') return this.injector.get(await handler());
    return handler && handler in MODEL_SERVICES ? this.services.find(handler) : null;
  }
}
