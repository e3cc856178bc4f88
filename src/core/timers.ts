import { Injectable } from '@angular/core';

/** Ends a timer; does nothing once it has run. */
export type CancelTimer = () => void;

/** What the app does later. Tests put a time of their own in its place, so that nothing waits. */
@Injectable({ providedIn: 'root' })
export class Timers {
  after(milliseconds: number, work: () => unknown): CancelTimer {
    const timer = setTimeout(work, milliseconds);
    return () => clearTimeout(timer);
  }

  every(milliseconds: number, work: () => unknown): CancelTimer {
    const timer = setInterval(work, milliseconds);
    return () => clearInterval(timer);
  }
}
