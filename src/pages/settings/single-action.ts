import { inject, signal, type Signal } from '@angular/core';
import { UtilityService } from '../../core/utility.service';

export interface SingleAction {
  /** Disables what starts the action. */
  readonly running: Signal<boolean>;
  start(): Promise<void>;
}

/** Work that a tap starts: never twice at a time, and the user is told when it fails. For field initialisers. */
export function singleAction(work: () => Promise<void>): SingleAction {
  const utility = inject(UtilityService);
  const running = signal(false);
  return {
    running: running.asReadonly(),
    start: async () => {
      if (running()) return;
      running.set(true);
      try {
        await work();
      } catch (error) {
        await utility.handleError(error, 'settings');
      } finally {
        running.set(false);
      }
    },
  };
}
