import { inject, Injectable } from '@angular/core';
import { merge } from 'rxjs';
import { clock } from '../core/clock';
import { LoggerService } from '../core/logger.service';
import { UserFiles } from '../database/user-files';
import { KeyValueStore } from '../platform/key-value-store';
import { NextPage } from '../platform/next-page';
import { PageReload } from '../session/page-reload';
import { UnsavedInputService } from '../shared/pages/unsaved-input.service';
import { StartUpService } from './start-up.service';

const RELOADED = 'files.reloaded';
/** Milliseconds in which the page is not loaded anew once more: where that did not help, it would go on for good. */
const REST = 60_000;

/**
 * iOS may end the web view's storage under an app in the background. The page lives on, but has lost its files, until it
 * is loaded anew.
 */
@Injectable({ providedIn: 'root' })
export class LostFilesService {
  private readonly logger = inject(LoggerService);
  private readonly nextPage = inject(NextPage);
  private readonly page = inject(PageReload);
  private readonly startUp = inject(StartUpService);
  private readonly unsavedInput = inject(UnsavedInputService);
  /** When this page took the place of one that had lost its files. */
  private readonly reloadedAt = this.nextPage.take<number>(RELOADED) ?? 0;

  /** Nobody is asked about his input then: what is kept comes back, and nothing could be saved here. */
  isReloading = false;

  constructor() {
    // At the login no database is open.
    merge(inject(UserFiles).lost$, inject(KeyValueStore).lost$).subscribe(() => this.beginAnew());
  }

  private beginAnew(): void {
    if (this.isReloading) return;
    void this.logger.warn('The system has taken the files of this page away.', { section: 'lost-files' });
    if (Math.abs(clock.now() - this.reloadedAt) < REST) {
      this.startUp.failure.set('database.message.error.lost');
      return;
    }
    this.isReloading = true;
    this.nextPage.leave(RELOADED, clock.now());
    this.unsavedInput.leaveToNextPage();
    this.page.reload();
  }
}
