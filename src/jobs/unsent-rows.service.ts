import { inject, Injectable } from '@angular/core';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { MODEL_SERVICES, ModelServices } from './model-services';
import { SINGLE_ENTITY_SYNC_HANDLERS } from './single-entity-sync';
import { isOnlyRead, isSentByFullSync } from './step-lists/editions';
import { SyncUserService } from './sync-user.service';

/** Finds edits that nothing would send: the app ended between saving them and queueing their job. */
@Injectable({ providedIn: 'root' })
export class UnsentRowsService {
  private readonly jobQueue = inject(JobQueueService);
  private readonly services = inject(ModelServices);
  private readonly syncUser = inject(SyncUserService);

  async queueMissingJobs(): Promise<void> {
    const { user, edition } = await this.syncUser.current();
    const jobs = await this.jobQueue.findLocalP({});
    const queued = new Set(jobs.map((job) => job.payload_value.eventParams?.['uuid']));
    for (const [table, name] of Object.entries(SINGLE_ENTITY_SYNC_HANDLERS)) {
      if (!name || !(name in MODEL_SERVICES) || isOnlyRead(table, user, edition)) continue;
      // The full synchronisation tells of refused edits by itself.
      const overrides = isSentByFullSync(table, user, edition) ? { finishMessage: undefined } : {};
      for (const uuid of await (await this.services.find(name))!.unsentUuids()) {
        if (!queued.has(uuid)) await this.jobQueue.dispatchSingleEntitySync({ table, uuid }, overrides);
      }
    }
  }
}
