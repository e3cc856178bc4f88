import type { Statement } from './connection';
import { quoted, type ColumnValue, type TableInfo } from './table-info';

/**
 * Which columns of a row were changed here since the back end had it: two devices of a user write in one specification,
 * and an old copy on one must not undo what the other has written in other columns.
 */
export const EDITED_COLUMNS =
  'CREATE TABLE IF NOT EXISTS edited_columns(table_name TEXT, uuid TEXT, name TEXT, ' +
  'PRIMARY KEY(table_name, uuid, name)) WITHOUT ROWID';

export const NOTED = new Set([
  'specifications',
  'specification_section',
  'specification_surfaces',
  'specification_nen2767_scores',
]);
const MARKERS = new Set(['id', 'uuid', 'synced_at', 'created_at', 'updated_at']);
/** Stands for all columns: some were changed before anybody noted which. */
const ALL = '*';

/** The statements that make the database note them by itself, whoever writes. The synchronisation moves `synced_at`. */
export function notesOfEdits(table: TableInfo): string[] {
  if (!NOTED.has(table.name)) return [];
  const changed = table.columns
    .map(({ name }) => name)
    .filter((name) => !MARKERS.has(name))
    .map((name) => `iif(OLD.${quoted(name)} IS NOT NEW.${quoted(name)}, '${name}', NULL)`);
  const [trigger, row] = [quoted(`${table.name}_edits`), `'${table.name}', NEW.uuid`];
  const known = 'FROM edited_columns WHERE (table_name, uuid)';
  return [
    `DROP TRIGGER IF EXISTS ${trigger}`,
    `CREATE TRIGGER ${trigger} AFTER UPDATE ON ${quoted(table.name)} ` +
      'WHEN NEW.synced_at IS OLD.synced_at AND NEW.synced_at < NEW.updated_at BEGIN ' +
      `DELETE ${known} = (${row}) AND OLD.synced_at >= OLD.updated_at; ` +
      `INSERT INTO edited_columns SELECT ${row}, '${ALL}' ` +
      `WHERE OLD.synced_at < OLD.updated_at AND NOT EXISTS (SELECT 1 ${known} = (${row})); ` +
      `INSERT OR IGNORE INTO edited_columns SELECT ${row}, value FROM json_each(json_array(${changed.join(', ')})) ` +
      'WHERE value IS NOT NULL; END',
  ];
}

/** The query of the names of the columns of row `t` that were changed here, as a text with commas. */
export const editedColumns = ({ name }: TableInfo): string =>
  `SELECT group_concat(name) FROM edited_columns WHERE table_name = '${name}' AND uuid = t.uuid`;

/**
 * Forgets the edits that have left with this row. What was written while it travelled differs from it and stays noted.
 */
export function forgetSent(table: TableInfo, row: Record<string, unknown>): Statement[] {
  if (!NOTED.has(table.name)) return [];
  const written = table.columns.map(({ name }) => `iif(t.${quoted(name)} IS NOT ?, '${name}', '')`);
  const sql =
    `DELETE FROM edited_columns WHERE table_name = '${table.name}' AND uuid = ? AND name NOT IN ` +
    `(SELECT value FROM ${quoted(table.name)} AS t, json_each(json_array(${written.join(', ')})) WHERE t.uuid = ?)`;
  const { uuid } = row;
  return [{ sql, values: [uuid, ...table.columns.map(({ name }) => row[name] ?? null), uuid] as ColumnValue[] }];
}

/** The condition that one of these columns was changed here in row `row`, as far as is known: fixed SQL. */
export const isEdited = ({ name }: TableInfo, row: string, columns: string[]): string =>
  `EXISTS (SELECT 1 FROM edited_columns WHERE table_name = '${name}' AND uuid = ${row}.uuid ` +
  `AND name IN (${columns.map((column) => `'${column}'`).join(', ')}))`;

/** Whether a column is as the back end had it. Without a note nobody knows, and all counts as changed. */
export function isUntouched(edited: unknown, column: string): boolean {
  const names = edited ? String(edited).split(',') : [ALL];
  return !names.includes(ALL) && !names.includes(column);
}
