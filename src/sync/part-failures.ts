import type { LoggerService } from '../core/logger.service';
import { isConnectionLost, isRefusal, isUpload } from './remote-api.service';
import type { SynchronizationModalService } from './synchronization-modal.service';

/** Whether nothing more gets through after this failure: there is no connection, or nobody is logged in any more. */
export const endsSending = (error: unknown): boolean =>
  isConnectionLost(error) || (error as { status?: number } | null)?.status === 401;

const refused = new WeakMap<object, Set<string>>();

/** Remembers with a refusal whose row it was, so that the user can be told. */
export function noteRefusal(error: object, tables: string[]): void {
  refused.set(error, new Set([...refusedTables(error), ...tables]));
}

export const refusedTables = (error: unknown): string[] => [...(refused.get(error as object) ?? [])];

const ofParts = new WeakSet<object>();

/** Whether a failure is that of single parts, after which everything else was sent: what comes next need not wait. */
export const isOfParts = (error: unknown): boolean => ofParts.has(error as object);

/** Requests that are on their way at once; the browser's few connections have to serve the screens as well. */
const LANES = 4;

/** Sends what belongs together, part by part. One that fails does not keep the others here, and is told at the end. */
export class PartFailures {
  private readonly errors: unknown[] = [];

  get any(): boolean {
    return this.errors.length > 0;
  }

  /** Resolves to nothing when the part failed. `ends` tells after which failures nothing else is tried. */
  async attempt<Result>(send: () => Promise<Result>, ends = endsSending): Promise<Result | undefined> {
    try {
      return await send();
    } catch (error) {
      if (ends(error)) throw error;
      this.errors.push(error);
      return undefined;
    }
  }

  async attemptEach(uuids: string[], send: (uuid: string) => Promise<unknown>): Promise<void> {
    for (const uuid of uuids) await this.attempt(() => send(uuid));
  }

  /** The same for many parts that need nothing of each other: on a phone most of the time is waiting for answers. */
  async attemptSideBySide(uuids: string[], send: (uuid: string) => Promise<unknown>): Promise<void> {
    const waiting = uuids.values();
    const lane = async () => {
      for (const uuid of waiting) await this.attempt(() => send(uuid));
    };
    // None may still be on its way when this ends, or the next try would send it a second time.
    const lanes = await Promise.allSettled(Array.from({ length: LANES }, lane));
    const broken = lanes.find((each) => each.status === 'rejected');
    if (broken) throw broken.reason;
  }

  /**
   * Fails with the first failure, if there was one, which then stands for the others as well. That of a photo does so
   * only where no other is: photos may wait, rows may not.
   */
  tell(): void {
    if (!this.any) return;
    const first = this.errors.find((error) => !isUpload(error)) ?? this.errors[0];
    noteRefusal(first as object, this.errors.flatMap(refusedTables));
    ofParts.add(first as object);
    throw first;
  }
}

/** A table whose changes a synchronisation sends. */
interface ChangedTable {
  getTableName(): string;
  unsentUuids(): Promise<string[]>;
  push(uuid: string): Promise<unknown>;
}

/**
 * Sends every changed row for a synchronisation, which fails at the end when one did not get through, and so comes again.
 * What the back end refused, or what cannot leave at all, such as a photo without its file, would fail each time: the
 * user is told once the run is over.
 */
export async function sendChanges(
  table: ChangedTable,
  progress: SynchronizationModalService,
  logger: LoggerService,
): Promise<void> {
  const failures = new PartFailures();
  const name = table.getTableName();
  await failures.attemptEach(await table.unsentUuids(), (uuid) =>
    table.push(uuid).catch((error: unknown) => {
      const isFinal = isRefusal(error) || (error as { status?: number } | null)?.status === undefined;
      const message = isFinal ? 'A change was not accepted' : 'A change could not be sent';
      void logger.error({ section: 'full-sync', table: name, uuid, error }, message);
      if (!isFinal) throw error;
      progress.addRefusal(name);
    }),
  );
  failures.tell();
}
