import { inject, Injectable } from '@angular/core';
import { clock } from '../core/clock';
import { DateTimeHelper } from '../core/date-time-helper';
import { LoggerService } from '../core/logger.service';
import { blankSecrets } from '../core/secrets';
import { KeyValueStore } from '../platform/key-value-store';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { SyncDates } from '../sync/sync-dates.service';
import { ModelServices, type ServiceName } from '../services/model-services';

const SECTION = 'hook-processing';

/** Work that an update of the app leaves to be done once for each user. */
interface AppHook {
  name: string;
  /** Its table is read again from the beginning, which fills the columns that the update has added. */
  service: ServiceName;
}

const HOOKS: AppHook[] = [{ name: 'add-new-field-to-products-table', service: 'ProductService' }];

@Injectable({ providedIn: 'root' })
export class ProcessHooksService {
  private readonly dates = inject(SyncDates);
  private readonly logger = inject(LoggerService);
  private readonly services = inject(ModelServices);
  private readonly storage = inject(KeyValueStore);
  private readonly users = inject(AuthenticatedUserService);

  async process(): Promise<void> {
    try {
      for (const hook of HOOKS) await this.boot(hook);
    } catch (error) {
      const details = { section: SECTION, error: JSON.stringify(blankSecrets(error)) };
      void this.logger.error('Error at processing hooks', details);
      throw error;
    }
  }

  /**
   * Runs the hook once for each user: after that the time of the latest start is kept under its name. Who plans stores has no
   * other way to the products, so it runs again where it has brought nothing, as before he had his rights, or where his move to
   * another country has taken the date away.
   */
  private async boot({ name, service: serviceName }: AppHook): Promise<void> {
    const user = await this.users.getAuthenticatedUserP();
    if (!user) return;
    const service = await this.services.find(serviceName);
    const key = `${name}.${user.username}`;
    const isDone = (await this.storage.get(key)) && (await this.dates.latest(service.modelStorageKey));
    if (!isDone || !(await service.hasRows())) {
      const begin = clock.now();
      void this.logger.info('Running hook', { section: SECTION, name });
      // From this date on every row is taken again, also one that has not changed.
      await this.dates.write(service.modelStorageKey, this.dates.initial);
      await service.synchronizeOneWayP();
      const time = `${Math.floor((clock.now() - begin) / 1000)}s`;
      void this.logger.info('Finished hook', { section: SECTION, name, time });
      if (!(await service.hasRows())) return;
    }
    const utcDateTimeString = DateTimeHelper.utcSqlDateTimeString();
    await this.storage.set(key, DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString }));
  }
}
