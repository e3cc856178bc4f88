import { inject, Injectable } from '@angular/core';
import { clock } from '../core/clock';
import { DateTimeHelper } from '../core/date-time-helper';
import { LoggerService } from '../core/logger.service';
import { KeyValueStore } from '../platform/key-value-store';

const SECTION = 'model-access-check';
const SECONDS_BETWEEN_CHECKS = 172_800;

/** Every two days the rights to single tables are due for a check. No table has such rights so far. */
@Injectable({ providedIn: 'root' })
export class ModelAccessCheckService {
  private readonly logger = inject(LoggerService);
  private readonly storage = inject(KeyValueStore);

  /** Counts from the latest synchronisation as long as there was no check. */
  async checkForRemoteModelsAccess(username: string, latestSyncDate: string | null): Promise<void> {
    if (!latestSyncDate) {
      void this.logger.debug('No need to run Model Access Check on first.', { section: SECTION });
      return;
    }
    const key = `${username}.synchronization.latestModelAccessCheckDate`;
    const date = (await this.storage.get<string>(key)) || latestSyncDate;
    const seconds = Math.floor((clock.now() - DateTimeHelper.toInstant(date)) / 1000);
    const details = { section: SECTION, latest_check_date: date, time_since_last_check_sec: seconds };
    if (seconds >= 0 && seconds < SECONDS_BETWEEN_CHECKS) {
      await this.storage.set(key, date);
      void this.logger.debug('No need to run Model Access Check because it was already checked.', details);
      return;
    }
    void this.logger.debug('Start Model Access Check.', details);
    await this.storage.set(key, DateTimeHelper.utcSqlDateTimeString());
    void this.logger.debug('Model Access Check Done.', { section: SECTION });
  }
}
