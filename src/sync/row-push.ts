import { DateTimeHelper } from '../core/date-time-helper';
import { write, type Connection, type Statement } from '../database/connection';
import type { Values } from '../database/row-notes';
import { quoted, toColumnValue, type ColumnInfo, type ColumnValue, type TableInfo } from '../database/table-info';
import { entityClassOf } from '../database/tables';
import type { HttpFailure } from '../platform/native-http';
import { untouchedColumns } from './merge-row';
import { isRefusal, LEFT_OUT, saysTaken, type RemoteRow } from './remote-api.service';
import { OWED_CALLS, UNKNOWN, unsent } from './row-markers';
import { noteAnswer } from './sent-meanwhile';

/** The back end's rows of one resource, each found by the row here. */
export interface RemoteRows {
  /** Changes the row, or creates it; resolves to what the back end has then. A companion is in its member. */
  update(row: RemoteRow): Promise<RemoteRow>;
  /** Done as well when the row was gone already. */
  delete(row: RemoteRow): Promise<void>;
  exists(row: RemoteRow): Promise<boolean>;
}

interface SentTable {
  table: TableInfo;
  /** Columns that the back end fills and that are taken over from its answer. */
  idFields: string[];
}

/** What a service tells of its rows, for sending them. */
export interface PushTarget extends SentTable {
  there: RemoteRows;
  /** Whether the row was just merged with the back end's. Else what was not changed here stays out of what is sent. */
  isMerged: boolean;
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
  /** As the back end had it before the first edit here; nothing when it never had it. */
  base?: Values;
  /** Columns that stay out, since somebody may have changed them there. */
  leftOut?: ColumnInfo[];
}

/** Without these the back end cannot tell what it gets. */
const ALWAYS_SENT = ['id', 'uuid', 'owner_id', 'created_at', 'updated_at', 'deleted_at'];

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
    const answer = await there.update(together ? { ...row, [companion!.member]: together.row } : leaving(sent[0]));
    const answers = [answer, answer[companion?.member ?? ''] as RemoteRow];
    const confirmations = sent.flatMap((each, place) => confirmation(each, answers[place]));
    for (const each of sent) noteAnswer(connection, each.row['uuid'] as string);
    await write(connection, [...confirmations, ...(target.afterSending ?? [])]);
    return 'sent';
  } catch (error) {
    if (!isRefusal(error)) throw error;
    await write(connection, sent.flatMap(withdrawal));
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
  noteAnswer(connection, row['uuid'] as string);
  return write(connection, confirmation({ table, idFields, row }, answer));
}

/** Where nothing stays out this is the row itself: its sender may give it another uuid. */
function leaving({ row, leftOut = [] }: SentRow): RemoteRow {
  return leftOut.length ? { ...row, [LEFT_OUT]: leftOut.map(({ name }) => name) } : row;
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
    // What travels with another row has to be whole.
    if (target.isMerged || together) for (const each of found) each.leftOut = [];
    await connection.run(found.flatMap(mark));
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
): Promise<(SentRow & { isUnsent: boolean }) | undefined> {
  // Of a call that it owes the device notes 0, 1 or 2. The back end only gets a no or a yes, 0 or 1.
  const columns = table.columns.map(({ name }) => (OWED_CALLS.includes(name) ? `min(${name}, 1)` : quoted(name)));
  const note = `FROM row_notes WHERE (table_name, uuid) = ('${table.name}', t.uuid)`;
  const [values] = await connection.rows({
    sql:
      `SELECT ${columns}, ${unsent('t')}, (SELECT base ${note}), (SELECT sent ${note}) ` +
      `FROM ${quoted(table.name)} AS t WHERE ${which} LIMIT 1`,
    values: [uuid],
  });
  if (!values) return undefined;
  const [isUnsent, noted, sent] = values.slice(table.columns.length);
  const row = Object.fromEntries(table.columns.map(({ name }, place) => [name, values[place]])) as Values;
  const base = noted ? (JSON.parse(String(noted)) as Values) : undefined;
  const untouched =
    base && row['id']
      ? untouchedColumns({ here: row, base, sent: JSON.parse(String(sent)) }, entityClassOf(table.name).merging)
      : [];
  const leftOut = table.columns.filter(({ name }) => untouched.includes(name) && !ALWAYS_SENT.includes(name));
  return { table, idFields, row, base, leftOut, isUnsent: isUnsent === 1 };
}

/** Notes that the row is on its way. One that the back end never had is from now on compared with what leaves first. */
const mark = ({ table, row }: SentRow): Statement[] => [
  { sql: `UPDATE ${quoted(table.name)} SET synced_at = ? WHERE uuid = ?`, values: [UNKNOWN, row['uuid'] as string] },
  {
    sql:
      'INSERT INTO row_notes(table_name, uuid, base) VALUES (?1, ?2, ?3) ' +
      "ON CONFLICT DO UPDATE SET sent = json_insert(sent, '$[#]', json(?3))",
    values: [table.name, row['uuid'] as string, JSON.stringify(row)],
  },
];

/** The back end did not take the change, so all is as it was before the attempt. What was edited meanwhile stays unsent. */
const withdrawal = ({ table, row, base }: SentRow): Statement[] => [
  {
    sql:
      `UPDATE ${quoted(table.name)} SET synced_at = ?1, updated_at = iif(updated_at IS ?2, updated_at, ` +
      "max(updated_at, ifnull(datetime(?1, '+1 second'), ''))) WHERE uuid = ?3",
    values: [row['synced_at'], row['updated_at'], row['uuid']] as ColumnValue[],
  },
  {
    sql: `${base ? "UPDATE row_notes SET sent = json_remove(sent, '$[#-1]')" : 'DELETE FROM row_notes'} WHERE (table_name, uuid) = (?, ?)`,
    values: [table.name, row['uuid'] as string],
  },
];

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
  const sql = `UPDATE ${quoted(table.name)} SET uuid = ?, id = NULL, synced_at = NULL WHERE uuid = ? AND deleted_at IS NULL`;
  const { changes } = await write(connection, [{ sql, values: [renewed, uuid] }]);
  return changes ? renewed : undefined;
}

/**
 * A row that the back end once knew and refuses now may have been deleted there. It may know one without an id here as
 * well: an earlier try arrived, and only its answer was lost.
 */
async function isGone(there: Pick<RemoteRows, 'exists'>, row: RemoteRow, refusal: HttpFailure): Promise<boolean> {
  if (!saysTaken(refusal) && !(refusal.status === 422 && row['id'])) return false;
  return !(await there.exists(row));
}

/** As every read stores it, also a text where a number should stand: that must not keep an edit here. */
function valueOf(table: TableInfo, column: ColumnInfo, row: RemoteRow): ColumnValue {
  const value = row[column.name];
  return (
    (value && typeof value === 'string' ? value : toColumnValue(table, column, value)) ??
    toColumnValue(table, column, column.default)
  );
}

function confirmation(sentRow: SentRow, answer: RemoteRow): Statement[] {
  const { table, idFields, row, base, leftOut = [] } = sentRow;
  const sent = row['updated_at'] as string | null;
  const received = (answer['updated_at'] as string | undefined) ?? '';
  const ids = answer['id'] ? idFields : [];
  const told = leftOut.filter(({ name }) => name in answer && !ids.includes(name));
  const set = [
    ...ids.map((name) => `${quoted(name)} = ?`),
    ...told.map(({ name }) => `${quoted(name)} = iif(${quoted(name)} IS ?, ?, ${quoted(name)})`),
    "synced_at = iif(updated_at IS ?, max(?, ifnull(updated_at, ''), ?), ?)",
    "updated_at = iif(updated_at IS ?, ifnull(nullif(?, ''), updated_at), " +
      "max(updated_at, ifnull(datetime(?, '+1 second'), '')))",
  ];
  const values: ColumnValue[] = [
    ...ids.map((name) => (answer[name] ?? null) as ColumnValue),
    ...told.flatMap((column) => [row[column.name] as ColumnValue, valueOf(table, column, answer)]),
    ...[sent, DateTimeHelper.utcSqlDateTimeString(), received, sent],
    ...[sent, received, received],
    row['uuid'] as string,
  ];
  const name = quoted(table.name);
  const key = [table.name, row['uuid'] as string];
  return [
    { sql: `UPDATE ${name} SET ${set.join(', ')} WHERE uuid = ?`, values },
    {
      sql: `DELETE FROM row_notes WHERE (table_name, uuid) = (?1, ?2) AND (SELECT ${unsent('t')} FROM ${name} AS t WHERE uuid = ?2) IS NOT 1`,
      values: key,
    },
    // What was edited meanwhile is compared with what has arrived.
    {
      sql: "UPDATE row_notes SET base = ?3, sent = '[]' WHERE (table_name, uuid) = (?1, ?2)",
      values: [...key, JSON.stringify({ ...base, ...leaving(sentRow), updated_at: received || sent })],
    },
  ];
}
