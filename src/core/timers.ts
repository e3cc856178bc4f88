import { DOCUMENT, inject, Injectable } from '@angular/core';

/** Ends a timer; does nothing once it has run. */
export type CancelTimer = () => void;

/** Can be planned again, for what is left of its time. */
class Timer {
  private readonly begun = [Date.now(), performance.now()];
  private handle?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly milliseconds: number,
    private readonly work: () => unknown,
  ) {
    this.plan();
  }

  /** One clock can be set, the other stands still while a phone sleeps: the one that is further ahead counts. */
  get left(): number {
    const [date, awake] = this.begun;
    return this.milliseconds - Math.max(Date.now() - date, performance.now() - awake);
  }

  plan(): void {
    this.cancel();
    this.handle = setTimeout(this.work, Math.max(0, this.left));
  }

  cancel(): void {
    clearTimeout(this.handle);
  }
}

/**
 * What the app does later. The browser's own timers stand still while a phone sleeps: what became due meanwhile runs when
 * the app is shown, once, and nothing else does. Tests put a time of their own in its place, so that nothing waits.
 */
@Injectable({ providedIn: 'root' })
export class Timers {
  private readonly waiting = new Set<Timer>();

  constructor() {
    const document = inject(DOCUMENT);
    document.addEventListener('visibilitychange', () => {
      if (document.hidden) return;
      for (const timer of [...this.waiting].sort((a, b) => a.left - b.left)) timer.plan();
    });
  }

  after(milliseconds: number, work: () => unknown): CancelTimer {
    const timer = new Timer(milliseconds, () => {
      this.waiting.delete(timer);
      work();
    });
    this.waiting.add(timer);
    return () => {
      this.waiting.delete(timer);
      timer.cancel();
    };
  }

  every(milliseconds: number, work: () => unknown): CancelTimer {
    let cancel: CancelTimer;
    const plan = () => {
      cancel = this.after(milliseconds, () => {
        plan();
        work();
      });
    };
    plan();
    return () => cancel();
  }
}
