import type { PushResult } from '../sync/row-push';

/** The job in which a record is sent. */
export interface SendingJob {
  /** What the job was queued with beside the record. */
  options: Record<string, unknown>;
  syncId?: string;
  /**
   * Set by the sender where what the user asked for has not come about, or where he was told already: he hears nothing
   * at the end of the job, nor of its further tries.
   */
  isSilent?: boolean;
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
