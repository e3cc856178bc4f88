import { DateTimeHelper } from '../core/date-time-helper';
import { write, type Connection, type Statement } from '../database/connection';
import { editedColumns, forgetSent, isUntouched } from '../database/edited-columns';
import { quoted, toColumnValue, type ColumnInfo, type ColumnValue, type TableInfo } from '../database/table-info';
import type { HttpFailure } from '../platform/native-http';
import { addedSince, emptyIn } from './added-columns';
import { isRefusal, saysTaken, type RemoteRow } from './remote-api.service';
import { isShared, OWED_CALLS, UNKNOWN, UNKNOWN_UNFILLED, unsent } from './row-markers';

/** The back end's rows of one resource, each found by the row here. */
export interface RemoteRows {
  /** Changes the row, or creates it; resolves to what the back end has then. A companion is in its member. */
  update(row: RemoteRow): Promise<RemoteRow>;
  /** Done as well when the row was gone already. */
  delete(row: RemoteRow): Promise<void>;
  exists(row: RemoteRow): Promise<boolean>;
  /** The row as it is there; nothing when it is gone. Without this it leaves as it is here. */
  find?(row: RemoteRow): Promise<RemoteRow | null>;
}

interface SentTable {
  table: TableInfo;
  /** Columns that the back end fills and that are taken over from its answer. */
  idFields: string[];
}

/** What a service tells of its rows, for sending them. */
export interface PushTarget extends SentTable {
  there: RemoteRows;
  /** Removes rows that are gone, with all that belongs to them. */
  removeHere(uuids: string[]): Promise<void>;
  /** Tells the user that his edit of the row is lost: somebody has deleted it there. Asked before it goes here. */
  tellLoss(): Promise<void>;
  companion?: Companion;
  /** Run with the statements that mark the row as sent. */
  afterSending?: Statement[];
}

/**
 * A row of another table that travels in the same request, such as the time of a visit. Both count as one row: they are
 * unsent when either is. Its deletion is its own, so a deleted one stays behind.
 */
export interface Companion extends SentTable {
  /** Its column with the uuid of the row that it belongs to. */
  column: string;
  /** The member of the row, sent or answered, that holds it. */
  member: string;
  exists(row: RemoteRow): Promise<boolean>;
}

/** A row as it was when its push began. */
interface SentRow extends SentTable {
  row: RemoteRow;
  /** Columns that an upgrade added since, still empty. They stay out of the row: the back end may have values for them. */
  unfilled?: ColumnInfo[];
  /** Columns that nobody has changed here, where that is known: another device may have. */
  untouched?: ColumnInfo[];
}

export type PushResult = 'nothing to send' | 'sent' | 'removed';

/**
 * Sends the changes of one row, as it is now. Fails with the back end's status when they were refused, or when nobody
 * knows whether they arrived; then the row stays unsent.
 */
export async function pushRow(connection: Connection, target: PushTarget, uuid: string): Promise<PushResult> {
  const { there, companion } = target;
  const sent = await begin(connection, target, uuid);
  if (!sent.length) return 'nothing to send';
  const [{ row }, together] = sent;
  if (row['deleted_at']) {
    await there.delete(row);
    const revived = await keepRevived(connection, target, uuid);
    if (revived) return pushRow(connection, target, revived);
    await target.removeHere([uuid]);
    return 'removed';
  }
  try {
    const whole = await withOthers(there, sent[0]);
    const answer = await there.update(together ? { ...whole, [companion!.member]: together.row } : whole);
    const answers = [answer, answer[companion?.member ?? ''] as RemoteRow];
    const confirmations = sent.map((each, place) => confirmation(each, answers[place]));
    const forgotten = sent.flatMap((each) => forgetSent(each.table, each.row));
    await write(connection, [...confirmations, ...forgotten, ...(target.afterSending ?? [])]);
    return 'sent';
  } catch (error) {
    if (!isRefusal(error)) throw error;
    await write(connection, sent.map(withdrawal));
    if (await isGone(there, row, error)) {
      await target.tellLoss();
      await target.removeHere([uuid]);
      return 'removed';
    }
    if (!together || !(await isGone(companion!, together.row, error))) throw error;
    await write(connection, [removal(together)]);
    return pushRow(connection, target, uuid);
  }
}

/**
 * Takes over the back end's ids and date and marks the row as sent, unless it was edited meanwhile: then only what left
 * is sent, and the edit counts as later than the back end's row.
 */
export function confirmSent(
  connection: Connection,
  { table, idFields }: SentTable,
  row: RemoteRow,
  answer: RemoteRow,
): Promise<unknown> {
  return write(connection, [confirmation({ table, idFields, row }, answer)]);
}

/** The row leaves whole: an old copy would undo what another device has changed in it since. */
async function withOthers(there: RemoteRows, { table, row, untouched }: SentRow): Promise<RemoteRow> {
  if (!untouched?.length || !there.find) return row;
  const now = await there.find(row).catch((error: unknown) => {
    // Who may not read it may still change it.
    if (!isRefusal(error)) throw error;
    return null;
  });
  const newer = untouched.filter(({ name }) => now && name in now);
  return { ...row, ...Object.fromEntries(newer.map((column) => [column.name, valueOf(table, column, now!)])) };
}

/** Reads what is to leave and notes that a push begins, with no edit in between. Empty when there is nothing to send. */
function begin(connection: Connection, target: PushTarget, uuid: string): Promise<SentRow[]> {
  const { companion } = target;
  return connection.exclusive(async () => {
    const main = await read(connection, target, 'uuid = ?', uuid);
    if (!main) return [];
    const hasCompanion = companion && !main.row['deleted_at'];
    const together = hasCompanion && (await read(connection, companion, liveOf(companion), uuid));
    const found = together ? [main, together] : [main];
    if (!found.some(({ isUnsent }) => isUnsent)) return [];
    await connection.run(found.map((each) => mark(each, each.unfilled.length ? UNKNOWN_UNFILLED : UNKNOWN)));
    return found;
  });
}

/** Finds the companion that travels with a row: of several the one that the back end has known longest. */
const liveOf = ({ column }: Companion) => `${quoted(column)} = ? AND deleted_at IS NULL ORDER BY id NULLS LAST, uuid`;

async function read(
  connection: Connection,
  { table, idFields }: SentTable,
  which: string,
  uuid: string,
): Promise<(Required<SentRow> & { isUnsent: boolean }) | undefined> {
  // Of a call that it owes the device notes 0, 1 or 2. The back end only gets a no or a yes, 0 or 1.
  const columns = table.columns.map(({ name }) => (OWED_CALLS.includes(name) ? `min(${name}, 1)` : quoted(name)));
  const [values] = await connection.rows({
    sql: `SELECT ${columns}, ${unsent('t')}, (SELECT group_concat(name) FROM (${addedSince(table)})), (${editedColumns(table)}) FROM ${quoted(table.name)} AS t WHERE ${which} LIMIT 1`,
    values: [uuid],
  });
  if (!values) return undefined;
  const [isUnsent, added, edited] = values.slice(table.columns.length);
  const names = String(added ?? '').split(',');
  const unfilled = table.columns.filter(
    (column, place) => names.includes(column.name) && values[place] === emptyIn(table, column),
  );
  const filled = table.columns.filter((column) => !unfilled.includes(column));
  const row = Object.fromEntries(filled.map(({ name }) => [name, values[table.places.get(name)!]]));
  const untouched = row['id'] ? filled.filter(({ name }) => isShared(name) && isUntouched(edited, name)) : [];
  return { table, idFields, row, unfilled, untouched, isUnsent: isUnsent === 1 };
}

const mark = ({ table, row }: SentRow, syncedAt: ColumnValue): Statement => ({
  sql: `UPDATE ${quoted(table.name)} SET synced_at = ? WHERE uuid = ?`,
  values: [syncedAt, row['uuid'] as string],
});

/** The back end did not take the change, so all is as it was before the attempt. What was edited meanwhile stays unsent. */
const withdrawal = ({ table, row }: SentRow): Statement => ({
  sql:
    `UPDATE ${quoted(table.name)} SET synced_at = ?1, updated_at = iif(updated_at IS ?2, updated_at, ` +
    "max(updated_at, ifnull(datetime(?1, '+1 second'), ''))) WHERE uuid = ?3",
  values: [row['synced_at'], row['updated_at'], row['uuid']] as ColumnValue[],
});

const removal = ({ table, row }: SentRow): Statement => ({
  sql: `DELETE FROM ${quoted(table.name)} WHERE uuid = ?`,
  values: [row['uuid'] as string],
});

/**
 * A row whose deletion was taken back while it travelled stays, as a new one: the back end never gives the uuid of a
 * deleted row again. Resolves to the uuid that it has then.
 */
async function keepRevived(connection: Connection, { table }: SentTable, uuid: string): Promise<string | undefined> {
  const renewed = crypto.randomUUID();
  const sql =
    `UPDATE ${quoted(table.name)} SET uuid = ?, id = NULL, synced_at = NULL ` + 'WHERE uuid = ? AND deleted_at IS NULL';
  const { changes } = await write(connection, [{ sql, values: [renewed, uuid] }]);
  return changes ? renewed : undefined;
}

/**
 * A row that the back end once knew and refuses now may have been deleted there. It may know one without an id here as
 * well: an earlier try arrived, and only its answer was lost.
 */
async function isGone(there: Pick<RemoteRows, 'exists'>, row: RemoteRow, refusal: HttpFailure): Promise<boolean> {
  if (refusal.status !== 422 || !(row['id'] || saysTaken(refusal))) return false;
  return !(await there.exists(row));
}

/** As every read stores it, also a text where a number should stand: that must not keep an edit here. */
function valueOf(table: TableInfo, column: ColumnInfo, row: RemoteRow): ColumnValue {
  const value = row[column.name];
  return (value && typeof value === 'string' ? value : toColumnValue(table, column, value)) ?? emptyIn(table, column);
}

function confirmation({ table, idFields, row, unfilled = [], untouched = [] }: SentRow, answer: RemoteRow): Statement {
  const sent = row['updated_at'] as string | null;
  const received = (answer['updated_at'] as string | undefined) ?? '';
  const ids = answer['id'] ? idFields : [];
  const told = [...unfilled, ...untouched].filter(({ name }) => name in answer && !ids.includes(name));
  const set = [
    ...ids.map((name) => `${quoted(name)} = ?`),
    ...told.map(({ name }) => `${quoted(name)} = iif(${quoted(name)} IS ?, ?, ${quoted(name)})`),
    "synced_at = iif(updated_at IS ?, max(?, ifnull(updated_at, ''), ?), ?)",
    "updated_at = iif(updated_at IS ?, ifnull(nullif(?, ''), updated_at), " +
      "max(updated_at, ifnull(datetime(?, '+1 second'), '')))",
  ];
  const values: ColumnValue[] = [
    ...ids.map((name) => (answer[name] ?? null) as ColumnValue),
    ...told.flatMap((column) => [
      column.name in row ? (row[column.name] as ColumnValue) : emptyIn(table, column),
      valueOf(table, column, answer),
    ]),
    ...[sent, DateTimeHelper.utcSqlDateTimeString(), received, sent],
    ...[sent, received, received],
    row['uuid'] as string,
  ];
  return { sql: `UPDATE ${quoted(table.name)} SET ${set.join(', ')} WHERE uuid = ?`, values };
}
