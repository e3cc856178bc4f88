import { inject, Injectable } from '@angular/core';
import { isOfParts } from '../sync/part-failures';
import { SyncSection } from '../sync/sync-section';
import { firstModels } from './step-lists/editions';
import type { Step } from './step-lists/step';
import { StepRunner } from './step-runner';
import { SyncUserService } from './sync-user.service';
import { SynchronizationService } from './synchronization.service';

/** Fills the database of a user who has never completed a synchronisation on this device. */
@Injectable({ providedIn: 'root' })
export class FirstSyncService {
  private readonly runner = inject(StepRunner);
  private readonly synchronization = inject(SynchronizationService);
  private readonly syncUser = inject(SyncUserService);

  /** A run that was cut short begins anew at the next start of the app, since only a complete one leaves a date. */
  async start(): Promise<void> {
    const { user, edition } = await this.syncUser.current();
    await this.synchronization.forgetModelDates(user);
    const { models, closing } = firstModels(user, edition);
    // A model may stand in several groups. The first time it is read whole, after that only for what has changed since.
    const steps = models.map((name, place): Step => `${name} ${models.indexOf(name) < place ? 'one-way' : 'first'}`);
    const operations = this.runner.operations(['StandardListService one-way', ...steps, ...closing]);
    await this.runner.run(operations, SyncSection.FIRST, 'First sync').catch((error: unknown) => {
      // Everything was read. What could not be sent leaves like any other edit.
      if (!isOfParts(error)) throw error;
    });
    await this.synchronization.setLatestSyncDate(user);
  }
}
