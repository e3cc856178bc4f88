import { getTableConfig, type SQLiteColumn, type SQLiteTable } from 'drizzle-orm/sqlite-core';
import { DateTimeHelper } from '../core/date-time-helper';
import type { Connection, Statement } from './connection';
import { noteOfRequests, requestsTable } from './request-notes';
import { noteOfEdits, notesOfOlderEdits, notesTable, withoutFormerNotes } from './row-notes';
import { quoted, tableInfo } from './table-info';

/** The columns that synchronised tables got by an upgrade, each with its time: until they are read, older rows lack them. */
const ADDED_COLUMNS =
  'CREATE TABLE IF NOT EXISTS added_columns(table_name TEXT NOT NULL, name TEXT NOT NULL, added_at TEXT NOT NULL)';
const NOTES: Statement[] = [{ sql: ADDED_COLUMNS }, notesTable, requestsTable];

/**
 * Brings the open file up to the declared tables. It adds tables, columns and indexes and never drops or rewrites
 * anything: the file may come from an older or a newer version of the app and hold rows that were not sent yet.
 * Says whether the file was empty.
 */
export async function upgradeSchema(
  connection: Pick<Connection, 'rows' | 'run'>,
  tables: SQLiteTable[],
): Promise<boolean> {
  const wanted = schemaNumber(tables);
  const [[number]] = await connection.rows({ sql: 'SELECT user_version FROM pragma_user_version' });
  if (number === wanted) return false;

  const existing = new Map<string, Set<string>>();
  const found = await connection.rows({
    sql: "SELECT t.name, c.name FROM sqlite_schema t, pragma_table_info(t.name) c WHERE t.type = 'table'",
  });
  for (const [table, column] of found as string[][]) {
    if (!existing.has(table)) existing.set(table, new Set());
    existing.get(table)!.add(column);
  }
  const statements = [
    ...NOTES,
    ...tables.flatMap((table) => notesOfOlderEdits(tableInfo(table), existing)),
    ...withoutFormerNotes(existing),
    ...tables.flatMap((table) => upgrade(table, existing)),
  ];
  await connection.run([...statements, { sql: `PRAGMA user_version = ${wanted}` }]);
  return existing.size === 0;
}

/** What makes these tables in an empty file, so that it needs no upgrade. */
export const newSchema = (tables: SQLiteTable[]): Statement[] => [
  ...NOTES,
  ...tables.flatMap(creation),
  { sql: `PRAGMA user_version = ${schemaNumber(tables)}` },
];

const creations = new WeakMap<SQLiteTable, Statement[]>();

/** The statements of one new table. They are kept: writing those of all tables takes a slow phone a moment. */
export function creation(table: SQLiteTable): Statement[] {
  if (!creations.has(table)) creations.set(table, upgrade(table, new Map()));
  return creations.get(table)!;
}

function upgrade(table: SQLiteTable, existing: Map<string, Set<string>>): Statement[] {
  const { name, columns, indexes } = getTableConfig(table);
  const present = existing.get(name);
  const added = present ? columns.filter((column) => !present.has(column.name)) : [];
  const create = present
    ? added.map((column) => `ALTER TABLE ${quoted(name)} ADD COLUMN ${addedColumn(column)}`)
    : [`CREATE TABLE ${quoted(name)} (${columns.map(newColumn).join(', ')})`];
  const index = indexes.map(({ config }) => {
    const of = config.columns.map((column) => quoted((column as SQLiteColumn).name)).join(', ');
    return `CREATE ${config.unique ? 'UNIQUE ' : ''}INDEX IF NOT EXISTS ${quoted(config.name)} ON ${quoted(name)} (${of})`;
  });
  const notes = present?.has('synced_at') ? added.map((column) => noteOf(name, column)) : [];
  const triggers = [...noteOfEdits(tableInfo(table)), ...noteOfRequests(tableInfo(table))];
  return [...[...create, ...index, ...triggers].map((sql) => ({ sql })), ...notes];
}

const noteOf = (table: string, { name }: SQLiteColumn): Statement => ({
  sql: 'INSERT INTO added_columns VALUES (?, ?, ?)',
  values: [table, name, DateTimeHelper.utcSqlDateTimeString()],
});

function newColumn(column: SQLiteColumn): string {
  const key = column.primary ? ` PRIMARY KEY${column.getSQLType() === 'integer' ? ' AUTOINCREMENT' : ''}` : '';
  return `${quoted(column.name)} ${column.getSQLType()}${key}${column.notNull ? ' NOT NULL' : ''}${defaultOf(column)}`;
}

/** Rows that are there already have no value for a new column, so without a default it allows null. */
function addedColumn(column: SQLiteColumn): string {
  const notNull = column.notNull && column.default !== undefined ? ' NOT NULL' : '';
  return `${quoted(column.name)} ${column.getSQLType()}${notNull}${defaultOf(column)}`;
}

function defaultOf({ default: value }: SQLiteColumn): string {
  if (value === undefined) return '';
  return ` DEFAULT ${typeof value === 'string' ? `'${value.replaceAll("'", "''")}'` : Number(value)}`;
}

/** A number that changes with the declarations: a file that carries it needs no comparison. */
function schemaNumber(tables: SQLiteTable[]): number {
  let hash = 0;
  for (const { sql } of [...NOTES, ...tables.flatMap(creation)]) {
    for (let i = 0; i < sql.length; i++) hash = (Math.imul(hash, 31) + sql.charCodeAt(i)) | 0;
  }
  return hash >>> 1 || 1;
}
