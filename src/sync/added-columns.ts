import type { Connection, Statement } from '../database/connection';
import { quoted, toColumnValue, type ColumnInfo, type ColumnValue, type TableInfo } from '../database/table-info';
import { UNKNOWN, unsent } from './row-markers';

/** The query of the columns that row `t` has got by an upgrade since it was synchronised last. */
export const addedSince = (table: TableInfo): string =>
  `SELECT name FROM added_columns WHERE table_name = '${table.name}' ` +
  `AND added_at >= nullif(t.synced_at, '') AND t.synced_at <> '${UNKNOWN}'`;

/** What an upgrade puts into a new column. */
export const emptyIn = (table: TableInfo, column: ColumnInfo): ColumnValue =>
  toColumnValue(table, column, column.default);

/** The names of all columns that upgrades have added, by table. */
export async function addedColumns(connection: Connection): Promise<Map<string, string[]>> {
  const rows = await connection.rows({
    sql: 'SELECT table_name, group_concat(DISTINCT name) FROM added_columns GROUP BY table_name',
  });
  return new Map((rows as [string, string][]).map(([table, names]) => [table, names.split(',')]));
}

/**
 * Gives rows with unsent edits the values of columns that an upgrade has added. A read leaves such rows alone otherwise,
 * and they would never get them.
 */
export function fillUnsent(table: TableInfo, columns: ColumnInfo[], read: string): Statement {
  const changes = columns.map((column) => {
    const name = quoted(column.name);
    const isUnfilled = `t.${name} IS ? AND '${column.name}' IN (${addedSince(table)})`;
    return `${name} = iif(${isUnfilled}, ifnull(read.${name}, t.${name}), t.${name})`;
  });
  return {
    sql:
      `UPDATE ${quoted(table.name)} AS t SET ${changes.join(', ')} FROM ${read} AS read ` +
      `WHERE read.uuid = t.uuid AND ${unsent('t')}`,
    values: columns.map((column) => emptyIn(table, column)),
  };
}
