import { inject, Injectable } from '@angular/core';
import { filter, switchMap, type Observable } from 'rxjs';
import { KeyValueStore } from '../platform/key-value-store';
import { StateStore } from './state-store';

export interface SettingsState {
  /** "YYYY-MM-DD HH:mm:ss" */
  utcLatestSyncDate: string | null;
  userTimezone: string | null;
}

/** What the settings and the synchronisation windows show about the latest synchronisation. */
@Injectable({ providedIn: 'root' })
export class SettingsService extends StateStore<SettingsState> {
  private readonly store = inject(KeyValueStore);
  readonly settingsState$ = this.state$;

  constructor() {
    super({ utcLatestSyncDate: null, userTimezone: null });
  }

  init(user$: Observable<{ username: string; timezone?: string | null } | null | undefined>): void {
    user$
      .pipe(
        filter((user) => !!user),
        switchMap(async ({ username, timezone }) => ({
          utcLatestSyncDate: await this.store
            .get<string>(`${username}.synchronization.latestSyncDate`)
            // Not knowing the date is no reason to stop following the user.
            .catch(() => null),
          userTimezone: timezone ?? null,
        })),
      )
      .subscribe((settings) => this.setState(settings));
  }

  updateUtcLatestSyncDate(date: string | null): void {
    this.setState({ utcLatestSyncDate: date || null });
  }
}
