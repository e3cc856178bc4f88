import type { Injector, Type } from '@angular/core';
import { expect, vi } from 'vitest';
import type { Backend } from '../dev-server/backend';
import type { ReadyUser } from '../dev-server/ready-users';
import { BackgroundJobsService } from '../src/app/background-jobs.service';
import { SyncModalService } from '../src/app/sync-modal.service';
import { Timers } from '../src/core/timers';
import type { User } from '../src/database/entities/users/user';
import { SyncUserService } from '../src/jobs/sync-user.service';
import { AppInformation } from '../src/platform/app-information';
import { KeepAwake } from '../src/platform/keep-awake';
import { JobQueueService } from '../src/sync/queue/job-queue.service';
import { Device } from './device';
import type { VirtualTimers } from './timers';

/** In milliseconds of the real clock. */
const WAITING = { timeout: 20_000, interval: 5 };

/** The app of a user as it runs behind its screens: in his edition, with the job queue and the timers. */
export class RunningApp {
  private constructor(
    private readonly device: Device,
    private readonly timers: VirtualTimers,
    readonly services: Injector,
    readonly user: User,
  ) {}

  /** On a new device, up to the end of its first synchronisation. */
  static async logIn(backend: Backend, timers: VirtualTimers, username: ReadyUser): Promise<RunningApp> {
    const version = async () => (username.endsWith('.sfa') ? 'sfa-4.2.0' : '4.2.0');
    const device = new Device(backend, [
      { provide: AppInformation, useValue: { version } },
      { provide: KeepAwake, useValue: { start: async () => undefined, stop: async () => undefined } },
      { provide: SyncModalService, useValue: {} },
      { provide: Timers, useValue: timers },
    ]);
    const services = await device.logIn(username);
    const { user } = await services.get(SyncUserService).current();
    const app = new RunningApp(device, timers, services, user);
    await app.get(BackgroundJobsService).start(user);
    await app.passTime();
    return app;
  }

  get<Service>(service: Type<Service>): Service {
    return this.services.get(service);
  }

  /** Lets time pass until the queue is empty. A job that was given up stays in it. */
  async passTime(milliseconds = 0): Promise<void> {
    await this.timers.advance(milliseconds);
    // The first job of a kind loads its code.
    await vi.waitFor(async () => {
      await this.timers.advance();
      const jobs = await this.get(JobQueueService).findLocalP({});
      expect(jobs.map(({ name, status }) => `${name}: ${status}`)).toEqual([]);
    }, WAITING);
  }

  /** A full synchronisation, as the user asks for it. */
  async synchronise(): Promise<void> {
    await this.get(JobQueueService).createSyncJob();
    await this.passTime();
  }

  end(): Promise<void> {
    return this.device.end();
  }
}
