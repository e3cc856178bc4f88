/*
 * Tests when the dashboard service fetches figures and what it keeps, on a simulated device with
 * the development back end. Each `open` restarts the device and asks for the service anew, so the
 * service has to find its figures in the storage. Time moves just where a test sets the mocked
 * clock.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { clock } from '../../../../core/clock';
import { UtilityService } from '../../../../core/utility.service';
import { AuthService } from '../../../../session/auth.service';
import { VisitDashboardService } from './visit-dashboard.service';

/**
 * Noon UTC on 6 May 2024, as months count from 0.
 */
const NOW = Date.UTC(2024, 4, 6, 12);
const HOUR = 3_600_000;

const now = vi.spyOn(clock, 'now');
const presentI18nToast = vi.fn();
let device: Device;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  vi.clearAllMocks();
  now.mockReturnValue(NOW);
  const utility = { endNotices: vi.fn(), presentI18nToast };
  // The back end asks for the time at each call, so it follows the clock of the test.
  device = new Device(createBackend({ empty: true, now: () => clock.now() }), [
    { provide: UtilityService, useValue: utility },
  ]);
  await device.logIn('manager.sfa');
});
afterEach(() => device.end());

/** The dashboard as it is first opened after a start of the app. */
async function open(): Promise<VisitDashboardService> {
  // The user is loaded before the dashboard opens, because the storage key contains the username.
  const app = await device.restart();
  await app.get(AuthService).loadCurrentUser();
  const dashboard = app.get(VisitDashboardService);
  await dashboard.open();
  return dashboard;
}

it('keeps its figures over a restart, and renews them only when they are older than two hours', async () => {
  expect((await open()).stored()).toMatchObject({ lastFetched: '2024-05-06 12:00:00' });
  now.mockReturnValue(NOW + 2 * HOUR);
  expect((await open()).stored()!.lastFetched).toBe('2024-05-06 12:00:00');
  // At exactly two hours the figures still count as fresh; one second more and they are fetched
  // again, at 14:00:01.
  now.mockReturnValue(NOW + 2 * HOUR + 1000);
  expect((await open()).stored()!.lastFetched).toBe('2024-05-06 14:00:01');
});

it('shows old figures with their time where there are no newer ones, and tells a refresh that failed', async () => {
  await open();
  device.network.online = false;
  now.mockReturnValue(NOW + 3 * HOUR);
  // Three hours are too old, so opening tries a fetch, which fails quietly as there are old
  // figures to show. The refresh below is not quiet and has to tell.
  const dashboard = await open();
  expect(dashboard.stored()!.lastFetched).toBe('2024-05-06 12:00:00');
  const failure = expect.objectContaining({ key: 'visitPlanDashboard.messages.failed' });
  expect(presentI18nToast).not.toHaveBeenCalledWith(failure);
  await dashboard.refresh();
  expect(presentI18nToast).toHaveBeenCalledWith(failure);
  expect(dashboard.stored()!.dashboardData).not.toEqual([]);
  expect(dashboard.isRefreshing()).toBe(false);
});
