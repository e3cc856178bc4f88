import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../core/date-time-helper';
import { environment } from '../core/environment';
import { KeyValueStore } from '../platform/key-value-store';
import { AuthenticatedUserService } from '../session/authenticated-user.service';

/** The back end may still have been writing rows with an earlier time when the last read began. */
const OVERLAP_SECONDS = 60;

/** From when on the rows of each model are still unread, per user, in the back end's time. */
@Injectable({ providedIn: 'root' })
export class SyncDates {
  private readonly storage = inject(KeyValueStore);
  private readonly users = inject(AuthenticatedUserService);

  readonly initial = environment.synchronization.initialDate;

  /** The latest synchronisation date of a model, or nothing when it was never read whole. */
  async latest(model: string): Promise<string | null> {
    return this.storage.get<string>(await this.key(model, 'date'));
  }

  /** The date from which a read must start. */
  async start(model: string): Promise<string> {
    const date = await this.latest(model);
    return date && date > this.initial ? DateTimeHelper.addSeconds(date, -OVERLAP_SECONDS) : this.initial;
  }

  async write(model: string, date: string): Promise<void> {
    await this.storage.set(await this.key(model, 'date'), date);
  }

  async writePush(model: string, date: string): Promise<void> {
    await this.storage.set(await this.key(model, 'quick_sync_date'), date);
  }

  async forget(model: string): Promise<void> {
    await this.storage.remove(await this.key(model, 'date'));
  }

  private async key(model: string, kind: 'date' | 'quick_sync_date'): Promise<string> {
    const user = await this.users.getAuthenticatedUserP();
    return `${user?.username}.synchronization.${model}.${kind}`;
  }
}
