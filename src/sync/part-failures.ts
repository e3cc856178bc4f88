import { isConnectionLost } from './remote-api.service';

/** Whether nothing more gets through after this failure: there is no connection, or nobody is logged in any more. */
export const endsSending = (error: unknown): boolean =>
  isConnectionLost(error) || (error as { status?: number } | null)?.status === 401;

const refused = new WeakMap<object, Set<string>>();

/** Remembers with a refusal whose row it was, so that the user can be told. */
export function noteRefusal(error: object, tables: string[]): void {
  refused.set(error, new Set([...refusedTables(error), ...tables]));
}

export const refusedTables = (error: unknown): string[] => [...(refused.get(error as object) ?? [])];

/** Requests that are on their way at once; the browser's few connections have to serve the screens as well. */
const LANES = 4;

/** Sends what belongs together, part by part. One that fails does not keep the others here, and is told at the end. */
export class PartFailures {
  private readonly errors: unknown[] = [];

  get any(): boolean {
    return this.errors.length > 0;
  }

  /** Resolves to nothing when the part failed. */
  async attempt<Result>(send: () => Promise<Result>): Promise<Result | undefined> {
    try {
      return await send();
    } catch (error) {
      if (endsSending(error)) throw error;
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

  /** Fails with the first failure, if there was one, which then stands for the others as well. */
  tell(): void {
    if (!this.any) return;
    const [first] = this.errors;
    noteRefusal(first as object, this.errors.flatMap(refusedTables));
    throw first;
  }
}
