import { Injectable } from '@angular/core';
import type { PreloadingStrategy, Route } from '@angular/router';
import { catchError, of, switchMap, timer, type Observable } from 'rxjs';

/** Milliseconds in which the screen that was asked for has the device for itself. */
const HEAD_START = 1000;

/** Loads the code of all screens, so that each opens at once, but not while the first one is still being drawn. */
@Injectable({ providedIn: 'root' })
export class PreloadLater implements PreloadingStrategy {
  preload(_route: Route, load: () => Observable<unknown>): Observable<unknown> {
    return timer(HEAD_START).pipe(
      switchMap(load),
      catchError(() => of(null)),
    );
  }
}
