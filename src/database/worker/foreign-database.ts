import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { DatabaseError } from '../database-error';
import { quoted } from '../table-info';
import { Engine } from './engine';

/** A table with the columns that are taken over. */
export interface TakenTable {
  name: string;
  columns: string[];
}

/**
 * Puts the rows of a whole database that came from elsewhere in the place of those in `target`, all tables or none.
 * Nothing in the file is trusted: it is opened by itself, for reading only, and only columns that are declared here are
 * read, from real tables, so that nothing in it runs.
 */
export function takeTables(sqlite: Sqlite3Static, target: Engine, file: Uint8Array, tables: TakenTable[]): void {
  const source = Engine.onCopy(sqlite, file);
  try {
    const statements = tables.flatMap(({ name, columns }) => {
      const present = columnsOf(source, name);
      const taken = columns.filter((column) => present.includes(column));
      if (!taken.includes('uuid')) throw new DatabaseError('bad-input', `The file has no table "${name}"`);
      const names = taken.map(quoted).join(', ');
      const rows = source.rows({ sql: `SELECT ${names} FROM ${quoted(name)}` });
      // They are as the back end has them. One that lacks what its table needs is left out.
      const values = taken.map((column, place) => (column === 'synced_at' ? "datetime('now')" : `value->>${place}`));
      return [
        { sql: `DELETE FROM ${quoted(name)}` },
        {
          sql: `INSERT OR IGNORE INTO ${quoted(name)}(${names}) SELECT ${values} FROM jsonb_each(?)`,
          values: [rows],
        },
      ];
    });
    target.run(statements);
  } finally {
    source.close();
  }
}

/** Computed columns and views are not among them. */
function columnsOf(source: Engine, table: string): string[] {
  const sql =
    "SELECT c.name FROM pragma_table_list AS t, pragma_table_info(t.name) AS c WHERE t.type = 'table' AND t.name = ?";
  return (JSON.parse(source.rows({ sql, values: [table] })) as string[][]).flat();
}
