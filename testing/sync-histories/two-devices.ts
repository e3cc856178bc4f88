import type { Injector } from '@angular/core';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { FaultKind } from '../../dev-server/faults';
import type { ReadyUser } from '../../dev-server/ready-users';
import { clock } from '../../src/core/clock';
import { Timers } from '../../src/core/timers';
import { QueueJob } from '../../src/database/entities/system/queue-job';
import { SingleEntitySyncService } from '../../src/jobs/single-entity-sync.service';
import type { Step } from '../../src/jobs/step-lists/step';
import { StepRunner } from '../../src/jobs/step-runner';
import { Device } from '../device';
import { FAULTS, randomNumbers } from './actions';
import type { Breach, Outcome } from './history';

export type Event = () => Promise<unknown> | void;

/** A user works on one record with two devices, of which each may hold an old copy, and somebody decides about it. */
export abstract class TwoDevices {
  protected now = Date.UTC(2024, 4, 1, 10);
  protected readonly backend: Backend = createBackend({ empty: true, now: () => this.now });
  protected readonly apps: Injector[] = [];
  /** The device in the user's hand. */
  protected place = 0;
  /** Whoever waits goes on at once, and it is that much later. */
  private readonly timers: Pick<Timers, 'after'> = {
    after: (milliseconds, work) => {
      this.now += milliseconds;
      setImmediate(work);
      return () => undefined;
    },
  };
  private readonly devices = [1, 2].map(() => new Device(this.backend, [{ provide: Timers, useValue: this.timers }]));
  private readonly random: () => number;

  /** In answer to a read or a deletion these say that the row is gone. */
  protected readonly onlyForChanges: FaultKind[] = [404, 422];

  constructor(
    seed: number,
    private readonly username: ReadyUser = 'rep.sfa',
  ) {
    this.random = randomNumbers(seed);
  }

  /** Makes the record and sends it. */
  protected abstract begin(): Promise<void>;
  /** What happens, in any order; what stands there twice happens more often. */
  protected abstract events(): Event[];
  /** The network is back, and the record is to be submitted as it is. */
  protected abstract settle(): Promise<void>;
  protected abstract breaches(): Promise<Breach[]>;

  async run(length: number): Promise<Outcome> {
    const { now } = clock;
    clock.now = () => this.now;
    try {
      for (const device of this.devices) this.apps.push(await device.logIn(this.username));
      await this.begin();
      const events = [...this.events(), this.restart, this.fail, this.fail];
      for (let step = 0; step < length; step++) {
        this.now += 1000 * (1 + this.whole(90));
        this.place = this.whole(this.devices.length);
        await events[this.whole(events.length)].call(this)?.catch(() => undefined);
      }
      this.backend.faults.clear();
      await this.settle();
      return { breaches: await this.breaches(), faults: this.backend.faults.met };
    } finally {
      await Promise.all(this.devices.map((device) => device.end()));
      clock.now = now;
    }
  }

  protected get app(): Injector {
    return this.apps[this.place];
  }

  protected whole(below: number): number {
    return Math.floor(this.random() * below);
  }

  /** The other device some time later, started anew. */
  protected async takeNext(): Promise<void> {
    this.place = (this.place + 1) % this.devices.length;
    this.now += 120_000;
    await this.restart();
  }

  protected runJob(table: string, uuid: string): Promise<void> {
    return this.app.get(SingleEntitySyncService).singleEntitySync({ table, uuid }, new QueueJob({}));
  }

  protected runSteps(steps: Step[]): Promise<void> {
    const runner = this.app.get(StepRunner);
    return runner.run(runner.operations(steps), 'history');
  }

  private async restart(): Promise<void> {
    this.apps[this.place] = await this.devices[this.place].restart();
  }

  private async fail(): Promise<void> {
    const kind = FAULTS[this.whole(FAULTS.length)];
    const match = this.onlyForChanges.includes(kind) ? ['PATCH', 'POST'][this.whole(2)] : '';
    this.backend.faults.add({ kind, match, after: this.whole(3), times: 1 + this.whole(2) });
  }
}

/** What differs from what should be, each with its name. */
export const differences = (compared: Record<string, [found: unknown, wanted: unknown]>): Breach[] =>
  Object.entries(compared)
    .map(([name, pair]) => [name, ...pair.map((each) => JSON.stringify(each))])
    .flatMap(([name, found, wanted]) => (found === wanted ? [] : `${name}: ${found} in place of ${wanted}`));
