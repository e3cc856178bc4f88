import { DateTimeHelper } from '../core/date-time-helper';
import type { Connection, Statement } from '../database/connection';
import type { Values } from '../database/row-notes';
import { quoted, toColumnValue, type ColumnInfo, type ColumnValue, type TableInfo } from '../database/table-info';
import { entityClassOf } from '../database/tables';
import { untouchedColumns } from './merge-row';
import { LEFT_OUT, type RemoteRow } from './remote-api.service';
import { OWED_CALLS, UNKNOWN, unsent } from './row-markers';

export interface SentTable {
  table: TableInfo;
  /** Columns that the back end fills and that are taken over from its answer. */
  idFields: string[];
}

/** A row as it was when its push began. */
export interface SentRow extends SentTable {
  row: RemoteRow;
  /** As the back end had it before the first edit here; nothing when it never had it. */
  base?: Values;
  /** Columns that stay out, since somebody may have changed them there. */
  leftOut?: ColumnInfo[];
  /** Whether it has left like this before, without an answer. */
  isNoted?: boolean;
}

/** Without these the back end cannot tell what it gets. */
const ALWAYS_SENT = ['id', 'uuid', 'owner_id', 'created_at', 'updated_at', 'deleted_at'];

/** Where nothing stays out this is the row itself: its sender may give it another uuid. */
export function leaving({ row, leftOut = [] }: SentRow): RemoteRow {
  return leftOut.length ? { ...row, [LEFT_OUT]: leftOut.map(({ name }) => name) } : row;
}

/** The row that `which` finds by this uuid, beside what is noted of it. */
export async function rowToSend(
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
  const [isUnsent, first, sent] = values.slice(table.columns.length);
  const row = Object.fromEntries(table.columns.map(({ name }, place) => [name, values[place]])) as Values;
  const base = first ? (JSON.parse(String(first)) as Values) : undefined;
  // A row may travel for the sake of its companion, with no change of its own.
  const before = base ?? (isUnsent ? undefined : row);
  const known = { here: row, base: before!, sent: JSON.parse(String(sent ?? '[]')) as Values[] };
  const noted = Object.entries(onItsWay(row));
  const isNoted = [base, ...known.sent].some((each) => each && noted.every(([name, value]) => each[name] === value));
  const untouched = before && row['id'] ? untouchedColumns(known, entityClassOf(table.name).merging) : [];
  const leftOut = table.columns.filter(({ name }) => untouched.includes(name) && !ALWAYS_SENT.includes(name));
  return { table, idFields, row, base, leftOut, isNoted, isUnsent: isUnsent === 1 };
}

const onItsWay = (row: RemoteRow): RemoteRow => ({ ...row, synced_at: UNKNOWN });

/** Notes that the row is on its way. One that the back end never had is from now on compared with what leaves first. */
export const mark = ({ table, row, isNoted = false }: SentRow): Statement[] => [
  { sql: `UPDATE ${quoted(table.name)} SET synced_at = ? WHERE uuid = ?`, values: [UNKNOWN, row['uuid'] as string] },
  {
    sql:
      'INSERT INTO row_notes(table_name, uuid, base) VALUES (?1, ?2, ?3) ' +
      "ON CONFLICT DO UPDATE SET sent = json_insert(sent, '$[#]', json(?3)) WHERE NOT ?4",
    values: [table.name, row['uuid'] as string, JSON.stringify(onItsWay(row)), Number(isNoted)],
  },
];

/** The back end did not take the change, so all is as it was before the attempt. What was edited meanwhile stays unsent. */
export const withdrawal = ({ table, row, base, isNoted = false }: SentRow): Statement[] => [
  {
    sql:
      `UPDATE ${quoted(table.name)} SET synced_at = ?1, updated_at = iif(updated_at IS ?2, updated_at, ` +
      "max(updated_at, ifnull(datetime(?1, '+1 second'), ''))) WHERE uuid = ?3",
    values: [row['synced_at'], row['updated_at'], row['uuid']] as ColumnValue[],
  },
  {
    sql: `${base ? "UPDATE row_notes SET sent = json_remove(sent, '$[#-1]')" : 'DELETE FROM row_notes'} WHERE (table_name, uuid) = (?, ?) AND NOT ?`,
    values: [table.name, row['uuid'] as string, Number(isNoted)],
  },
];

export const removal = ({ table, row }: SentRow): Statement => ({
  sql: `DELETE FROM ${quoted(table.name)} WHERE uuid = ?`,
  values: [row['uuid'] as string],
});

/** As every read stores it, also a text where a number should stand: that must not keep an edit here. */
function valueOf(table: TableInfo, column: ColumnInfo, row: RemoteRow): ColumnValue {
  const value = row[column.name];
  return (
    (value && typeof value === 'string' ? value : toColumnValue(table, column, value)) ??
    toColumnValue(table, column, column.default)
  );
}

export function confirmation(sentRow: SentRow, answer: RemoteRow): Statement[] {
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
