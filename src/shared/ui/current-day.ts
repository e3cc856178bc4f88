import { DestroyRef, inject, signal, type Signal } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';

const MINUTE = 60_000;

/** The user's day as "YYYY-MM-DD", also after a midnight that passes on the open screen. For field initialisers. */
export const currentDay = (): Signal<string> => everyMinute(() => DateTimeHelper.localSqlDateString());

/** What depends on the time, asked anew while the screen is open. For field initialisers. */
export function everyMinute<Value>(ask: () => Value): Signal<Value> {
  const value = signal(ask());
  const timer = setInterval(() => value.set(ask()), MINUTE);
  inject(DestroyRef).onDestroy(() => clearInterval(timer));
  return value.asReadonly();
}
