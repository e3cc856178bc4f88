import { DateTimeHelper } from '../core/date-time-helper';
import type { Statement } from '../database/connection';
import { rowJson } from '../database/row-notes';
import { quoted, type ColumnInfo, type ColumnValue, type TableInfo } from '../database/table-info';
import { removalOfNotes } from './merge-unsent';
import { columnSql, type RowPlace } from './row-source';
import { FILLED_HERE, OWED_CALLS, unsent } from './row-markers';

/** Rows of one table that wait beside it, and which of its columns the answers had. */
export interface Staged extends RowPlace {
  name: string;
  present: Set<string>;
}

/** Also where an answer leaves them out: a row that was read is there. */
const ALWAYS_TAKEN = ['synced_at', 'deleted_at'];

export function createStaging({ name, table }: Staged): Statement {
  const columns = table.columns.map((column) => {
    const type = column.kind === 'json' ? 'text' : column.kind === 'boolean' ? 'integer' : column.kind;
    return `${quoted(column.name)} ${type}${column.name === 'uuid' ? ' PRIMARY KEY' : ''}`;
  });
  return { sql: `CREATE TEMP TABLE ${name}(${columns.join(', ')})` };
}

/** The members that any row of a page has: some back ends leave out what is empty. */
export function pageColumns({ from, row, exists }: Staged): string {
  const rows = `SELECT ${row} AS r FROM ${from} WHERE ${exists}`;
  return `(SELECT group_concat(DISTINCT k.key) FROM (${rows}), json_each(r) AS k)`;
}

/** The rows count as sent, as of no time, so that whatever was read is news to them. */
export function givingUp({ name }: TableInfo, uuids: string[]): Statement[] {
  if (!uuids.length) return [];
  const sql = `UPDATE ${quoted(name)} SET deleted_at = NULL, synced_at = ?, updated_at = '' WHERE uuid IN (SELECT value FROM json_each(?))`;
  const list = JSON.stringify(uuids);
  return [{ sql, values: [DateTimeHelper.utcSqlDateTimeString(), list] }, removalOfNotes(name, list)];
}

/** Takes deletions back that never left. What was edited before them stays unsent. */
export function undeletion(table: TableInfo, uuids: string[]): Statement {
  const content = (row: string) => `json_remove(${row}, '$.synced_at', '$.updated_at', '$.deleted_at')`;
  const base = `(SELECT base FROM row_notes WHERE (table_name, uuid) = ('${table.name}', t.uuid))`;
  const isSent = `${content(base)} = ${content(rowJson(table, 't'))}`;
  return {
    sql:
      `UPDATE ${quoted(table.name)} AS t SET deleted_at = NULL, synced_at = iif(${isSent}, updated_at, synced_at) ` +
      'WHERE uuid IN (SELECT value FROM json_each(?)) AND deleted_at IS NOT NULL',
    values: [JSON.stringify(uuids)],
  };
}

/** Empties a table for a first synchronisation, apart from what still has to be sent. */
export function clearStatement({ table, source }: Staged): Statement {
  const name = quoted(table.name);
  const owed = table.columns.filter(isOwed).map((column) => ` AND ifnull(${quoted(column.name)}, 0) = 0`);
  const hasChanges = (source.hasChanges ?? unsent)(name);
  return { sql: `DELETE FROM ${name}${table.generatedKey ? '' : ` WHERE NOT ${hasChanges}${owed.join('')}`}` };
}

export function stagePage(staged: Staged): Statement {
  const { table, from, exists, name } = staged;
  const filled = table.columns.filter((column) => !table.generatedKey || column.name !== table.key);
  const columns = filled.map((column) => quoted(column.name));
  const changes = columns.map((column) => `${column} = excluded.${column}`);
  const newest = `ON CONFLICT(uuid) DO UPDATE SET ${changes} WHERE excluded.updated_at > ${name}.updated_at`;
  return {
    sql:
      `INSERT INTO ${name}(${columns}) SELECT ${filled.map((column) => storable(column, readValue(staged, column)))} ` +
      `FROM ${from} WHERE ${exists} ${table.generatedKey ? '' : newest}`,
  };
}

/** Links have no life of their own: a pair that is here already stays as it is. */
export function linkStatement({ name, table }: Staged): Statement {
  const columns = table.columns.filter((column) => column.name !== table.key).map((column) => quoted(column.name));
  return { sql: `INSERT OR IGNORE INTO ${quoted(table.name)}(${columns}) SELECT DISTINCT ${columns} FROM ${name}` };
}

/**
 * A row that is sent takes what was read, unless it is the same. What the answer holds elsewhere may differ although the
 * row was not changed, or was left out when the row came with another one. Since the last read it may also have changed
 * twice within a second, of which the first was read. One with changes of its own was merged before.
 */
export function mergeStatement(staged: Staged, now: string, last: string, sent: string[]): Statement {
  const { name, table, source, present } = staged;
  const target = quoted(table.name);
  const columns = table.columns.map((column) => quoted(column.name));
  const changes = table.columns
    .filter(({ name }) => ALWAYS_TAKEN.includes(name) || (present.has(name) && name !== 'uuid'))
    .filter((column) => !isOwed(column))
    .map((column) => `${quoted(column.name)} = excluded.${quoted(column.name)}`);
  const differs = ['updated_at', ...Object.keys(source.columns ?? {})]
    .map((column) => `${target}.${quoted(column)} IS NOT excluded.${quoted(column)}`)
    .join(' OR ');
  const values = columns.map((column) => (column === '"synced_at"' ? "max(?, ifnull(updated_at, ''))" : column));
  const isOpen = `NOT ${unsent(target)} AND NOT (${waits(staged, target, 'excluded')})`;
  return {
    sql:
      `INSERT INTO ${target}(${columns}) SELECT ${values} FROM ${name} WHERE true ON CONFLICT(uuid) DO UPDATE ` +
      `SET ${changes} WHERE ${isOpen} AND (${differs} OR excluded.updated_at >= ?) ` +
      `AND ${target}.uuid NOT IN (SELECT value FROM json_each(?))`,
    values: [now, last, JSON.stringify(sent)],
  };
}

export const waits = ({ source }: Staged, here: string, there: string): string =>
  source.waits?.(here, there) ?? 'false';

const isOwed = ({ name }: ColumnInfo) => OWED_CALLS.includes(name);

/** Whether only this device fills the column: what an answer holds under its name is left out. */
export const isOurs = ({ source }: Staged, column: ColumnInfo) =>
  isOwed(column) || (FILLED_HERE.includes(column.name) && !source.columns?.[column.name]);

const readValue = (staged: Staged, column: ColumnInfo): string => {
  if (isOwed(column)) return '0';
  return isOurs(staged, column) ? 'NULL' : columnSql(staged, column);
};

/** A column that must not be empty takes its default, or one missing value would keep the whole read out. */
function storable(column: ColumnInfo, read: string): string {
  if (!column.notNull || column.name === 'uuid') return read;
  const value: ColumnValue = column.default ?? emptyOf(column);
  return `ifnull(${read}, ${typeof value === 'string' ? `'${value.replaceAll("'", "''")}'` : value})`;
}

const emptyOf = ({ kind }: ColumnInfo) => (kind === 'text' || kind === 'json' ? '' : 0);
