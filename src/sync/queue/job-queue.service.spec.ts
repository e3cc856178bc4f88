import { of } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { MemoryConnection } from '../../../testing/memory-connection';
import { MemoryKeyValueStore, platformProviders, type FakeNetworkState } from '../../../testing/platform';
import { VirtualTimers } from '../../../testing/timers';
import { clock } from '../../core/clock';
import { CustomToastService, type CustomToast } from '../../core/custom-toast.service';
import { LoggerService } from '../../core/logger.service';
import { NoticesService } from '../../core/notices.service';
import { Timers } from '../../core/timers';
import { DatabaseService } from '../../database/database.service';
import { QueueJobPriority } from '../../database/entities/system/queue-job';
import { UserFiles } from '../../database/user-files';
import { KeyValueStore } from '../../platform/key-value-store';
import { HttpFailure } from '../../platform/native-http';
import { NetworkState } from '../../platform/network-state';
import { AuthService } from '../../session/auth.service';
import { JobHandlers } from './job-handlers';
import { JobQueueStateService } from './job-queue-state.service';
import { JobQueueService } from './job-queue.service';

const TWO_MINUTES = 120_000;
const ACCOUNT = { table: 'accounts', uuid: 'a1' };
const SYNC_ERROR = 'synchronization.message.error.syncError';

const refused = new HttpFailure(500, '{"message":"no"}', 'https://example.com/accounts/a1', {
  Authorization: 'Bearer x',
});
const lost = new HttpFailure(504, '', '');

/** What stays on the device when the app is closed. */
async function newDevice() {
  return { connection: await MemoryConnection.open(), storage: new MemoryKeyValueStore() };
}
type Device = Awaited<ReturnType<typeof newDevice>>;

let device: Device;
/** What the handlers do: for each event the outcomes of its next runs. Without one, a run succeeds. */
let outcomes: Record<string, unknown[]>;
let runs: string[];

beforeEach(async () => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => undefined);
  device = await newDevice();
  outcomes = {};
  runs = [];
});
afterEach(() => vi.restoreAllMocks());

/** Starts the app on the device, with a handler for each event that notes its runs. */
async function startApp() {
  const timers = new VirtualTimers();
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  const { rows, run } = device.connection;
  const file = { rows: rows.bind(device.connection), run: run.bind(device.connection), close: async () => undefined };
  const user = { username: 'ann' };
  const injector = createInjector([
    ...platformProviders(),
    { provide: KeyValueStore, useValue: device.storage },
    { provide: UserFiles, useValue: { open: async () => file, keep: async () => undefined } },
    { provide: AuthService, useValue: { authenticatedUser$: of(user), loggedUser: () => user } },
    { provide: Timers, useValue: timers },
  ]);
  await injector.get(DatabaseService).openDatabase('ann');
  const toasts: CustomToast[] = [];
  injector.get(CustomToastService).activeToasts$.subscribe((toast) => toasts.push(toast));
  const ended: unknown[] = [];
  injector.get(CustomToastService).ended$.subscribe((cause) => ended.push(cause));
  const handlers = injector.get(JobHandlers);
  for (const event of ['singleEntitySync', 'fullSync', 'firstSync', 'processAppHooks', 'work', 'other']) {
    handlers.register(event, async ({ uuid, id }: { uuid?: string; id?: number }) => {
      runs.push([event, uuid ?? id].filter((part) => part !== undefined).join(' '));
      const outcome = outcomes[event]?.shift();
      if (outcome instanceof Promise) await outcome;
      else if (outcome) throw outcome;
    });
  }
  const queue = injector.get(JobQueueService);
  return {
    injector,
    queue,
    timers,
    toasts,
    ended,
    state: injector.get(JobQueueStateService),
    network: injector.get(NetworkState) as unknown as FakeNetworkState,
    /** By their log ids: failures of the same job stand in one notice. */
    errorToasts: () => injector.get(NoticesService).errors().flatMap(({ logIds }) => logIds), // prettier-ignore
    messages: () =>
      injector
        .get(LoggerService)
        .getLogger()
        .map(({ message }) => message),
    stored: () => queue.findLocalP({}),
  };
}

/** The app after its start, with the hooks of the start done. */
async function startedApp() {
  const app = await startApp();
  await app.queue.boot();
  await app.timers.advance();
  runs = [];
  return app;
}

const work = (id: number, priority?: QueueJobPriority) => ({
  name: 'work',
  event: 'work',
  eventParams: { id },
  priority,
});

describe('order', () => {
  it('runs one job at a time, the highest priority first and equal ones as they were stored', async () => {
    const { queue, timers, state, stored } = await startedApp();
    let finish!: () => void;
    outcomes['work'] = [new Promise<void>((resolve) => (finish = resolve))];
    await queue.dispatch(work(1));
    await timers.advance();
    await queue.dispatch(work(2));
    await queue.dispatch(work(3, QueueJobPriority.HIGH));
    await queue.dispatchSingleEntitySyncBatch([ACCOUNT, { ...ACCOUNT, uuid: 'a2' }]);
    await timers.advance();
    expect(runs).toEqual(['work 1']);
    expect(state.state).toMatchObject({ isJobRunning: true, jobLabel: 'work', pendingJobsCount: 5 });

    finish();
    await timers.advance();
    expect(runs).toEqual(['work 1', 'work 3', 'work 2', 'singleEntitySync a1', 'singleEntitySync a2']);
    expect(state.state).toMatchObject({ isJobRunning: false, jobLabel: '', pendingJobsCount: 0 });
    expect(await stored()).toEqual([]);
  });

  it('tells which record the running job is about', async () => {
    const { queue, timers, state } = await startedApp();
    let finish!: () => void;
    outcomes['singleEntitySync'] = [new Promise<void>((resolve) => (finish = resolve))];
    await queue.dispatchSingleEntitySync(ACCOUNT);
    await timers.advance();
    expect(state.state.jobRecord).toBe('a1');
    finish();
    await timers.advance();
    expect(state.state.jobRecord).toBeNull();
  });

  it('lays what a producer adds over the job of a record', async () => {
    const { queue, stored } = await startApp();
    const finishMessage = { success: 'saved' };
    await queue.dispatchSingleEntitySync(ACCOUNT, { eventParams: { options: { updateView: true } }, finishMessage });
    const [job] = await stored();
    expect(job).toMatchObject({ label: 'single_sync_accounts', priority: 100, max_retries: 2, status: 'new' });
    expect(job.payload_value).toEqual({
      event: 'singleEntitySync',
      eventParams: { ...ACCOUNT, options: { updateView: true } },
    });
    expect(job.finish_message_value).toEqual({ success: 'saved', error: SYNC_ERROR });
  });
});

describe('failures', () => {
  it.each([
    { name: 'a refusal uses up its two tries', job: {}, failures: [refused], tries: 2, toastsAfterFirst: 1, toasts: 2 },
    {
      name: 'a lost connection ends only a whole life',
      job: {},
      failures: [lost],
      tries: 6,
      toastsAfterFirst: 0,
      toasts: 1,
    },
    {
      name: 'a lost connection takes no try',
      job: {},
      failures: [lost, lost, refused],
      tries: 4,
      toastsAfterFirst: 0,
      toasts: 2,
    },
    { name: 'one try', job: { maxRetries: 1 }, failures: [refused], tries: 1, toastsAfterFirst: 1, toasts: 1 },
    {
      name: 'a report',
      job: { name: 'specification_report_generation' },
      failures: [lost],
      tries: 1,
      toastsAfterFirst: 1,
      toasts: 1,
    },
    {
      name: 'an event without a handler',
      job: { event: 'nothing' },
      failures: [],
      tries: 2,
      toastsAfterFirst: 1,
      toasts: 2,
    },
  ])('$name', async ({ job, failures, tries, toastsAfterFirst, toasts }) => {
    const { queue, timers, state, errorToasts, messages, stored } = await startedApp();
    outcomes['work'] = Array.from({ length: 9 }, (_, i) => failures[i] ?? failures.at(-1));
    const givenUpAfter: number[] = [];
    const begin = timers.now;
    queue.givenUp$.subscribe(() => givenUpAfter.push((timers.now - begin) / TWO_MINUTES));

    await queue.dispatch({ ...work(1), finishMessage: { error: SYNC_ERROR }, ...job });
    await timers.advance();
    expect(errorToasts()).toHaveLength(toastsAfterFirst);
    await timers.advance(9 * TWO_MINUTES);
    expect(givenUpAfter).toEqual([tries - 1]);
    expect(errorToasts()).toHaveLength(toasts);
    expect(messages().at(-1)).toBe('Job exceeded max tries.');
    expect(await stored()).toEqual([]);
    const { latestExecutedJob, pendingJobsCount } = state.state;
    // By these two the toolbar tells a job that is over from one that is tried again.
    expect(latestExecutedJob).toMatchObject({ attempts: tries, max_retries: tries });
    expect(pendingJobsCount).toBe(0);
  });

  it('lets others go ahead until the next try, and forgets a failure that was made good', async () => {
    const { queue, timers, state, toasts } = await startedApp();
    outcomes['work'] = [refused];
    await queue.dispatch({ ...work(1, QueueJobPriority.HIGH), finishMessage: { success: 'done' } });
    await timers.advance();
    expect(state.state).toMatchObject({ latestExecutedJob: { attempts: 1, max_retries: 2 }, pendingJobsCount: 1 });
    await queue.dispatch(work(2));
    await timers.advance(TWO_MINUTES - 1);
    expect(runs).toEqual(['work 1', 'work 2']);
    await timers.advance(1);
    expect(runs).toEqual(['work 1', 'work 2', 'work 1']);
    expect(state.state.latestExecutedJob).toBeNull();
    expect(toasts.map(({ message }) => message)).toEqual(['done']);
  });

  it.each(['the end of its pause', 'the return of the network', 'a restart'])(
    'lets records go before a synchronisation that has failed, after %s',
    async (next) => {
      let { queue, timers } = await startedApp();
      outcomes = { fullSync: [lost], singleEntitySync: [lost] };
      await queue.createSyncJob();
      await timers.advance(1000);
      await queue.dispatchSingleEntitySync(ACCOUNT);
      await timers.advance();
      expect(runs).toEqual(['fullSync', 'singleEntitySync a1']);
      runs = [];
      if (next === 'a restart') {
        ({ queue, timers } = await startApp());
        await queue.boot();
      } else if (next === 'the return of the network') await queue.retryGivenUpJobs();
      await timers.advance(next === 'the end of its pause' ? TWO_MINUTES : 0);
      expect(runs.filter((run) => run !== 'processAppHooks')).toEqual(['singleEntitySync a1', 'fullSync']);
    },
  );

  it.each([1, 31, 59])('meets a network that is there each other minute, first %s s before it returns', async (gap) => {
    const { queue, timers, stored } = await startedApp();
    const returns = timers.now + gap * 1000;
    const isThere = () => Math.floor((timers.now - returns) / 60_000) % 2 === 0;
    outcomes['singleEntitySync'] = Object.assign([], { shift: () => (isThere() ? undefined : lost) });
    await queue.dispatchSingleEntitySync(ACCOUNT);
    await timers.advance(2 * TWO_MINUTES);
    expect(await stored()).toEqual([]);
  });

  it('lets records that never get through keep no synchronisation away', async () => {
    const { queue, timers } = await startedApp();
    const stuck = ['a1', 'a2', 'a3'];
    // Each waits for its answer for as long as for its next try.
    const hang = () => new Promise((_, reject) => void timers.after(TWO_MINUTES, () => reject(lost)));
    outcomes = { fullSync: [lost], singleEntitySync: Object.assign([], { shift: hang }) };
    await queue.createSyncJob();
    await queue.dispatchSingleEntitySyncBatch(stuck.map((uuid) => ({ ...ACCOUNT, uuid })));
    await timers.advance(5 * TWO_MINUTES);
    expect(runs.filter((run) => run === 'fullSync')).toHaveLength(2);
  });

  it('leaves none waiting for its next try when another job has sent the same record', async () => {
    const { queue, timers, state } = await startedApp();
    outcomes['singleEntitySync'] = [refused];
    for (const waiting of [1, 0]) {
      await queue.dispatchSingleEntitySync(ACCOUNT);
      await timers.advance();
      expect(state.state.pendingJobsCount).toBe(waiting);
    }
  });

  it('keeps the last failure for the next start as plain data without secrets', async () => {
    const { queue, timers } = await startedApp();
    outcomes['work'] = [refused];
    await queue.dispatch(work(1));
    await timers.advance();
    const kept = await device.storage.get<{ error: unknown }>('ann.latest.job.tmp');
    expect(kept!.error).toMatchObject({ status: 500, error: '{"message":"no"}', headers: { Authorization: '' } });

    const { state } = await startApp();
    await vi.waitFor(() =>
      expect(state.state.latestExecutedJob).toMatchObject({ label: 'work', error: { status: 500 } }),
    );
  });

  it('goes on when the database fails in the middle of a job', async () => {
    const { queue, timers, stored } = await startedApp();
    await queue.dispatch(work(1));
    const write = vi.spyOn(DatabaseService.prototype, 'run').mockRejectedValueOnce(new Error('disk I/O error'));
    await timers.advance();
    expect(runs).toEqual([]);
    write.mockRestore();
    await queue.dispatch(work(2));
    await timers.advance(TWO_MINUTES);
    expect(runs).toEqual(['work 2', 'work 1']);
    expect(await stored()).toEqual([]);
  });
});

describe('single records that ran out of tries', () => {
  it.each(['boot', 'retryGivenUpJobs'] as const)(
    'start again at %s, once for each record and silently',
    async (way) => {
      const first = await startedApp();
      outcomes['singleEntitySync'] = Array(8).fill(refused);
      await first.queue.dispatchSingleEntitySyncBatch([ACCOUNT, ACCOUNT, { ...ACCOUNT, uuid: 'a2' }]);
      await first.timers.advance(TWO_MINUTES);
      expect((await first.stored()).map(({ status }) => status)).toEqual(['canceled', 'canceled', 'canceled']);
      expect(await first.queue.getPendingJobsCount()).toBe(0);
      // Whoever resets his data is warned of them.
      expect(first.state.state.pendingJobsCount).toBe(3);

      runs = [];
      const app = way === 'boot' ? await startApp() : first;
      await app.queue[way]();
      await app.timers.advance();
      expect(runs.filter((run) => run.startsWith('single')).sort()).toEqual([
        'singleEntitySync a1',
        'singleEntitySync a2',
      ]);
      await app.timers.advance(TWO_MINUTES);
      expect(app.errorToasts()).toEqual([]);
      expect(await app.stored()).toEqual([]);
      expect(app.state.state.pendingJobsCount).toBe(0);
    },
  );
});

const PHOTOS = `http://localhost/api/visits/${crypto.randomUUID()}/attachments`;
// Each round has two tries with two minutes between them.
it.each([
  { what: 'a fault, at most ten minutes', status: 500, rounds: [2, 9, 21, 33, 45, 57, 69] },
  { what: 'something not found, at most ten minutes', status: 404, rounds: [2, 9, 21, 33, 45, 57, 69] },
  { what: 'a refusal, up to an hour', status: 422, rounds: [2, 9, 21, 43, 85, 147, 209] },
  { what: 'a photo, up to an hour', status: 500, path: PHOTOS, rounds: [2, 9, 21, 43, 85, 147, 209] },
])(
  'starts a record that ran out of tries again by itself, after pauses that grow: $what',
  async ({ status, path = '', rounds }) => {
    const { queue, timers, stored } = await startedApp();
    const begin = timers.now;
    const givenUpAfter: number[] = [];
    queue.givenUp$.subscribe(() => givenUpAfter.push((timers.now - begin) / 60_000));
    outcomes['singleEntitySync'] = Array(14).fill(new HttpFailure(status, '', path));
    await queue.dispatchSingleEntitySync(ACCOUNT);
    await timers.advance(5 * 3_600_000);
    expect(givenUpAfter).toEqual(rounds);
    expect(await stored()).toEqual([]);
  },
);

describe('start', () => {
  it('runs what was stored, interrupted or pushed meanwhile once, in order', async () => {
    const killed = await startedApp();
    outcomes['work'] = [new Promise(() => undefined)];
    await killed.queue.dispatch(work(1));
    await killed.timers.advance();
    for (const id of [2, 3, 4]) await killed.queue.dispatch(work(id));
    expect((await killed.stored()).map(({ status }) => status)).toEqual(['processing', 'new', 'new', 'new']);

    runs = [];
    const app = await startApp();
    await app.queue.dispatch(work(5));
    await app.timers.advance();
    expect(runs).toEqual([]);
    await Promise.all([app.queue.boot(), app.queue.dispatch(work(6)), app.timers.advance()]);
    await app.timers.advance(TWO_MINUTES);
    const before = [1, 2, 3, 4, 5].map((id) => `work ${id}`);
    expect(runs.filter((run) => before.includes(run))).toEqual(before);
    expect(runs.filter((run) => run === 'work 6')).toHaveLength(1);
    expect(await app.stored()).toEqual([]);
  });

  it.each([
    { status: 'new', attempts: 0 },
    { status: 'canceled', attempts: 2 },
    // Its tries are spent, but the app was closed before that was written down.
    { status: 'fail', attempts: 2 },
  ])('runs the hooks of the start once, with those of an earlier start stored as $status', async (columns) => {
    const { queue, timers } = await startApp();
    const payload = { event: 'processAppHooks' };
    await queue.upsertLocalP({ name: 'process-app-hooks_1', payload, max_retries: 2, ...columns });
    await queue.boot();
    await timers.advance(TWO_MINUTES);
    expect(runs).toEqual(['processAppHooks']);
  });
});

describe('pause', () => {
  it('holds from before the start until it is resumed', async () => {
    const { queue, timers } = await startApp();
    queue.pause();
    await queue.dispatch(work(1));
    await queue.boot();
    await timers.advance(TWO_MINUTES);
    expect(runs).toEqual([]);
    queue.resume();
    await timers.advance();
    expect(runs).toEqual(['work 1', 'processAppHooks']);
  });

  it('tries nothing while the device is offline', async () => {
    const { queue, timers, network, messages } = await startedApp();
    network.online = false;
    await queue.dispatch(work(1));
    await timers.advance(2 * TWO_MINUTES);
    const refusals = messages().filter((message) => message.startsWith("Job wasn't accepted"));
    expect(refusals).toHaveLength(3);
    network.online = true;
    await timers.advance(TWO_MINUTES - 1);
    expect(runs).toEqual([]);
    queue.resume();
    await timers.advance();
    expect(runs).toEqual(['work 1']);
  });
});

describe('synchronisation jobs', () => {
  const shown = (toasts: CustomToast[]) => toasts.map(({ message }) => message.split('.').pop());

  it('are queued once, however often they are asked for', async () => {
    const { queue, timers, toasts, ended } = await startedApp();
    await Promise.all([queue.createSyncJob(), queue.createSyncJob('first-sync'), queue.createSyncJob()]);
    await timers.advance();
    expect(runs).toEqual(['fullSync']);
    expect(shown(toasts)).toEqual(['syncIsRunningOnBackground']);
    expect(ended).toContain(toasts[0].key);

    await toasts[0].buttons![0].onClickFunction();
    await queue.createSyncJob('first-sync');
    await timers.advance();
    expect(runs).toEqual(['fullSync', 'firstSync']);
    expect(toasts).toHaveLength(1);

    queue.pause();
    await queue.dispatch(work(1));
    await queue.createSyncJob();
    expect(shown(toasts).slice(1)).toEqual(['syncWillStartASAP']);
  });

  it('are not said to run while the device is offline', async () => {
    const { queue, toasts, network } = await startedApp();
    network.online = false;
    await queue.createSyncJob();
    expect(shown(toasts)).toEqual(['syncWillStartASAP']);
  });

  it('that failed are told until the next one, whatever leaves meanwhile', async () => {
    const { queue, timers, state } = await startedApp();
    outcomes['fullSync'] = [refused, refused];
    await queue.createSyncJob();
    await timers.advance();
    await queue.dispatchSingleEntitySync(ACCOUNT);
    await timers.advance();
    expect([state.isSyncGivenUp, state.state.latestExecutedJob?.label]).toEqual([false, 'full-sync']);
    await timers.advance(TWO_MINUTES);
    expect([state.isSyncGivenUp, state.state.latestExecutedJob?.label]).toEqual([true, 'full-sync']);
    await queue.dispatchSingleEntitySync(ACCOUNT);
    await timers.advance();
    expect([state.isSyncGivenUp, runs.at(-1)]).toEqual([true, 'singleEntitySync a1']);
    await queue.createSyncJob();
    await timers.advance();
    expect([state.isSyncGivenUp, state.state.latestExecutedJob]).toEqual([false, null]);
  });

  it('the button starts waiting jobs at once and deletes none', async () => {
    const { queue, timers, stored } = await startedApp();
    outcomes['fullSync'] = [lost];
    outcomes['singleEntitySync'] = [lost];
    await queue.createSyncJob();
    await queue.dispatchSingleEntitySync(ACCOUNT);
    await timers.advance();
    expect(runs).toEqual(['fullSync', 'singleEntitySync a1']);
    await queue.createSyncJob('full-sync', true);
    await timers.advance();
    expect(runs.filter((run) => run !== 'processAppHooks').slice(2)).toEqual(['singleEntitySync a1', 'fullSync']);
    expect(await stored()).toEqual([]);
  });
});

it('says which handler is missing, and refuses a second one for an event', async () => {
  const { injector, queue, timers } = await startedApp();
  await queue.dispatch({ name: 'work', event: 'nothing' });
  await timers.advance();
  const entry = injector.get(LoggerService).getLogger().at(-1)!;
  expect(entry).toMatchObject({ levelName: 'error', message: 'Job processing failed.' });
  expect(entry.paramInfo).toContain('No handler is registered for the event');
  expect(() => injector.get(JobHandlers).register('work', async () => undefined)).toThrow('work');
});
