/**
 * - `in-use`: another tab or window holds the user's file
 * - `damaged`: the file cannot be read; it is kept as it is
 * - `full`: the device has no room left; nothing of the failed change was written
 * - `closed`: no database is open
 * - `bad-input`: the caller named something that the tables do not have; nothing was written
 * - `failed`: any other failure of a statement
 */
export type DatabaseErrorCode = 'in-use' | 'damaged' | 'full' | 'closed' | 'bad-input' | 'failed';

export class DatabaseError extends Error {
  constructor(
    readonly code: DatabaseErrorCode,
    message: string,
  ) {
    super(message);
    this.name = 'DatabaseError';
  }
}

/** Reads the kind of failure from what SQLite or the file system says. */
export function databaseError(error: unknown): DatabaseError {
  if (error instanceof DatabaseError) return error;
  // The file system may name the failure and give no message.
  const text = String(error);
  const message = (error instanceof Error && error.message) || text;
  if (/SQLITE_(CORRUPT|NOTADB)|malformed|not a database/i.test(text)) return new DatabaseError('damaged', message);
  if (/SQLITE_FULL|QuotaExceeded|disk is full/i.test(text)) return new DatabaseError('full', message);
  return new DatabaseError('failed', message);
}
