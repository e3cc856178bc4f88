import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import type { Changes, Statement } from './connection';
import { databaseFile, userOfFile } from './database-file';
import { DatabaseError } from './database-error';
import type { ColumnValue } from './table-info';
import type { TakenTable } from './worker/foreign-database';
import type { Answer, WorkerCalls } from './worker/protocol';

/** One open database file. */
export interface OpenFile {
  /** The user had no file here before. */
  isNew: boolean;
  rows(statement: Statement): Promise<ColumnValue[][]>;
  run(statements: Statement[]): Promise<Changes>;
  export(): Promise<Uint8Array>;
  /** Takes the rows of some tables from the file of another database, in the place of those that are here. */
  take(data: Blob, tables: TakenTable[]): Promise<void>;
  close(): Promise<void>;
}

/** The database files of this device's users: one each, in the page's private file system. */
@Injectable({ providedIn: 'root' })
export class UserFiles {
  private prepared?: DatabaseWorker;
  private readonly lost = new Subject<void>();

  /** The system has taken the open file away: until the page is loaded anew, nothing can be read or saved. */
  readonly lost$ = this.lost.asObservable();

  /** Loads the database engine, so that the next file opens sooner. */
  prepare(): void {
    this.prepared ??= new DatabaseWorker();
  }

  /** Runs what every new file begins with, so that it need not be done when the user is waiting for his file. */
  prepareNewFile(beginning: Statement[]): void {
    // Where that fails, a new file begins empty and gets its tables once it is open.
    this.prepared?.call('prepareNewFile', beginning).catch(() => undefined);
  }

  async open(username: string): Promise<OpenFile> {
    const file = databaseFile(username);
    const worker = this.prepared?.isRunning ? this.prepared : new DatabaseWorker();
    this.prepared = undefined;
    let isNew: boolean;
    try {
      isNew = await worker.call('open', file);
    } catch (error) {
      worker.end();
      throw error;
    }
    const look = async () => {
      if (!document.hidden && (await worker.call('hasLostFiles').catch(() => false))) this.lost.next();
    };
    const ask: DatabaseWorker['call'] = (call, ...values) =>
      worker.call(call, ...values).catch(async (error: unknown) => {
        // Before the caller gives up what it could not save. One that has ended answers nothing.
        if (worker.isRunning) await look();
        throw error;
      });
    document.addEventListener('visibilitychange', look);
    return {
      isNew,
      rows: async (statement) => JSON.parse(await ask('rows', statement)),
      run: (statements) => ask('run', statements),
      export: () => ask('export'),
      take: (data, tables) => ask('take', data, tables),
      close: async () => {
        await ask('close');
        document.removeEventListener('visibilitychange', look);
        worker.end();
      },
    };
  }

  /** False when there was no file, or when another window still holds it. */
  async delete(username: string): Promise<boolean> {
    const root = await navigator.storage.getDirectory();
    return root.removeEntry(databaseFile(username), { recursive: true }).then(
      () => true,
      () => false,
    );
  }

  /** The users that have a database file on this device. */
  async userNames(): Promise<string[]> {
    const names: string[] = [];
    const root = (await navigator.storage.getDirectory()) as unknown as { keys(): AsyncIterable<string> };
    for await (const file of root.keys()) {
      const name = userOfFile(file);
      if (name) names.push(name);
    }
    return names;
  }

  /** Asks the browser not to clear the files when room gets short. */
  async keep(): Promise<void> {
    if (!(await navigator.storage.persisted())) await navigator.storage.persist();
  }
}

class DatabaseWorker {
  private readonly worker = new Worker(new URL('./worker/sqlite.worker', import.meta.url), { type: 'module' });
  private readonly waiting = new Map<number, { resolve(result: never): void; reject(error: Error): void }>();
  private last = 0;
  isRunning = true;

  constructor() {
    this.worker.onmessage = ({ data: { id, result, error } }: MessageEvent<Answer>) => {
      const call = this.waiting.get(id);
      this.waiting.delete(id);
      if (error) call?.reject(new DatabaseError(error.code, error.message));
      else call?.resolve(result as never);
    };
    this.worker.onerror = (event) =>
      this.fail(new DatabaseError('failed', event.message || 'The database has stopped'));
  }

  call<Call extends keyof WorkerCalls>(
    call: Call,
    ...values: Parameters<WorkerCalls[Call]>
  ): Promise<ReturnType<WorkerCalls[Call]>> {
    return new Promise((resolve, reject) => {
      const id = ++this.last;
      this.waiting.set(id, { resolve, reject });
      this.worker.postMessage({ id, call, values });
    });
  }

  end(): void {
    this.worker.terminate();
    this.fail(new DatabaseError('closed', 'The database was closed'));
  }

  private fail(error: Error): void {
    this.isRunning = false;
    for (const { reject } of this.waiting.values()) reject(error);
    this.waiting.clear();
  }
}
