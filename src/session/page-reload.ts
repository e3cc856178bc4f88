import { Injectable } from '@angular/core';

/** Starts the app afresh, so that nothing of the former user stays in memory. */
@Injectable({ providedIn: 'root' })
export class PageReload {
  reload(): void {
    location.reload();
  }
}
