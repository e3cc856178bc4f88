/// <reference lib="webworker" />
import sqlite3InitModule, { type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { DatabaseError, databaseError } from '../database-error';
import { Engine } from './engine';
import { takeTables } from './foreign-database';
import type { Answer, Request, WorkerCalls } from './protocol';

/** How long to wait for a page that is being left, or another tab, to let go of the files. */
const PATIENCE = 4000;
const PAUSE = 100;
/** Lies beside the file once it was opened: a file that is missing afterwards is damage, not a new user. */
const MARKER = 'opened';

/** The types of the package leave its options out. */
const initSqlite = sqlite3InitModule as (options: { locateFile(name: string): string }) => Promise<Sqlite3Static>;

/** To SQLite every failed write is an I/O error. That the device is full is only told to the log of the file store. */
let isFull = false;
Object.assign(globalThis, {
  sqlite3ApiConfig: {
    error: (...told: unknown[]) => {
      isFull ||= told.some((part) => String(part).includes('QuotaExceeded'));
      console.error(...told);
    },
  },
});

/** Begun at once: a worker may be started before it is known whose file to open. */
const loading = initSqlite({ locateFile: (wasm) => `/${wasm}` });

let pool: SAHPoolUtil;
let engine: Engine | undefined;
let name = '';
/** The marker, held open like the database: when the system takes the open files away, it goes with them. */
let witness: FileSystemSyncAccessHandle | undefined;
/** The bytes that a new file begins with. */
let beginning: Uint8Array | undefined;

const calls: { [Call in keyof WorkerCalls]: (...values: Parameters<WorkerCalls[Call]>) => unknown } = {
  async prepareNewFile(statements) {
    beginning = Engine.bytesOf(await loading, statements);
  },
  async open(file) {
    await openPool(file);
    const isNew = !pool.getFileNames().includes(`/${file}`);
    if (isNew && (await wasOpened(file))) {
      throw new DatabaseError('damaged', `The file ${file} has lost its content`);
    }
    if (isNew && beginning) await pool.importDb(`/${file}`, beginning);
    engine = Engine.onFile(pool, file);
    name = file;
    if (isNew) await markOpened(file);
    // Not waited for: the user's data opens without it as well.
    void holdMarker(file).catch(() => undefined);
    return isNew;
  },
  rows: (statement) => opened().rows(statement),
  run: (statements) => opened().run(statements),
  async export() {
    opened().settle();
    return pool.exportFile(`/${name}`);
  },
  async take(data, tables) {
    takeTables(await loading, opened(), new Uint8Array(await data.arrayBuffer()), tables);
  },
  hasLostFiles() {
    try {
      witness?.getSize();
      return false;
    } catch {
      return true;
    }
  },
  close() {
    witness?.close();
    witness = undefined;
    engine?.close();
    engine = undefined;
    pool?.pauseVfs();
  },
};

function opened(): Engine {
  if (!engine) throw new DatabaseError('closed', 'No database is open');
  return engine;
}

/**
 * Each user has a pool of files of their own: one shared pool serves only a few users, and a second tab with another
 * user could not open it.
 */
async function openPool(file: string): Promise<void> {
  const sqlite = await loading;
  pool = await whenFree(() =>
    sqlite.installOpfsSAHPoolVfs({
      name: 'user',
      directory: `/${file}`,
      // The database, its write-ahead log, and a journal for the moment in which that log begins.
      initialCapacity: 3,
      forceReinitIfPreviouslyFailed: true,
      // Without this a second tab that finds the files in use would try to delete them.
      preserveOnInitFailure: true,
    } as never),
  );
}

async function whenFree<Opened>(open: () => Promise<Opened>): Promise<Opened> {
  const giveUp = Date.now() + PATIENCE;
  for (;;) {
    try {
      return await open();
    } catch (error) {
      if (!isInUse(error)) throw error;
      if (Date.now() > giveUp) throw new DatabaseError('in-use', 'Another window holds the database of this user');
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
    }
  }
}

/** Browsers give it different names; the second is Safari's. */
const isInUse = (error: unknown) => /NoModificationAllowed|InvalidState|Access Handle/i.test(String(error));

async function directory(file: string): Promise<FileSystemDirectoryHandle> {
  return (await navigator.storage.getDirectory()).getDirectoryHandle(file, { create: true });
}

async function wasOpened(file: string): Promise<boolean> {
  return (await directory(file)).getFileHandle(MARKER).then(
    () => true,
    () => false,
  );
}

async function markOpened(file: string): Promise<void> {
  await (await directory(file)).getFileHandle(MARKER, { create: true });
}

async function holdMarker(file: string): Promise<void> {
  const marker = await (await directory(file)).getFileHandle(MARKER, { create: true });
  witness = await whenFree(() => marker.createSyncAccessHandle());
}

addEventListener('message', async ({ data: { id, call, values } }: MessageEvent<Request>) => {
  const answer: Answer = { id };
  isFull = false;
  try {
    answer.result = await (calls[call] as (...values: unknown[]) => unknown)(...values);
  } catch (error) {
    const { code, message } = databaseError(error);
    answer.error = { code: isFull ? 'full' : code, message };
  }
  postMessage(answer);
});
