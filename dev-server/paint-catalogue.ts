/*
 * Serves the paint catalogue in two ways: whole, as an SQLite file built in memory for each
 * request, and in part, as the rows of one table changed since a given time. Both go by the same
 * list of catalogue tables.
 */
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { getTableName } from 'drizzle-orm';
import { Hono } from 'hono';
import { tableInfo } from '../src/database/table-info';
import { CATALOGUE_TABLES } from '../src/services/specifications/catalogue-tables';
import type { BackendData } from './data';
import { Refusal } from './refusal';

/** The paint catalogue as one database file, and what has changed in each of its tables. Nobody has to log in for it. */
export function paintCatalogue(data: BackendData): Hono {
  const app = new Hono();
  app.get('/export/sqlite', async () => {
    const file = await databaseFile(data);
    return new Response(file, { headers: { 'Content-Type': 'application/vnd.sqlite3' } });
  });
  app.get('/changes/:table', (c) => {
    const name = c.req.param('table');
    const since = Date.parse(c.req.query('since') ?? '');
    // Without this check, other tables could be read here without a login.
    if (!CATALOGUE_TABLES.some(({ table }) => getTableName(table) === name)) throw new Refusal(404, 'No such table.');
    if (Number.isNaN(since)) throw new Refusal(422, 'Since when?');
    // Brings the time into UTC text without fractions: "T08:30:00.000+02:00" ends as " 06:30:00".
    const text = new Date(since).toISOString().slice(0, 19).replace('T', ' ');
    return c.json({ data: data.table(name).changedSince(text) });
  });
  return app;
}

async function databaseFile(data: BackendData): Promise<Uint8Array<ArrayBuffer>> {
  const sqlite = await sqlite3InitModule();
  const db = new sqlite.oo1.DB(':memory:');
  try {
    for (const { table } of CATALOGUE_TABLES) {
      const { name, columns } = tableInfo(table);
      const names = columns.map((column) => `"${column.name}"`);
      db.exec(`CREATE TABLE ${name}(${names.join(', ')}, PRIMARY KEY("uuid"))`);
      const rows = data.rows(name).map((row) => columns.map((column) => row[column.name]));
      // Picks a column by its place in the row's array, so rows and names must keep the same
      // order.
      const values = names.map((_, place) => `value->>${place}`);
      // The whole table travels as one bound JSON text, and json_each makes a row of each element.
      db.exec({ sql: `INSERT INTO ${name} SELECT ${values} FROM json_each(?)`, bind: [JSON.stringify(rows)] });
    }
    return sqlite.capi.sqlite3_js_db_export(db);
  } finally {
    // Frees the database even if a table fails; the export above has already been made by then.
    db.close();
  }
}
