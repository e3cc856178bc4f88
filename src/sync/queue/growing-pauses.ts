import type { CancelTimer, Timers } from '../../core/timers';

const FIRST_PAUSE = 5 * 60_000;
const LONGEST_PAUSE = 60 * 60_000;

/** Starts again what was given up, each time after a longer pause, as long as the app is open. */
export class GrowingPauses {
  private readonly failures = new Map<string, number>();
  private readonly waiting = new Map<string, CancelTimer>();

  constructor(
    private readonly timers: Pick<Timers, 'after'>,
    private readonly startAgain: (id: string) => Promise<unknown>,
  ) {}

  failed(id: string, longest = LONGEST_PAUSE): void {
    const failures = this.failures.get(id) ?? 0;
    this.failures.set(id, failures + 1);
    this.waiting.get(id)?.();
    const pause = Math.min(FIRST_PAUSE * 2 ** failures, longest);
    const end = () => {
      this.waiting.delete(id);
      return this.startAgain(id).catch(() => this.failed(id, longest));
    };
    this.waiting.set(id, this.timers.after(pause, end));
  }

  isWaiting(id: string): boolean {
    return this.waiting.has(id);
  }

  /** The next failure is a first one again. */
  succeeded(id: string): void {
    this.waiting.get(id)?.();
    this.waiting.delete(id);
    this.failures.delete(id);
  }
}
