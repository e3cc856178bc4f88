import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { auditTime, filter, skip } from 'rxjs';
import { ViewUpdateService, type UuidsMap } from '../../database/view-update.service';

/** A synchronisation writes in many steps: they cause one reload in this time, in milliseconds. */
export const WRITES_GATHERED = 300;

/** Runs `reload` after rows were written that the screen shows, for as long as the screen exists. */
export function afterWrites(concerns: (written: UuidsMap) => boolean, reload: () => void): void {
  inject(ViewUpdateService)
    // The store repeats its last news to every newcomer.
    .uuidsMap$.pipe(skip(1), filter(concerns), auditTime(WRITES_GATHERED), takeUntilDestroyed())
    .subscribe(reload);
}

/** Whether a row of one of the tables is among what was written. */
export const touches = (written: UuidsMap, tables: string[]): boolean =>
  Object.values(written).some((table) => tables.includes(table));
