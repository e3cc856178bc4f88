import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { PlainEntity, entity, jsonText } from '../../entity';

export enum QueueJobPriority {
  LOW = 100,
  MEDIUM = 500,
  HIGH = 1000,
}

export enum QueueJobStatus {
  NEW = 'new',
  PROCESSING = 'processing',
  PROCESSED = 'processed',
  FAIL = 'fail',
  CANCELED = 'canceled',
}

/** The event names the job's handler. */
export interface QueueJobPayload {
  event: string;
  eventParams?: Record<string, unknown>;
}

/** Translation keys of the notices shown when the job succeeds or fails for good. */
export interface QueueJobFinishMessage {
  success?: string;
  error?: string;
  /** What the texts name. */
  params?: Record<string, string>;
  /** Notices that are untrue once the job has run, however it went. */
  ends?: string[];
}

export const queuedJobs = sqliteTable('queued_jobs', {
  uuid: text().primaryKey(),
  queue_key: text(),
  name: text().notNull(),
  priority: integer().notNull().default(QueueJobPriority.LOW),
  payload: jsonText(),
  attempts: integer().notNull().default(0),
  max_retries: integer().notNull().default(2),
  status: text().notNull().default(QueueJobStatus.NEW),
  finish_message: jsonText(),
  sync_id: text(),
  created_at: text().notNull(),
  updated_at: text().notNull(),
  accepeted_at: text(),
  started_at: text(),
  processed_at: text(),
  failed_at: text(),
});

/** A job of the job queue, kept until it succeeds or is given up. */
export class QueueJob extends entity(queuedJobs, PlainEntity) {
  /** The name without the uuid that makes it unique. */
  get label(): string {
    const end = this.name.lastIndexOf('_');
    return end < 0 ? this.name : this.name.slice(0, end);
  }

  get payload_value(): Partial<QueueJobPayload> {
    return this.payload ? JSON.parse(this.payload) : {};
  }

  get finish_message_value(): QueueJobFinishMessage | null {
    return this.finish_message ? JSON.parse(this.finish_message) : null;
  }

  override onInsert(): void {
    this.created_at = DateTimeHelper.utcSqlDateTimeString();
    this.updated_at = this.created_at;
  }

  override onUpdate(): void {
    this.updated_at = DateTimeHelper.utcSqlDateTimeString();
  }
}
