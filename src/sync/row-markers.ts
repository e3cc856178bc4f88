import { DateTimeHelper } from '../core/date-time-helper';
import { environment } from '../core/environment';

/**
 * `synced_at` of a row whose push began and whose outcome is not known yet. The row counts as unsent, but the back end
 * may have it already, so a deletion must be sent.
 */
export const UNKNOWN = environment.synchronization.initialDate;

/** Earlier versions had a second mark. Rows that they left unsent may still have it. */
const ALSO_UNKNOWN = DateTimeHelper.addSeconds(UNKNOWN, 1);

export const isUnknown = (syncedAt: unknown): boolean => syncedAt === UNKNOWN || syncedAt === ALSO_UNKNOWN;

/** The condition of a row whose push may have arrived. */
export const mayBeSent = (table: string): string =>
  `(ifnull(${table}.synced_at, '') IN ('${UNKNOWN}', '${ALSO_UNKNOWN}'))`;

/** The condition of a row that has changes the back end does not have. */
export const unsent = (table: string): string =>
  `(ifnull(${table}.synced_at, '') = '' OR ${table}.synced_at < ${table}.updated_at)`;

/**
 * Calls about a record that this device still owes the back end. Only the device knows of them, so no read takes them
 * away from a record that is sent otherwise.
 */
export const OWED_CALLS = ['request_approval', 'recall_approval', 'request_cancellation'];

/**
 * Columns that the device fills by itself: where a file lies here, and lists made of what a service reads beside a row.
 * An answer may have columns of these names that mean something else, or nothing.
 */
export const FILLED_HERE = [
  'file_path',
  'accounts_ids_stringfied',
  'products_ids_stringfied',
  'stock_history_products_ids_stringfied',
];
