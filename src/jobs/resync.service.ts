import { inject, Injectable } from '@angular/core';
import { modelsOf } from './step-lists/editions';
import { RESYNC_GROUPS } from './step-lists/pellix-sfa-first';
import type { Step } from './step-lists/step';
import { StepRunner } from './step-runner';
import { SyncUserService } from './sync-user.service';

/** Downloads the accounts, the orders or the visits again and compares them with what is here. */
@Injectable({ providedIn: 'root' })
export class ResyncService {
  private readonly runner = inject(StepRunner);
  private readonly syncUser = inject(SyncUserService);

  /** `syncType` is "accounts-sync", "orders-sync" or "visits-sync"; any other has nothing to do. */
  async start(syncType = ''): Promise<void> {
    const { user } = await this.syncUser.current();
    const { models, closing } = modelsOf(RESYNC_GROUPS[syncType] ?? [], user);
    const steps = models.map((name): Step => `${name} from the initial date`);
    await this.runner.run(this.runner.operations([...steps, ...closing]), syncType, 're-sync');
  }
}
