import { inject, signal, type Signal } from '@angular/core';
import { UtilityService } from '../../core/utility.service';

export interface SingleAction<Parameters extends unknown[]> {
  /** Disables what starts the action. */
  readonly running: Signal<boolean>;
  start(...parameters: Parameters): Promise<void>;
}

/**
 * Work that a tap starts: never twice at a time, and the user is told when it fails. `section` names the screen or the
 * step in the log. For field initialisers.
 */
export function singleAction<Parameters extends unknown[]>(
  work: (...parameters: Parameters) => Promise<unknown>,
  section?: string | ((...parameters: Parameters) => string),
): SingleAction<Parameters> {
  const utility = inject(UtilityService);
  const running = signal(false);
  /** What it was started with when it failed last. */
  let failed: Parameters | undefined;
  return {
    running: running.asReadonly(),
    start: async (...parameters) => {
      if (running()) return;
      running.set(true);
      try {
        await work(...parameters);
        if (failed?.every((parameter, place) => parameter === parameters[place])) utility.endNotices([running]);
      } catch (error) {
        failed = parameters;
        const named = typeof section === 'function' ? section(...parameters) : section;
        await utility.handleError(error, named, undefined, running);
      } finally {
        running.set(false);
      }
    },
  };
}
