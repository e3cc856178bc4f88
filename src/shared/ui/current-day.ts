import { DestroyRef, DOCUMENT, inject, linkedSignal, signal, type Signal, type WritableSignal } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';

const MINUTE = 60_000;

/** The user's day as "YYYY-MM-DD", also after a midnight that passes on the open screen. For field initialisers. */
export const currentDay = (): Signal<string> => everyMinute(() => DateTimeHelper.localSqlDateString());

/**
 * A day to choose, or a time of it, that is today at first. It goes on with the day unless another one was chosen. For
 * field initialisers.
 */
export function dayFromToday(now = (): string => DateTimeHelper.localSqlDateString()): WritableSignal<string> {
  return linkedSignal<string, string>({
    source: currentDay(),
    computation: (_, before) => (before && !before.value.startsWith(before.source) ? before.value : now()),
  });
}

/** What depends on the time, asked anew while the screen is open and when its user returns. For field initialisers. */
export function everyMinute<Value>(ask: () => Value): Signal<Value> {
  const value = signal(ask());
  const askAgain = () => value.set(ask());
  const timer = setInterval(askAgain, MINUTE);
  // A device that slept has kept no time: its user must not find the day before.
  const document = inject(DOCUMENT);
  document.addEventListener('visibilitychange', askAgain);
  inject(DestroyRef).onDestroy(() => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', askAgain);
  });
  return value.asReadonly();
}
