import { write, type Connection } from '../../database/connection';
import type { Read } from '../../sync/base-remote-model.service';

/**
 * For rows that two devices can each make under the same uuid: one that was never sent is not replaced by that of the
 * other device. The two are joined when it is sent.
 */
export const keepNewRows = (connection: Connection, { rows }: Read, table: string): Promise<unknown> =>
  write(connection, [{ sql: `DELETE FROM ${rows.table} WHERE uuid IN (SELECT uuid FROM ${table} WHERE id IS NULL)` }]);
