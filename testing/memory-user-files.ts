import sqlite3InitModule, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import type { Provider } from '@angular/core';
import { Subject } from 'rxjs';
import { databaseError } from '../src/database/database-error';
import { UserFiles, type OpenFile } from '../src/database/user-files';
import { Engine } from '../src/database/worker/engine';
import { takeTables } from '../src/database/worker/foreign-database';

let sqlite: Promise<Sqlite3Static> | undefined;

/** The users' databases in memory, on the app's own engine. They outlive the services of one start of the app. */
export class MemoryUserFiles implements Pick<UserFiles, keyof UserFiles> {
  private readonly engines = new Map<string, Engine>();
  readonly lost$ = new Subject<void>();

  async open(username: string): Promise<OpenFile> {
    const isNew = !this.engines.has(username);
    const engine = this.engines.get(username) ?? Engine.inMemory(await (sqlite ??= sqlite3InitModule()));
    this.engines.set(username, engine);
    return {
      isNew,
      rows: async (statement) => JSON.parse(guarded(() => engine.rows(statement))),
      run: async (statements) => guarded(() => engine.run(statements)),
      export: async () => new Uint8Array(),
      take: async (data, tables) => {
        const file = new Uint8Array(await data.arrayBuffer());
        const module = await sqlite!;
        guarded(() => takeTables(module, engine, file, tables));
      },
      close: async () => undefined,
    };
  }

  async delete(username: string): Promise<boolean> {
    this.engines.get(username)?.close();
    return this.engines.delete(username);
  }

  async userNames(): Promise<string[]> {
    return [...this.engines.keys()];
  }

  prepare(): void {}

  prepareNewFile(): void {}

  async keep(): Promise<void> {}
}

function guarded<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    throw databaseError(error);
  }
}

export const memoryFilesProvider = (files = new MemoryUserFiles()): Provider => ({
  provide: UserFiles,
  useValue: files,
});
