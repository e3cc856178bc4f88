import { DatabaseError } from './database-error';
import type { ColumnValue } from './table-info';

export interface Statement {
  sql: string;
  values?: ColumnValue[];
}

/** What running statements gives back about the last of them. */
export interface Changes {
  /** Rows that it changed. */
  changes: number;
  /** Key of the last row that it inserted into a table with generated keys. */
  lastId: number;
}

/** The open database of the user, as everything above the engine sees it. */
export interface Connection {
  /** The rows of a query, each a list of its columns' values. */
  rows(statement: Statement): Promise<ColumnValue[][]>;
  /** All statements or none. */
  run(statements: Statement[]): Promise<Changes>;
  /** Runs work that reads and then writes, one at a time, so that nobody writes in between. */
  exclusive<Result>(work: () => Promise<Result>): Promise<Result>;
}

/** Lets work through one at a time, in the order in which it was asked for. */
export class WriteLock {
  private last: Promise<unknown> = Promise.resolve();

  run<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = this.last.then(work);
    this.last = result.catch(() => undefined);
    return result;
  }
}

/** Callers know this failure by its message, which therefore has to stay as it is. */
export const closedError = () =>
  new DatabaseError('closed', 'ConnectionNotFoundError: Connection "default" was not found');

/** Runs statements in one transaction, with no other write between what their caller has read and them. */
export const write = (connection: Connection, statements: Statement[]): Promise<Changes> =>
  connection.exclusive(() => connection.run(statements));

/** The values of a query of one column. */
export const columnValues = async <Value extends ColumnValue>(
  connection: Pick<Connection, 'rows'>,
  statement: Statement,
): Promise<Value[]> => (await connection.rows(statement)).map(([value]) => value as Value);
