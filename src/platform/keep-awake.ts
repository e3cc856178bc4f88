import { Injectable } from '@angular/core';

/**
 * Keeps the screen on during long work. A device that refuses must not stop that work, so nothing here fails.
 * The calls run one after the other: a release that overtakes its request would leave the screen on for good.
 */
@Injectable({ providedIn: 'root' })
export class KeepAwake {
  private last: Promise<void> = Promise.resolve();

  start(): Promise<void> {
    return this.queue('keepAwake');
  }

  stop(): Promise<void> {
    return this.queue('allowSleep');
  }

  private queue(call: 'keepAwake' | 'allowSleep'): Promise<void> {
    if (typeof window === 'undefined') return this.last;
    this.last = this.last
      .then(() => import('@capacitor-community/keep-awake'))
      .then(({ KeepAwake }) => KeepAwake[call]())
      .catch(() => undefined);
    return this.last;
  }
}
