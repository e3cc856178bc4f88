import { Injectable } from '@angular/core';
import type { QueueJob } from '../../database/entities/system/queue-job';

/** Gets the job's parameters and, as `syncId`, the id under which this job stands in the logs. */
export type JobHandler<Params> = (params: Params, job: QueueJob) => Promise<void>;

/** What each event does. The queue only knows the names, so that every part of the app can bring its own jobs. */
@Injectable({ providedIn: 'root' })
export class JobHandlers {
  private readonly handlers = new Map<string, JobHandler<never>>();

  // Who registers a handler knows the parameters that its event comes with.
  register<Params extends object>(event: string, handler: JobHandler<Params>): void {
    if (this.handlers.has(event)) throw new Error(`The event "${event}" has a handler already.`);
    this.handlers.set(event, handler);
  }

  /** Whoever queues jobs by itself asks first: without a handler they could only fail. */
  has(event: string): boolean {
    return this.handlers.has(event);
  }

  async run(job: QueueJob): Promise<void> {
    const { event = '', eventParams } = job.payload_value;
    const handler = this.handlers.get(event);
    if (!handler) throw new Error(`No handler is registered for the event "${event}".`);
    await handler({ ...eventParams, syncId: job.sync_id } as never, job);
  }
}
