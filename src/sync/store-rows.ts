import { DateTimeHelper } from '../core/date-time-helper';
import type { Connection } from '../database/connection';
import type { RemoteRow } from './remote-api.service';
import type { RowSource } from './row-source';
import { StagedRows } from './staged-rows';

/** Stores rows that are at hand, by the rule that holds for every read: edits made here since then stay. */
export async function storeRows(connection: Connection, source: RowSource, data: RemoteRow[]): Promise<void> {
  if (!data.length) return;
  const rows = await StagedRows.begin(connection, source);
  try {
    await rows.receive(JSON.stringify({ data }));
    await rows.unpack();
    await rows.merge(DateTimeHelper.utcSqlDateTimeString());
  } finally {
    await rows.end();
  }
}
