import { DateTimeHelper } from '../../core/date-time-helper';
import { QueueJobPriority, type QueueJobFinishMessage } from '../../database/entities/system/queue-job';

export interface NewJob {
  /** Shown while the job runs, and by which `isOnQueue` finds it. */
  name: string;
  /** Names the handler. */
  event: string;
  eventParams?: Record<string, unknown>;
  priority?: QueueJobPriority;
  finishMessage?: QueueJobFinishMessage;
  /** After so many failed tries the job is given up. */
  maxRetries?: number;
}

/** A record of a synchronised table. */
export interface QueuedEntity {
  table: string;
  uuid: string;
}

export const MAX_RETRIES = 2;

/** Sends the changes of one record. Such a job is never thrown away: the record may have no other way to leave. */
export const SINGLE_ENTITY_SYNC = 'singleEntitySync';

/** Bring everything up to date that the user works with. */
export const SYNC_EVENTS = ['firstSync', 'fullSync'];

/** Has a report made. It is wanted now or not at all, so it gets one try. */
export const REPORT_JOB = 'specification_report_generation';

/**
 * What the user hears when a record could not be sent, or when a synchronisation fails that he asked a list for. Screens
 * may have words of their own.
 */
export const SYNC_ERROR = 'synchronization.message.error.syncError';

/** The row of a job that the queue accepts as soon as it is stored. */
export function jobRow({ name, event, eventParams, priority, finishMessage, maxRetries }: NewJob): object {
  const uuid = crypto.randomUUID();
  return {
    uuid,
    queue_key: uuid,
    name: `${name}_${crypto.randomUUID()}`,
    priority: priority ?? QueueJobPriority.LOW,
    payload: JSON.stringify({ event, eventParams }),
    finish_message: finishMessage && JSON.stringify(finishMessage),
    max_retries: maxRetries ?? MAX_RETRIES,
    sync_id: crypto.randomUUID().slice(0, 8),
    accepeted_at: DateTimeHelper.utcSqlDateTimeString(),
  };
}

/** `overrides` are laid over the job at every depth. */
export function singleEntityJob({ table, uuid }: QueuedEntity, overrides: Partial<NewJob> = {}): NewJob {
  const job: NewJob = {
    name: `single_sync_${table}`,
    event: SINGLE_ENTITY_SYNC,
    eventParams: { table, uuid, options: {} },
    finishMessage: { error: SYNC_ERROR },
  };
  return merged(job, overrides);
}

type Fields = Record<string, unknown>;

function merged<Base extends object>(base: Base, overrides: object): Base {
  const own = base as Fields;
  const changed = Object.entries(overrides).map(([name, value]) => {
    return [name, isRecord(own[name]) && isRecord(value) ? merged(own[name], value) : value];
  });
  return { ...base, ...Object.fromEntries(changed) };
}

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
