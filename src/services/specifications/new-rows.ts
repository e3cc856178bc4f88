import { write, type Connection } from '../../database/connection';
import type { Read } from '../../sync/base-remote-model.service';

/**
 * Of rows that several devices make alike: one that never left is not replaced by what another device has sent. Both are
 * joined when it leaves.
 */
export const keepNewRows = (connection: Connection, { rows }: Read, table: string): Promise<unknown> =>
  write(connection, [{ sql: `DELETE FROM ${rows.table} WHERE uuid IN (SELECT uuid FROM ${table} WHERE id IS NULL)` }]);
