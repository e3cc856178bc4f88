import { DateTimeHelper } from '../core/date-time-helper';
import type { Connection } from '../database/connection';
import { quoted, type ColumnValue, type TableInfo } from '../database/table-info';
import type { HttpFailure } from '../platform/native-http';
import { isRefusal, type RemoteRow } from './remote-api.service';
import { UNKNOWN, unsent } from './row-markers';

/** The back end's rows of one resource, each found by the row here. */
export interface RemoteRows {
  /** Changes the row, or creates it; resolves to what the back end has then. */
  update(row: RemoteRow): Promise<RemoteRow>;
  /** Done as well when the row was gone already. */
  delete(row: RemoteRow): Promise<void>;
  exists(row: RemoteRow): Promise<boolean>;
}

/** What a service tells of its rows, for sending them. */
export interface PushTarget {
  table: TableInfo;
  /** Columns that the back end fills and that are taken over from its answer. */
  idFields: string[];
  there: RemoteRows;
  /** Removes rows that are gone, with whatever hangs on them. */
  removeHere(uuids: string[]): Promise<void>;
}

export type PushResult = 'nothing to send' | 'sent' | 'removed';

/**
 * Sends the changes of one row, as it is now. Fails with the back end's status when they were refused, or when nobody
 * knows whether they arrived; then the row stays unsent.
 */
export async function pushRow(connection: Connection, target: PushTarget, uuid: string): Promise<PushResult> {
  const row = await begin(connection, target.table, uuid);
  if (!row) return 'nothing to send';
  if (row['deleted_at']) {
    await target.there.delete(row);
    await target.removeHere([uuid]);
    return 'removed';
  }
  try {
    const answer = await target.there.update(row);
    await confirm(connection, target, row, answer);
    return 'sent';
  } catch (error) {
    if (!isRefusal(error)) throw error;
    await forgetAttempt(connection, target.table, row);
    if (!(await isGone(target, row, error))) throw error;
    await target.removeHere([uuid]);
    return 'removed';
  }
}

/** Reads the row and notes that a push begins, with no edit in between. Nothing when it has nothing to send. */
function begin(connection: Connection, table: TableInfo, uuid: string): Promise<RemoteRow | undefined> {
  return connection.exclusive(async () => {
    const columns = table.columns.map(({ name }) => quoted(name)).join(', ');
    const [values] = await connection.rows({
      sql: `SELECT ${columns} FROM ${quoted(table.name)} AS t WHERE uuid = ? AND ${unsent('t')}`,
      values: [uuid],
    });
    if (!values) return undefined;
    await setSyncedAt(connection, table, uuid, UNKNOWN);
    return Object.fromEntries(table.columns.map(({ name }, place) => [name, values[place]]));
  });
}

/** The back end did not take the change, so the row is as it was before the attempt. */
function forgetAttempt(connection: Connection, table: TableInfo, row: RemoteRow): Promise<void> {
  return connection.exclusive(() =>
    setSyncedAt(connection, table, row['uuid'] as string, row['synced_at'] as ColumnValue),
  );
}

async function setSyncedAt(connection: Connection, table: TableInfo, uuid: string, value: ColumnValue): Promise<void> {
  await connection.run([
    { sql: `UPDATE ${quoted(table.name)} SET synced_at = ? WHERE uuid = ?`, values: [value, uuid] },
  ]);
}

/** A row that the back end once knew and refuses now may have been deleted there. */
async function isGone(target: PushTarget, row: RemoteRow, refusal: HttpFailure): Promise<boolean> {
  if (refusal.status !== 422 || !row['id']) return false;
  return !(await target.there.exists(row));
}

/**
 * Takes over the back end's ids and marks the row as sent, unless it was edited meanwhile: then only what left is sent,
 * and the edit counts as later than the back end's row.
 */
async function confirm(
  connection: Connection,
  { table, idFields }: PushTarget,
  row: RemoteRow,
  answer: RemoteRow,
): Promise<void> {
  const sent = row['updated_at'] as string | null;
  const received = (answer['updated_at'] as string | undefined) ?? '';
  const ids = answer['id'] ? idFields : [];
  const set = [
    ...ids.map((name) => `${quoted(name)} = ?`),
    "synced_at = iif(updated_at IS ?, max(?, ifnull(updated_at, ''), ?), ?)",
    "updated_at = iif(updated_at IS ?, updated_at, max(updated_at, ifnull(datetime(?, '+1 second'), '')))",
  ];
  const values: ColumnValue[] = [
    ...ids.map((name) => (answer[name] ?? null) as ColumnValue),
    ...[sent, DateTimeHelper.utcSqlDateTimeString(), received, sent],
    ...[sent, received],
    row['uuid'] as string,
  ];
  const sql = `UPDATE ${quoted(table.name)} SET ${set.join(', ')} WHERE uuid = ?`;
  await connection.exclusive(() => connection.run([{ sql, values }]));
}
