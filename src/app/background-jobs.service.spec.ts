/*
 * Runs the real BackgroundJobsService against a database, with a fake queue and fake timers.
 * `start` opens the database, starts the service and hands out what the fakes collect: `queued`
 * for jobs, `calls` for pauses and resumptions, `ticks` for repeated work and `later` for delayed
 * work. No time passes by itself: a test runs a tick or a delayed piece of work by hand and then
 * looks at what was queued.
 */
import { NavigationEnd } from '@angular/router';
import { BehaviorSubject, EMPTY, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { memoryFilesProvider } from '../../testing/memory-user-files';
import { platformProviders } from '../../testing/platform';
import { FakeRouter } from '../../testing/router';
import { AppStateService } from '../core/app-state.service';
import { clock } from '../core/clock';
import { DateTimeHelper } from '../core/date-time-helper';
import { Timers } from '../core/timers';
import { DatabaseService } from '../database/database.service';
import { DirectOrder } from '../database/entities/orders/direct-order';
import { QueueJob } from '../database/entities/system/queue-job';
import { User } from '../database/entities/users/user';
import { SynchronizationService } from '../jobs/synchronization.service';
import { KeyValueStore } from '../platform/key-value-store';
import { NetworkState } from '../platform/network-state';
import { JobQueueStateService } from '../sync/queue/job-queue-state.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { BackgroundJobsService, REPAIR_DRAFT_VISITS } from './background-jobs.service';
import { SyncModalService } from './sync-modal.service';

/**
 * The periods in milliseconds, by which a test picks a timer. They have to equal those that the
 * service registers.
 */
const ORDERS = 180_000;
const SPECIFICATIONS = 20_000;
const DELETED_OBJECTS = 10_000;
const DRAFT_VISITS = 120_000;
const SYNCHRONISATION = 600_000;

/**
 * By default the latest synchronisation was just now, so that none is due and the queue starts out
 * empty.
 */
async function start({ latest = DateTimeHelper.utcSqlDateTimeString(), boot = async () => undefined as void } = {}) {
  const ticks = new Map<number, () => Promise<void>>();
  const later: (() => Promise<void>)[] = [];
  const online$ = new BehaviorSubject(true);
  const queued: string[] = [];
  const calls: string[] = [];
  const givenUp$ = new Subject<unknown>();
  const injector = createInjector([
    ...platformProviders(),
    memoryFilesProvider(),
    {
      provide: AppStateService,
      useValue: { appInfo$: EMPTY, hasInternetConnection$: online$, state: { hasInternetConnection: true } },
    },
    {
      provide: Timers,
      useValue: {
        // Keeps the work in the order in which it was asked for, so `later[0]` is the first delay
        // of a test. Cancelling does nothing here.
        after: (_: number, work: () => Promise<void>) => {
          later.push(work);
          return () => undefined;
        },
        // One entry for each period: a second timer with the same period would replace the first.
        every: (period: number, work: () => Promise<void>) => ticks.set(period, work),
      },
    },
    {
      provide: JobQueueService,
      useValue: {
        boot,
        // The service passes no type for a full synchronisation, so the default has to name it.
        createSyncJob: async (type = 'full-sync') => queued.push(type),
        dispatch: async (job: { name: string; eventParams: object }) =>
          queued.push(`${job.name} ${JSON.stringify(job.eventParams)}`),
        dispatchSingleEntitySyncBatch: async (rows: { uuid: string }[]) => queued.push(...rows.map(({ uuid }) => uuid)),
        givenUp$,
        // Entries begin with the name of their job and are never taken off, so a job once queued
        // counts as waiting until the test ends.
        isOnQueue: async (name: string) => queued.some((job) => job.startsWith(name)),
        pause: () => calls.push('pause'),
        resume: () => calls.push('resume'),
      },
    },
    { provide: SyncModalService, useValue: {} },
    {
      provide: SynchronizationService,
      useValue: {
        getLatestSyncDateP: async () => latest,
        forgetDates: vi.fn(),
        fillNewColumns: vi.fn(),
        modalRequests$: new Subject(),
        resumeAfterReconnecting: async () => calls.push('resume'),
        sendWhatWasLeft: async () => undefined,
      },
    },
    { provide: REPAIR_DRAFT_VISITS, useValue: async () => [{ table: 'visits', uuid: 'visit-1' }] },
  ]);
  // The service reads from the open database as soon as it starts. The name is also that of the
  // user, with which the keys in the store begin.
  const database = injector.get(DatabaseService);
  await database.openDatabase('ann');
  await injector.get(BackgroundJobsService).start(new User({ username: 'ann' }));
  // Throws if no timer has this period. The promise ends with the work, so a test can look at the
  // queue right after it.
  const tick = (period: number) => ticks.get(period)!();
  return { injector, database, ticks, tick, later, queued, calls, givenUp$, online$ };
}

/** Counts although it is deleted here: the back end still decides about it. */
const waitingForApproval = {
  account_id: 1,
  pricelist_id: 1,
  order_date: '2024-01-01',
  status_id: 1,
  approval_status_id: 590002,
};

beforeEach(() => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => undefined);
});
// Also puts back the clock and the repository that single tests replace.
afterEach(() => vi.restoreAllMocks());

// The limit is 8 hours: 7.99 must not be rounded up to it, and 8.01 is past it. 8760 hours are 365
// days, and a date that far ahead gives a negative difference, which counts as due.
it.each([
  { what: 'without a date', latest: '', expected: ['first-sync'] },
  { what: 'after less than 8 hours', hours: -7.99, expected: [] },
  { what: 'after more', hours: -8.01, expected: ['full-sync'] },
  { what: 'after a clock that was a year ahead', hours: 8760, expected: ['full-sync'] },
])('begins with the synchronisation that is due: $what', async ({ latest, hours = 0, expected }) => {
  const date = DateTimeHelper.toSqlDateTimeString(clock.now() + hours * 3_600_000);
  // `??` keeps the empty text of the first row, which stands for no date at all. `||` would
  // replace it with the current time.
  expect((await start({ latest: latest ?? date })).queued).toEqual(expected);
});

it('starts a synchronisation that becomes due in an open app, and after a failure only once a pause is over', async () => {
  const now = vi.spyOn(clock, 'now');
  const { tick, later, queued, givenUp$ } = await start();
  await tick(SYNCHRONISATION);
  expect(queued).toEqual([]);
  // The latest date stays that of the start, so moving the clock by 8.01 hours makes the next one
  // due.
  now.mockReturnValue(Date.now() + 8.01 * 3_600_000);
  await tick(SYNCHRONISATION);
  expect(queued).toEqual(['full-sync']);

  // The service reacts only to jobs whose event is one of a synchronisation; for others no pause
  // would begin.
  givenUp$.next({ job: new QueueJob({ payload: JSON.stringify({ event: 'fullSync' }) }) });
  await tick(SYNCHRONISATION);
  expect(queued).toHaveLength(1);
  // The end of the pause, which asks for the synchronisation again. It is still due, as the date
  // has not changed.
  await later[0]();
  expect(queued).toEqual(['full-sync', 'full-sync']);
});

it('starts the queue later when it could not start', async () => {
  const boot = vi.fn(async () => undefined).mockRejectedValueOnce(new Error('The device is full.'));
  const { later } = await start({ boot });
  await later[0]();
  // The second boot succeeded, so no third start was put off.
  expect([boot.mock.calls.length, later.length]).toEqual([2, 1]);
});

it('queues what has something to do, once', async () => {
  const { injector, database, tick, queued } = await start();
  for (const period of [ORDERS, SPECIFICATIONS, DELETED_OBJECTS]) await tick(period);
  expect(queued).toEqual([]);

  await database.getRepository(DirectOrder).save([waitingForApproval]);
  await injector.get(KeyValueStore).set('ann.todelete.tmp', '0');
  // Orders and deleted objects get two ticks each but one job each, because the second tick finds
  // the name on the queue. The specifications have nothing to do and add none.
  for (const period of [ORDERS, SPECIFICATIONS, DELETED_OBJECTS, ORDERS, DELETED_OBJECTS]) await tick(period);
  await tick(DRAFT_VISITS);
  expect(queued).toEqual([
    'in_approve_orders_update {"uiFeedback":true}',
    'fetch_remote_deleted_objects {"index":0}',
    'visit-1',
  ]);
});

it('queues no check of approvals offline', async () => {
  const offline = await start();
  await offline.database.getRepository(DirectOrder).save([waitingForApproval]);
  // The same row leads to a job in the test above, so the network alone makes the difference. The
  // service looks at it before it searches the database.
  Object.assign(offline.injector.get(NetworkState), { online: false });
  await offline.tick(ORDERS);
  expect(offline.queued).toEqual([]);
});

it('a tick that fails is dropped, and the next one runs', async () => {
  const { database, tick, queued } = await start();
  await database.getRepository(DirectOrder).save([waitingForApproval]);
  // Set up only after the row is saved, since saving needs the repository, too. It throws once, so
  // the second tick finds the row, provided that the failure has not left the timer marked as
  // running.
  vi.spyOn(database, 'getRepository').mockImplementationOnce(() => {
    throw new Error('busy');
  });
  await tick(ORDERS);
  expect(queued).toEqual([]);
  await tick(ORDERS);
  expect(queued).toHaveLength(1);
});

it('the queue follows the network, and a navigation wakes it while jobs wait', async () => {
  const { injector, calls, online$ } = await start();
  const { events } = injector.get(FakeRouter);
  // The subject gave its first value, true, when the service subscribed. The service skips that
  // one, so `calls` begins with this pause.
  online$.next(false);
  expect(calls).toEqual(['pause']);
  online$.next(true);
  await vi.waitFor(() => expect(calls).toEqual(['pause', 'resume']));
  events.next(new NavigationEnd(1, '/settings', '/settings'));
  expect(calls).toHaveLength(2);
  // The navigation before this changed nothing, as no job was waiting. With two pending, the next
  // one resumes the queue.
  injector.get(JobQueueStateService).setQueueState({ pendingJobsCount: 2 });
  events.next(new NavigationEnd(2, '/log', '/log'));
  expect(calls).toEqual(['pause', 'resume', 'resume']);
});
