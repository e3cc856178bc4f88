import type { BackendClock } from './clock';
import type { BackendData } from './data';
import type { Faults } from './faults';

export interface BackendOptions {
  /** Multiplies accounts, contacts and addresses. */
  scale?: number;
  /** The most accounts that a user gets. */
  largestPortfolio?: number;
  /** Milliseconds; where the back end's clock takes its time from. */
  now?: () => number;
  /** Only the users who can log in, no other rows. */
  empty?: boolean;
  seed?: number;
}

export type AppLogEntry = Record<string, unknown>;

/** A user's zipped database, sent for support. */
export interface DatabaseUpload {
  application: string;
  title: string;
  description: string;
  file: File;
}

/** All back ends, in memory. */
export interface Backend {
  /** Answers as a server would; rejects when a fault cuts the connection. */
  fetch(request: Request): Promise<Response>;
  /** The tables, to be read and changed as a colleague on the server would. */
  readonly data: BackendData;
  readonly clock: BackendClock;
  readonly faults: Faults;
  /** Uuids of the rows whose changes are turned down with 422. */
  readonly refused: Set<string>;
  /** The last entries that the app sent to the log. */
  readonly log: AppLogEntry[];
  readonly databaseUploads: DatabaseUpload[];
  /** How long a report takes. */
  reportSeconds: number;
  /** What the distribution site offers. */
  latestVersion: string;
}
