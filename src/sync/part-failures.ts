import { isConnectionLost } from './remote-api.service';

/** Whether nothing more gets through after this failure: there is no connection, or nobody is logged in any more. */
export const endsSending = (error: unknown): boolean =>
  isConnectionLost(error) || (error as { status?: number } | null)?.status === 401;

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

  /** Fails with the first failure, if there was one. */
  tell(): void {
    if (this.any) throw this.errors[0];
  }
}
