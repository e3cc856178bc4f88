import type { CancelTimer, Timers } from '../src/core/timers';

interface VirtualTimer {
  due: number;
  work: () => unknown;
  /** The period of a repeated timer, in milliseconds. */
  every?: number;
}

/** Long enough for any work that does not wait for a later timer or for the test itself. */
const PATIENCE = 500;

/** Timers whose time passes only when a test says so. Provide them as `Timers`. */
export class VirtualTimers implements Pick<Timers, keyof Timers> {
  private readonly timers = new Set<VirtualTimer>();

  constructor(public now = Date.UTC(2024, 4, 1, 10)) {}

  after(milliseconds: number, work: () => unknown): CancelTimer {
    return this.add({ due: this.now + milliseconds, work });
  }

  every(milliseconds: number, work: () => unknown): CancelTimer {
    return this.add({ due: this.now + milliseconds, work, every: milliseconds });
  }

  /** Lets time pass. Timers run when they are due, each after the work of the one before has come to rest. */
  async advance(milliseconds = 0): Promise<void> {
    const end = this.now + milliseconds;
    await settled(undefined);
    for (let timer = this.next(end); timer; timer = this.next(end)) {
      this.now = Math.max(this.now, timer.due);
      if (timer.every) timer.due += timer.every;
      else this.timers.delete(timer);
      await settled(timer.work());
    }
    this.now = end;
  }

  /** Forgets all timers, as when the app is killed. */
  stop(): void {
    this.timers.clear();
  }

  private add(timer: VirtualTimer): CancelTimer {
    this.timers.add(timer);
    return () => this.timers.delete(timer);
  }

  private next(end: number): VirtualTimer | undefined {
    let next: VirtualTimer | undefined;
    for (const timer of this.timers) if (timer.due <= end && (!next || timer.due < next.due)) next = timer;
    return next;
  }
}

async function settled(work: unknown): Promise<void> {
  let isPending = true;
  const end = () => (isPending = false);
  Promise.resolve(work).then(end, end);
  let turns = 0;
  do await new Promise((resolve) => setImmediate(resolve));
  while (isPending && ++turns < PATIENCE);
}
