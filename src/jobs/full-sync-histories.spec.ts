import { expect, it, vi } from 'vitest';
import { createBackend } from '../../dev-server/backend';
import type { FaultKind } from '../../dev-server/faults';
import type { ReadyUser } from '../../dev-server/ready-users';
import { RunningApp } from '../../testing/running-app';
import { randomNumbers } from '../../testing/sync-histories/actions';
import { VirtualTimers } from '../../testing/timers';
import { editTables, type Edit } from '../../testing/user-edits';
import { rowThere, unsentRows, workOf } from '../../testing/user-work';
import { clock } from '../core/clock';
import { SettingsService } from '../core/settings.service';
import { JobQueueStateService } from '../sync/queue/job-queue-state.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { SavedRecordsService } from './saved-records.service';

const USERS: ReadyUser[] = ['rep.quorvane', 'coatings.quorvane', 'stores.quorvane', 'specifier.quorvane', 'rep.sfa'];
const FAULTS: FaultKind[] = [500, 503, 'html', 'cut-off', 'error-record', 'answer-lost', 'not-processed'];
const METHODS = ['GET', 'PATCH', 'POST', ''];
const UUID = /\/[0-9a-f-]{36}.*$/;
const MINUTE = 60_000;
/** Minutes within which everything must have left once the back end is well again. */
const PATIENCE = 15;
/** Steps of an approval are the back end's, and a photo needs its file. */
const NOT_EDITED = ['approvals', 'attachments'];

/** Somebody works on while single tables of the back end fail for hours, and synchronises now and then. */
class FullSyncHistory {
  private readonly random: () => number;
  private readonly timers = new VirtualTimers();
  private readonly backend = createBackend({ largestPortfolio: 20, now: () => this.timers.now });
  /** The last edit of each row. */
  private readonly edits = new Map<string, Edit>();
  /** Where the device has read and written so far. */
  private readonly paths = new Set<string>();
  private app!: RunningApp;
  /** The last synchronisation was given up. */
  isFailing = false;
  private tables: string[] = [];

  constructor(private readonly seed: number) {
    this.random = randomNumbers(seed);
    const { fetch } = this.backend;
    this.backend.fetch = (request) => {
      this.paths.add(new URL(request.url).pathname.replace(UUID, ''));
      return fetch(request);
    };
  }

  async live(length: number): Promise<void> {
    clock.now = () => this.timers.now;
    this.app = await RunningApp.logIn(this.backend, this.timers, USERS[this.seed % USERS.length]);
    this.tables = (await workOf(this.app)).sent;
    await this.app.synchronise();
    this.app.get(SettingsService).settingsState$.subscribe(() => (this.isFailing = false));
    this.app.get(JobQueueService).givenUp$.subscribe(({ job }) => (this.isFailing ||= job.label === 'full-sync'));
    for (let step = 1; step <= length; step++) {
      if (this.whole(3) === 0) this.fail();
      await this.edit(step);
      if (this.whole(3) === 0) await this.app.get(JobQueueService).createSyncJob();
      await this.pass(1 + this.whole(60));
    }
  }

  /** Everything works again, and nobody touches the device. What is still there waits for no good reason. */
  async settle(): Promise<string[]> {
    this.backend.faults.clear();
    // What leaves with a synchronisation may wait for the next one, but not for one that failed.
    if (!this.isFailing) await this.app.get(JobQueueService).createSyncJob();
    await this.pass(PATIENCE);
    const left = (await this.app.get(JobQueueService).findLocalP({})).map(({ name, status }) => `${name}: ${status}`);
    for (const table of this.tables) {
      for (const [uuid] of await unsentRows(this.app, table)) left.push(`${table} ${uuid} is unsent`);
    }
    for (const { table, uuid, values } of this.edits.values()) {
      const there = rowThere(this.backend, table, uuid, Object.keys(values));
      if (table !== 'cases' && JSON.stringify(there) !== JSON.stringify(values)) left.push(`${table} ${uuid} is lost`);
    }
    return left;
  }

  end(): Promise<void> {
    return this.app.end();
  }

  private whole(below: number): number {
    return Math.floor(this.random() * below);
  }

  private one<Item>(items: readonly Item[]): Item {
    return items[this.whole(items.length)];
  }

  private fail(): void {
    this.backend.faults.add({ kind: this.one(FAULTS), match: `${this.one(METHODS)} ${this.one([...this.paths])}` });
  }

  private async edit(mark: number): Promise<void> {
    const tables = this.tables.filter((table) => !NOT_EDITED.includes(table) && this.whole(4) === 0);
    const edits = await editTables(this.app, tables, mark);
    for (const edit of edits) this.edits.set(edit.uuid, edit);
    await this.app.get(SavedRecordsService).send(edits, this.one(['at once', 'with the synchronisation']));
  }

  /** Little time passes while a job runs: only enough for its pauses to end. */
  private async pass(minutes: number): Promise<void> {
    const queue = this.app.get(JobQueueStateService);
    const isIdle = async () => {
      if (queue.state.isJobRunning) await this.timers.advance(100);
      expect(queue.state.isJobRunning).toBe(false);
    };
    for (let minute = 0; minute < minutes; minute++) {
      await this.timers.advance(MINUTE);
      await vi.waitFor(isIdle, { timeout: 20_000, interval: 1 });
    }
  }
}

it('sends every edit within minutes of the end of a fault, whatever failed for hours', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const { now } = clock;
  const [first, runs] = [Number(process.env['SEED'] ?? 1), Number(process.env['RUNS'] ?? 12)];
  let givenUp = 0;
  for (let seed = first; seed < first + runs; seed++) {
    const history = new FullSyncHistory(seed);
    try {
      await history.live(6);
      givenUp += Number(history.isFailing);
      expect(await history.settle(), `seed ${seed}`).toEqual([]);
    } finally {
      await history.end();
      clock.now = now;
    }
  }
  expect(givenUp).toBeGreaterThan(runs / 4);
}, 300_000);
