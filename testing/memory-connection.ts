import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { WriteLock, type Changes, type Connection, type Statement } from '../src/database/connection';
import { databaseError } from '../src/database/database-error';
import { upgradeSchema } from '../src/database/schema';
import type { ColumnValue } from '../src/database/table-info';
import { ENTITY_CLASSES } from '../src/database/tables';
import { Engine } from '../src/database/worker/engine';

/** The app's own engine on an in-memory database: the same SQLite and the same statements as on a device. */
export class MemoryConnection implements Connection {
  private readonly lock = new WriteLock();

  private constructor(readonly engine: Engine) {}

  static async open(): Promise<MemoryConnection> {
    const connection = new MemoryConnection(Engine.inMemory(await sqlite3InitModule()));
    await upgradeSchema(
      connection,
      ENTITY_CLASSES.map(({ table }) => table),
    );
    return connection;
  }

  async rows(statement: Statement): Promise<ColumnValue[][]> {
    return JSON.parse(this.guarded(() => this.engine.rows(statement)));
  }

  async run(statements: Statement[]): Promise<Changes> {
    return this.guarded(() => this.engine.run(statements));
  }

  exclusive<Result>(work: () => Promise<Result>): Promise<Result> {
    return this.lock.run(work);
  }

  private guarded<Result>(work: () => Result): Result {
    try {
      return work();
    } catch (error) {
      throw databaseError(error);
    }
  }
}
