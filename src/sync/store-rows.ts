import { DateTimeHelper } from '../core/date-time-helper';
import type { Connection, Statement } from '../database/connection';
import type { RemoteRow } from './remote-api.service';
import type { RowSource } from './row-source';
import { StagedRows } from './staged-rows';

/**
 * Stores rows that are at hand, by the rule that holds for every read: edits made here since then stay. With what runs
 * `before`, in the same transaction, a caller can give them up.
 */
export async function storeRows(
  connection: Connection,
  source: RowSource,
  data: RemoteRow[],
  before: Statement[] = [],
): Promise<void> {
  if (!data.length && !before.length) return;
  const rows = await StagedRows.begin(connection, source);
  try {
    await rows.receive(JSON.stringify({ data }));
    await rows.unpack();
    await rows.merge(DateTimeHelper.utcSqlDateTimeString(), undefined, before);
  } finally {
    await rows.end();
  }
}

/**
 * Gives up what was changed here in the rows that a column names, deletions too. For rows that are stored right after it:
 * they take the place of whatever is here.
 */
export const givingUpChanges = (table: string, column: string, values: string[]): Statement => ({
  sql:
    `UPDATE ${table} SET deleted_at = NULL, synced_at = ?, updated_at = '' ` +
    `WHERE ${column} IN (SELECT value FROM json_each(?))`,
  values: [DateTimeHelper.utcSqlDateTimeString(), JSON.stringify(values)],
});
