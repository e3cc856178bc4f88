import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../core/date-time-helper';
import { environment } from '../core/environment';
import { SettingsService } from '../core/settings.service';
import { DatabaseService } from '../database/database.service';
import { KeyValueStore } from '../platform/key-value-store';
import { AuthService } from '../session/auth.service';
import { keysOfUser } from '../session/user-keys';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { SyncSection } from '../sync/sync-section';

/** A user, as far as his stored dates are concerned. */
type Username = { username: string } | null | undefined;

const latestSyncDateKey = (username: string) => `${username}.synchronization.latestSyncDate`;
/** The catalogue counts in unix seconds. */
const CATALOGUE_DATE = '.synchronization.product-catalog.date';

/** Runs synchronisations and keeps the dates that decide when the next one is due and where it begins. */
@Injectable({ providedIn: 'root' })
export class SynchronizationService {
  private readonly auth = inject(AuthService);
  private readonly database = inject(DatabaseService);
  private readonly jobQueue = inject(JobQueueService);
  private readonly settings = inject(SettingsService);
  private readonly storage = inject(KeyValueStore);

  /** When the last complete synchronisation ended, as UTC text; nothing before the first one. */
  async getLatestSyncDateP(user: Username = this.auth.loggedUser()): Promise<string | null> {
    return user ? this.storage.get<string>(latestSyncDateKey(user.username)) : null;
  }

  async setLatestSyncDate(user: Username = this.auth.loggedUser()): Promise<void> {
    if (!user) return;
    const now = DateTimeHelper.utcSqlDateTimeString();
    await this.storage.set(latestSyncDateKey(user.username), now);
    this.settings.updateUtcLatestSyncDate(now);
  }

  /** The next start begins with a first synchronisation. */
  async removeLatestSyncDate(user: Username = this.auth.loggedUser()): Promise<void> {
    if (!user) return;
    await this.storage.remove(latestSyncDateKey(user.username));
    this.settings.updateUtcLatestSyncDate(null);
  }

  /** For the return of the network: what was given up meanwhile starts again, the first synchronisation included. */
  async resumeAfterReconnecting(): Promise<void> {
    if (!this.database.isConnected()) return;
    this.jobQueue.resume();
    await this.jobQueue.retryGivenUpJobs();
    if (!(await this.getLatestSyncDateP())) await this.jobQueue.createSyncJob(SyncSection.FIRST);
  }

  /** Lets the next synchronisation read every table from the beginning. */
  async resetLatestSyncDates(): Promise<void> {
    const username = this.auth.loggedUser()?.username;
    if (!username) return;
    const { initialDate } = environment.synchronization;
    const keys = keysOfUser(await this.storage.keys(), username, await this.database.userNames());
    for (const key of keys) {
      if (!key.startsWith(`${username}.synchronization.`) || !/\.(date|quick_sync_date)$/.test(key)) continue;
      const isCatalogue = key === username + CATALOGUE_DATE;
      await this.storage.set(key, isCatalogue ? DateTimeHelper.toInstant(initialDate) / 1000 : initialDate);
    }
  }
}
