import type { Changes, Statement } from '../connection';
import type { DatabaseErrorCode } from '../database-error';
import type { TakenTable } from './foreign-database';

/** What the page may ask the database worker. */
export interface WorkerCalls {
  /** Keeps the statements' result as the beginning of the next new file. */
  prepareNewFile(beginning: Statement[]): void;
  /** Opens the file, creating it when the user has none yet. Says whether it did. */
  open(file: string): boolean;
  rows(statement: Statement): string;
  run(statements: Statement[]): Changes;
  /** The whole database as one file. */
  export(): Uint8Array;
  /** Takes the rows of some tables from the file of another database. */
  take(data: Blob, tables: TakenTable[]): void;
  /** Whether the system has taken the open files away, as iOS may while the app is in the background. */
  hasLostFiles(): boolean;
  close(): void;
}

export interface Request {
  id: number;
  call: keyof WorkerCalls;
  values: unknown[];
}

export interface Answer {
  id: number;
  result?: unknown;
  error?: { code: DatabaseErrorCode; message: string };
}
