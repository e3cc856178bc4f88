import { DateTimeHelper } from '../core/date-time-helper';
import type { Connection } from '../database/connection';
import type { Overruled } from './merge-unsent';
import type { RemoteRow } from './remote-api.service';
import type { RowSource } from './row-source';
import { StagedRows, type MergeOptions } from './staged-rows';

/** Stores rows that are at hand, by the rule that holds for every read: what was changed here since then stays. */
export async function storeRows(
  connection: Connection,
  source: RowSource,
  data: RemoteRow[],
  { began, ...options }: MergeOptions & { began?: number } = {},
): Promise<Overruled[]> {
  if (!data.length && !options.before?.length) return [];
  const rows = await StagedRows.begin(connection, source, undefined, began);
  try {
    await rows.receive(JSON.stringify({ data }));
    await rows.unpack();
    return await rows.merge(DateTimeHelper.utcSqlDateTimeString(), options);
  } finally {
    await rows.end();
  }
}
