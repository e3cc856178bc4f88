/*
 * Shows the settings page with the language, the latest sync date and a card of actions. Streams
 * of the translation service become signals, from which the chosen language is derived. The number
 * of database uploads is kept in the key-value store and read again when the page is entered or a
 * db:upload event arrives. That number decides whether the card lets the user submit the database
 * once more.
 */
import { ChangeDetectionStrategy, Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { ViewWillEnter } from '@ionic/angular';
import { DateTimeHelper } from '../../core/date-time-helper';
import { EventsService } from '../../core/events.service';
import { LoggerService } from '../../core/logger.service';
import { TranslationService } from '../../core/translation.service';
import { DAILY_UPLOADS, uploadsOf } from '../../jobs/database-uploads';
import { KeyValueStore } from '../../platform/key-value-store';
import { CurrentUser } from '../../session/current-user';
import { CardComponent } from '../../shared/ui/card.component';
import { PageComponent } from '../../shared/ui/page.component';
import { DeleteRemoteObjectsComponent } from './delete-remote-objects.component';
import { LanguageComponent } from './language.component';
import { LatestSyncDateComponent } from './latest-sync-date.component';
import { ResetDataComponent } from './reset-data.component';
import { SubmitDatabaseComponent } from './submit-database.component';

@Component({
  selector: 'app-settings',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    DeleteRemoteObjectsComponent,
    LanguageComponent,
    LatestSyncDateComponent,
    PageComponent,
    ResetDataComponent,
    SubmitDatabaseComponent,
  ],
  template: `<app-page title="settings.label">
    <app-language
      [selected]="language().code"
      [description]="language().description"
      [i18nDescription]="language().i18nDescription"
    />
    <app-latest-sync-date />
    <app-card>
      <app-reset-data />
      <app-delete-remote-objects />
      <app-submit-database [isAbleToUpload]="isAbleToUpload()" [performedUpdates]="performedUpdates() ?? 0" />
    </app-card>
  </app-page>`,
  styles: `
    /* A row that ends its parent takes back a card's bottom padding: here its section has that padding. */
    app-card {
      padding-block: 0;
    }
    app-card > * {
      display: flow-root;
      margin: 0 calc(-1 * var(--inset));
      padding: 0 var(--inset) 16px;
    }
    app-card > * + * {
      border-top: 1px solid var(--line);
    }
  `,
})
export class SettingsPage implements ViewWillEnter {
  private readonly currentUser = inject(CurrentUser);
  private readonly logger = inject(LoggerService);
  private readonly store = inject(KeyValueStore);
  private readonly translation = inject(TranslationService);
  /**
   * With requireSync, toSignal throws if the stream has no value at once. In return the signal is
   * not undefined before a first value, so language can look up the code directly.
   */
  private readonly selectedLangCode = toSignal(this.translation.selectedLangCode$, { requireSync: true });
  private readonly languages = toSignal(this.translation.languages$, { requireSync: true });
  protected readonly language = computed(() => this.languages()[this.selectedLangCode()]);
  /** Unknown until the first check. */
  protected readonly performedUpdates = signal<number | undefined>(undefined);
  /**
   * An unknown count is taken for the limit, so the row stays disabled until the first check is
   * done. With a limit of 2, counts of 0 and 1 allow an upload and 2 does not.
   */
  protected readonly isAbleToUpload = computed(() => (this.performedUpdates() ?? DAILY_UPLOADS) < DAILY_UPLOADS);

  constructor() {
    // Ionic keeps a page alive beneath those opened above it, so the count also follows uploads
    // reported while the page is hidden. The subscription has to end with the page, or the handler
    // would outlive it.
    const uploads = inject(EventsService).subscribe('db:upload', () => void this.checkIfIsAbleToUpload());
    inject(DestroyRef).onDestroy(() => uploads.unsubscribe());
  }

  /**
   * Runs on each entry, also on a return to a page that was kept and whose constructor does not
   * run again.
   */
  ionViewWillEnter(): void {
    void this.checkIfIsAbleToUpload();
  }

  private async checkIfIsAbleToUpload(): Promise<void> {
    // The user's name is part of the key, as in ann.db.upload, so users who share a device are
    // counted apart.
    const key = `${this.currentUser.user()?.username}.db.upload`;
    // A failed read goes on as null, like a record that was never written, so the count is still
    // set and does not stay unknown.
    const stored = await this.store.get<string>(key).catch((error: unknown) => {
      void this.logger.warn('The number of database uploads cannot be read.', { section: 'settings', error });
      return null;
    });
    this.performedUpdates.set(uploadsOf(DateTimeHelper.localSqlDateString(), stored));
  }
}
