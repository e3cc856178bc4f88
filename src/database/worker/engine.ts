import type { Database, Sqlite3Static, SAHPoolUtil } from '@sqlite.org/sqlite-wasm';
import type { Changes, Statement } from '../connection';

/** Queries whose columns are remembered; texts that name a temporary table come only once. */
const KNOWN_QUERIES = 500;

/** One open SQLite database. The worker runs it on a file of the origin private file system, tests run it in memory. */
export class Engine {
  private readonly columns = new Map<string, string>();

  constructor(private readonly db: Database) {}

  static onFile(pool: SAHPoolUtil, name: string): Engine {
    const db = new pool.OpfsSAHPoolDb(`/${name}`);
    try {
      db.exec(
        'PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal; PRAGMA synchronous=full; PRAGMA cache_size=-50000; ' +
          'PRAGMA temp_store=memory',
      );
      // Reads the first page of every table's schema: a damaged file is found here, not at the first screen.
      db.selectValue('SELECT count(*) FROM sqlite_schema');
    } catch (error) {
      db.close();
      throw error;
    }
    return new Engine(db);
  }

  static inMemory(sqlite: Sqlite3Static): Engine {
    return new Engine(new sqlite.oo1.DB(':memory:'));
  }

  /** The file of a database in which these statements ran. */
  static bytesOf(sqlite: Sqlite3Static, statements: Statement[]): Uint8Array {
    const engine = Engine.inMemory(sqlite);
    try {
      engine.run(statements);
      return sqlite.capi.sqlite3_js_db_export(engine.db);
    } finally {
      engine.close();
    }
  }

  /** A database that is there as the bytes of its file, for reading only. */
  static onCopy({ oo1, capi, wasm }: Sqlite3Static, file: Uint8Array): Engine {
    const db = new oo1.DB(':memory:');
    try {
      const { SQLITE_DESERIALIZE_FREEONCLOSE, SQLITE_DESERIALIZE_READONLY } = capi;
      const flags = SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_READONLY;
      const bytes = wasm.allocFromTypedArray(file);
      db.checkRc(capi.sqlite3_deserialize(db.pointer!, 'main', bytes, file.byteLength, file.byteLength, flags));
    } catch (error) {
      db.close();
      throw error;
    }
    return new Engine(db);
  }

  /** The rows as the JSON text of a list of lists: ten times faster than reading cell by cell. */
  rows({ sql, values }: Statement): string {
    const names = this.columnNames(sql);
    const query = `WITH q(${names}) AS MATERIALIZED (${sql}) SELECT json_group_array(json_array(${names})) FROM q`;
    return this.db.selectValue(query, bindable(values)) as string;
  }

  /** All statements or none. */
  run(statements: Statement[]): Changes {
    this.db.transaction(() => {
      for (const { sql, values } of statements) this.db.exec({ sql, bind: bindable(values) });
    });
    return {
      changes: this.db.changes() as number,
      lastId: this.db.selectValue('SELECT last_insert_rowid()') as number,
    };
  }

  /** Empties the write-ahead log into the file, so that the file alone is the whole database. */
  settle(): void {
    this.db.exec('PRAGMA wal_checkpoint(truncate)');
  }

  close(): void {
    this.db.close();
  }

  /** A joined read may give two columns one name, so the wrapped query numbers them. */
  private columnNames(sql: string): string {
    let names = this.columns.get(sql);
    if (!names) {
      const statement = this.db.prepare(sql);
      names = Array.from({ length: statement.columnCount }, (_, i) => `c${i}`).join();
      statement.finalize();
      if (this.columns.size >= KNOWN_QUERIES) this.columns.clear();
      this.columns.set(sql, names);
    }
    return names;
  }
}

const bindable = (values: Statement['values']) => (values?.length ? values : undefined);
