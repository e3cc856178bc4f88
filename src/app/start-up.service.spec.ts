/*
 * Drives `StartUpService` through logins, failures and retries, with the database kept in memory
 * files. Navigation, job queue and synchronisation are stubs that write their calls into one list
 * of steps, so the order of the start can be compared as plain text. `start()` returns while the
 * start-up is still running, which is why the cases wait for a certain step or signal before they
 * check the rest.
 */
import { Location } from '@angular/common';
import { NavController } from '@ionic/angular/nav-controller';
import { BehaviorSubject, of, Subject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { memoryFilesProvider, MemoryUserFiles } from '../../testing/memory-user-files';
import { platformProviders } from '../../testing/platform';
import { AppName, AppStateService } from '../core/app-state.service';
import { clock } from '../core/clock';
import { NoticesService } from '../core/notices.service';
import { Timers } from '../core/timers';
import { DatabaseError, type DatabaseErrorCode } from '../database/database-error';
import { VisitPlan, VisitPlanStatus } from '../database/entities/visits/visit-plan';
import { DatabaseService } from '../database/database.service';
import { KeyValueStore } from '../platform/key-value-store';
import { Permission } from '../session/permission';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { SynchronizationService } from '../jobs/synchronization.service';
// Loaded with the test: the app fetches it late, which on a busy machine takes longer than a test waits.
import './background-jobs.service';
import { MenuStateService } from './menu-state.service';
import { StartUpService } from './start-up.service';
import { SyncModalService } from './sync-modal.service';

/**
 * Noon UTC, the fixed present against which the age of the latest synchronisation is measured.
 */
const NOW = Date.UTC(2024, 0, 15, 12);
const ANN = {
  uuid: 'ann-uuid',
  id: 7,
  username: 'ann',
  permissions: {
    data: [Permission.VISIT_PLANNING_MANAGEMENT_QUORVANE_APP, Permission.ACCOUNT_MANAGEMENT_QUORVANE_APP],
  },
};

async function start({
  user = ANN as object | null,
  address = '/',
  latestSync = '',
  files = new MemoryUserFiles(),
} = {}) {
  const steps: string[] = [];
  // Makes a stub that notes its name and its first argument: `navigateRoot('/', { replaceUrl: true
  // })` becomes "show /". Further arguments are dropped, and without a first one the name stands
  // alone, as in "boot".
  const step = (name: string) => async (value?: unknown) => void steps.push([name, value].filter(Boolean).join(' '));
  const info = { name: AppName.QVN };
  const injector = createInjector([
    ...platformProviders(),
    memoryFilesProvider(files),
    { provide: Location, useValue: { path: () => address } },
    { provide: NavController, useValue: { navigateRoot: step('show') } },
    {
      provide: AppStateService,
      useValue: {
        appInfo$: of(info),
        hasInternetConnection$: new BehaviorSubject(true),
        state: { appInfo: info, hasInternetConnection: true },
      },
    },
    {
      provide: JobQueueService,
      useValue: { boot: step('boot'), createSyncJob: step('sync'), givenUp$: new Subject(), pause: step('pause') },
    },
    { provide: SyncModalService, useValue: {} },
    {
      provide: SynchronizationService,
      useValue: {
        forgetDates: async () => undefined,
        fillNewColumns: async () => undefined,
        getLatestSyncDateP: async () => latestSync || null,
        modalRequests$: new Subject(),
        sendWhatWasLeft: step('send the rest'),
      },
    },
    { provide: Timers, useValue: { every: () => undefined } },
  ]);
  const storage = injector.get(KeyValueStore);
  // Stored before the service is fetched and started, so that the start finds a user who is
  // already logged in.
  if (user) await storage.set('authentication.user', user);
  const startUp = injector.get(StartUpService);
  startUp.start();
  return { injector, startUp, steps, loading: injector.get(NoticesService).loading };
}

beforeEach(() => {
  vi.spyOn(clock, 'now').mockReturnValue(NOW);
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => undefined);
});
afterEach(() => vi.restoreAllMocks());

describe('start of the app', () => {
  it('shows the login screen to nobody in particular and opens no database', async () => {
    // The address is passed over here: without a user `follow()` navigates to "/" whatever the
    // location says.
    const { startUp, steps, injector } = await start({ user: null, address: '/settings' });
    await vi.waitFor(() => expect(steps).toEqual(['show /']));
    expect(startUp.isDatabaseOpen()).toBe(false);
    expect(injector.get(DatabaseService).isConnected()).toBe(false);
  });

  // Read as UTC, 04:00:00 lies exactly eight hours before `NOW` and asks for a synchronisation;
  // one second later the gap is 7:59:59 and nothing is requested. Without any date the first
  // synchronisation is due.
  it.each([
    ['', 'sync first-sync'],
    ['2024-01-15 04:00:00', 'sync'],
    ['2024-01-15 04:00:01', null],
  ])('with the latest synchronisation at "%s" it requests %s before the queue boots', async (latestSync, request) => {
    const { startUp, steps, loading } = await start({ latestSync });
    // This is the last step of a start, so the list is complete once it shows up and can be
    // compared as a whole.
    await vi.waitFor(() => expect(steps).toContain('send the rest'));
    expect(steps).toEqual(['show /dashboard', ...(request ? [request] : []), 'boot', 'send the rest']);
    expect(startUp.isDatabaseOpen()).toBe(true);
    expect(loading()).toEqual([]);
  });

  // An address the user may open is kept with its query. "/projects" is not open to this user, and
  // "?version=4.2.0" has an empty path before the question mark, so both end at the dashboard.
  it.each([
    ['/accounts/5e0c?tab=orders', '/accounts/5e0c?tab=orders'],
    ['/projects', '/dashboard'],
    ['?version=4.2.0', '/dashboard'],
  ])('opened at %s it ends at %s', async (address, screen) => {
    const { steps } = await start({ address });
    await vi.waitFor(() => expect(steps[0]).toBe(`show ${screen}`));
  });
});

describe('failures', () => {
  // The code "bad-input" has no text of its own in `failureKey()` and falls back to "failed".
  it.each<[DatabaseErrorCode, string]>([
    ['in-use', 'inUse'],
    ['damaged', 'damaged'],
    ['full', 'full'],
    ['bad-input', 'failed'],
  ])('a database that does not open (%s) is told, and opens at the next try', async (code, text) => {
    const files = new MemoryUserFiles();
    // Only the first opening is refused; the retry below reaches the real memory files.
    vi.spyOn(files, 'open').mockRejectedValueOnce(new DatabaseError(code, 'No.'));
    const { startUp, steps, loading } = await start({ files });
    await vi.waitFor(() => expect(startUp.failure()).toBe(`database.message.error.${text}`));
    await vi.waitFor(() => expect(loading()).toEqual([]));
    // A failed opening returns before the navigation and before the background jobs, while the
    // `finally` block still takes the loading notice away.
    expect(steps).toEqual([]);

    await startUp.retry();
    expect(startUp.failure()).toBeNull();
    expect(steps[0]).toBe('show /dashboard');
    expect(loading()).toEqual([]);
  });

  it('a badge that cannot be counted keeps nobody from the dashboard', async () => {
    const { injector, steps, loading } = await start();
    const menu = injector.get(MenuStateService);
    // The badge is counted in the `Promise.all` that the navigation waits for. If the error got
    // out of `getBadgeCount()`, "show /dashboard" would not be noted.
    vi.spyOn(injector.get(DatabaseService), 'getRepository').mockImplementation(() => {
      throw new Error('no such table');
    });
    await vi.waitFor(() => expect(steps).toContain('show /dashboard'));
    await vi.waitFor(() => expect(loading()).toEqual([]));
    expect(menu.todoBadge()).toBe(0);
  });
});

const { VISIT_PLANNING_MANAGEMENT_QUORVANE_APP: PLANS, VISIT_PLAN_APPROVAL_QUORVANE_APP: APPROVES } = Permission;

// Of the four plans saved below, three are drafts and one of these is deleted, so planning alone
// counts 2. With the right to approve as well, only the one plan in approval counts; without
// rights the badge stays 0.
it.each([
  [[PLANS], 2],
  [[PLANS, APPROVES], 1],
  [[], 0],
])('the to-do badge for %j is %i', async (permissions, badge) => {
  const { injector, steps } = await start({ user: { ...ANN, permissions: { data: permissions } } });
  // Waits until the start is through, so that the database is open and its own count of the badge
  // cannot interfere.
  await vi.waitFor(() => expect(steps).toContain('send the rest'));
  const { DRAFT, IN_APPROVAL } = VisitPlanStatus;
  await injector
    .get(DatabaseService)
    .getRepository(VisitPlan)
    .save([
      { approval_status_id: DRAFT },
      { approval_status_id: DRAFT },
      { approval_status_id: DRAFT, deleted_at: '2024-01-01 00:00:00' },
      { approval_status_id: IN_APPROVAL },
    ]);
  const menu = injector.get(MenuStateService);
  // The count made during the start ran before these rows existed, so it is asked for again.
  await menu.getBadgeCount();
  expect(menu.todoBadge()).toBe(badge);
});
