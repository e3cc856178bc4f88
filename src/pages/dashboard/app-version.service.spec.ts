/*
 * Checks against a simulated backend which install page the version service finds and for how long
 * it keeps an answer. Every test starts with a new backend that publishes 4.2.0 and a new device,
 * so no remembered answer passes from one test to the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { AppEnvironment, AppName, DevicePlatform, DeviceType, type AppInfo } from '../../core/app-state.service';
import { clock } from '../../core/clock';
import { AppVersionService } from './app-version.service';

let backend: Backend;
let versions: AppVersionService;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  backend.latestVersion = '4.2.0';
  versions = new Device(backend).start().get(AppVersionService);
});
afterEach(() => vi.restoreAllMocks());

const deviceInfo = { platform: DevicePlatform.IOS, type: DeviceType.PHONE };
const installed = (app: Partial<AppInfo> = {}) => ({
  appInfo: { name: AppName.QVN, version: '4.2.0', env: AppEnvironment.QA, ...app },
  deviceInfo,
});

// Each row holds a title, what differs from the default app, and the expected end of the install
// address. 4.10.0 is offered 4.2.0 although it is the higher number, because any difference
// counts. PROD adds no 'qa' folder.
it.each<[string, Partial<AppInfo>, string | null]>([
  ['the same version', {}, null],
  ['the same version of the other edition', { name: AppName.SFA }, null],
  ['a later version than the installed one', { version: '4.1.0' }, '/qvn/ios/qa'],
  ['an earlier one', { version: '4.10.0', name: AppName.SFA, env: AppEnvironment.PROD }, '/sfa/ios'],
])('finds %s', async (_, app, folder) => {
  const found = await versions.checkForNewVersion(installed(app));
  expect(found?.installUrl.split('/distribution')[1] ?? null).toBe(folder);
  if (!found) return;
  expect(found).toMatchObject({ parsedInstalledVersion: app.version, parsedLatestVersion: '4.2.0' });
  expect((await backend.fetch(new Request(found.installUrl))).status).toBe(200);
});

it('asks once in 20 seconds, and a site that fails offers nothing', async () => {
  const now = vi.spyOn(clock, 'now').mockReturnValue(1_000_000);
  // Moves the mocked clock on from where it stands, so the seconds of successive calls add up.
  const latestAfter = async (seconds: number) => {
    now.mockReturnValue(now() + seconds * 1000);
    return (await versions.checkForNewVersion(installed()))?.parsedLatestVersion;
  };
  expect(await latestAfter(0)).toBeUndefined();
  backend.latestVersion = '4.3.0';
  // Exactly 20 seconds after the first question the old answer still holds; at 21 the site is
  // asked again.
  expect(await latestAfter(20)).toBeUndefined();
  expect(await latestAfter(1)).toBe('4.3.0');
  backend.faults.add({ kind: 'offline', match: 'distribution' });
  // Ten seconds after the last question the site is not asked, so its fault goes unnoticed until
  // second 21.
  expect(await latestAfter(10)).toBe('4.3.0');
  expect(await latestAfter(11)).toBeUndefined();
});
