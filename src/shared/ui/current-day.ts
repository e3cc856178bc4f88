import { DestroyRef, inject, signal, type Signal } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';

const MINUTE = 60_000;

/** The user's day as "YYYY-MM-DD", also after a midnight that passes on the open screen. For field initialisers. */
export function currentDay(): Signal<string> {
  const day = signal(DateTimeHelper.localSqlDateString());
  const timer = setInterval(() => day.set(DateTimeHelper.localSqlDateString()), MINUTE);
  inject(DestroyRef).onDestroy(() => clearInterval(timer));
  return day.asReadonly();
}
