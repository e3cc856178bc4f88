import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { integer, text } from 'drizzle-orm/sqlite-core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { MemoryConnection } from '../../testing/memory-connection';
import { syncableTable } from './entity';
import { newSchema, upgradeSchema } from './schema';
import { ENTITY_CLASSES } from './tables';
import { Engine } from './worker/engine';

const older = syncableTable('things', { name: text().notNull() });
const newer = syncableTable(
  'things',
  { name: text().notNull(), colour: text().notNull(), size: integer().notNull().default(3) },
  ['colour'],
);

describe('a file that another version of the app wrote', () => {
  let connection: MemoryConnection;

  beforeEach(async () => {
    connection = await MemoryConnection.open();
    await upgradeSchema(connection, [older]);
    await connection.run([{ sql: "INSERT INTO things(uuid, name) VALUES ('a', 'not sent yet')" }]);
  });

  it('gets what is new and keeps its rows', async () => {
    await upgradeSchema(connection, [newer]);
    expect(await connection.rows({ sql: 'SELECT name, colour, size FROM things' })).toEqual([
      ['not sent yet', null, 3],
    ]);
    const indexes = await connection.rows({ sql: "SELECT name FROM pragma_index_list('things')" });
    expect(indexes.flat()).toContain('things_colour');
  });

  it('keeps columns and tables that this version does not know', async () => {
    await upgradeSchema(connection, [newer]);
    await connection.run([{ sql: "UPDATE things SET colour = 'red'" }]);
    await upgradeSchema(connection, [older]);
    await upgradeSchema(
      connection,
      ENTITY_CLASSES.map(({ table }) => table),
    );
    await connection.run([{ sql: "INSERT INTO things(uuid, name) VALUES ('b', 'from the older app')" }]);
    expect(await connection.rows({ sql: 'SELECT name, colour FROM things ORDER BY uuid' })).toEqual([
      ['not sent yet', 'red'],
      ['from the older app', null],
    ]);
  });
});

it('a file that begins with all tables needs no upgrade and is like an upgraded one', async () => {
  const tables = ENTITY_CLASSES.map(({ table }) => table);
  const sqlite = await sqlite3InitModule();
  const begun = Engine.onCopy(sqlite, Engine.bytesOf(sqlite, newSchema(tables)));
  const run = vi.fn();
  await upgradeSchema({ rows: async (query) => JSON.parse(begun.rows(query)), run }, tables);
  expect(run).not.toHaveBeenCalled();

  const query = { sql: 'SELECT type, name, sql FROM sqlite_schema ORDER BY name' };
  expect(JSON.parse(begun.rows(query))).toEqual(await (await MemoryConnection.open()).rows(query));
});
