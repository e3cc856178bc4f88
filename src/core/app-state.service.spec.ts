/*
 * Checks how the service finds edition, version and device at its start, and how it reports
 * changes of the connection. Each test builds its own injector with faked platform services. Time
 * is faked as well, so the waits for a silent platform take no real time.
 */
import { filter, firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { FakeNetworkState, platformProviders } from '../../testing/platform';
import { AppInformation } from '../platform/app-information';
import { DeviceInformation } from '../platform/device-information';
import { KeyValueStore } from '../platform/key-value-store';
import { NetworkState } from '../platform/network-state';
import { AppStateService } from './app-state.service';
import { LoggerService } from './logger.service';
import { UtilityService } from './utility.service';

const HAS_CONNECTION = 'message.info.internet.hasConnection';
const NO_CONNECTION = 'message.info.internet.noConnection';
/**
 * A promise that never settles, as from a platform that gives no answer.
 */
const never = () => new Promise<never>(() => undefined);

function setUp({
  version = async () => '4.2.0',
  ready = async () => undefined,
  platform = 'web',
  isTablet = false,
  online = true,
  lastKnown = '',
}: {
  version?: () => Promise<string>;
  ready?: () => Promise<void>;
  platform?: string;
  isTablet?: boolean;
  online?: boolean;
  lastKnown?: string;
} = {}) {
  const presentI18nToast = vi.fn();
  const logger = { info: vi.fn(async () => ''), warn: vi.fn(async () => '') };
  const injector = createInjector([
    ...platformProviders(),
    { provide: AppInformation, useValue: { version } },
    { provide: DeviceInformation, useValue: { ready, platform: () => platform, isTablet: () => isTablet } },
    { provide: UtilityService, useValue: { presentI18nToast } },
    { provide: LoggerService, useValue: logger },
  ]);
  const network = injector.get(NetworkState) as unknown as FakeNetworkState;
  // Set before the state service is created, since its constructor already reads the connection.
  network.online = online;
  const store = injector.get(KeyValueStore);
  if (lastKnown) void store.set('app.version', lastKnown);
  const appState = injector.get(AppStateService);
  // The stream leaves out null, so this resolves only once the version and the device are known.
  return { appState, network, store, logger, presentI18nToast, info: () => firstValueFrom(appState.appInfo$) };
}

describe('AppStateService', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  // The edition depends on a lower-case 'sfa' anywhere in the version, but only the text 'sfa-' is
  // cut out. So '4.2.0-sfa' is Pellix SFA with its version unchanged, and 'SFA-4.2.0' counts as
  // Quorvane.
  it.each([
    ['sfa-4.2.0', 'Pellix SFA', '4.2.0'],
    ['4.2.0', 'Quorvane', '4.2.0'],
    ['4.2.0-sfa', 'Pellix SFA', '4.2.0-sfa'],
    ['SFA-4.2.0', 'Quorvane', 'SFA-4.2.0'],
  ])('reads the edition of version %s', async (given, name, version) => {
    const { info, store } = setUp({ version: async () => given });
    expect(await info()).toEqual({ name, version, env: 'qa' });
    // The raw version is kept, prefix included, because a later start may have to read the edition
    // from it.
    expect(await store.get('app.version')).toBe(given);
  });

  // Whatever is not 'ios' counts as android, the web included.
  it.each([
    ['ios', true, { platform: 'ios', type: 'tablet' }],
    ['android', false, { platform: 'android', type: 'phone' }],
    ['web', false, { platform: 'android', type: 'phone' }],
  ])('knows the device: %s, tablet %s', async (platform, isTablet, deviceInfo) => {
    const { info, appState } = setUp({ platform, isTablet });
    await info();
    expect(appState.state.deviceInfo).toEqual(deviceInfo);
  });

  it.each([
    ['the last known version', 'sfa-4.1.0', () => Promise.reject(new Error('no version')), 'Pellix SFA', '4.1.0'],
    ["the build's own version", '', async () => '', 'Quorvane', '4.2.0'],
    ['the last known version when nothing answers', 'sfa-4.1.0', never, 'Pellix SFA', '4.1.0'],
  ])('goes on with %s', async (_, lastKnown, version, name, shown) => {
    const { info, logger } = setUp({ lastKnown, version, ready: version === never ? never : undefined });
    const appInfo = info();
    // Covers the longest case, in which the device and then the version are each waited for in
    // vain for 5000 ms.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(await appInfo).toMatchObject({ name, version: shown });
    expect(logger.warn).toHaveBeenCalled();
  });

  it.each([
    ['4.2.0', 'critical'],
    ['sfa-4.2.0', undefined],
  ])('tells once that the connection is lost and back, version %s', async (version, color) => {
    const { info, appState, network, logger, presentI18nToast } = setUp({ version: async () => version });
    await info();
    const seen: boolean[] = [];
    appState.hasInternetConnection$.subscribe((online) => seen.push(online));
    network.online = false;
    network.online = true;
    expect(seen).toEqual([true, false, true]);
    // One toast for each change. Each one ends the other, and the one for the connection also ends
    // notices of what cannot be done offline.
    expect(presentI18nToast.mock.calls).toEqual([
      [{ key: NO_CONNECTION, color, ends: [HAS_CONNECTION] }],
      [{ key: HAS_CONNECTION, ends: expect.arrayContaining([NO_CONNECTION, 'documents.message.error.offline']) }],
    ]);
    expect(logger.info).toHaveBeenCalledTimes(2);
  });

  // The connection drops right after creation, while the service still waits for the platform and
  // has not subscribed to changes. It is noticed when the start has finished, and told just once.
  it('does not miss a connection lost while it starts', async () => {
    const { appState, network, presentI18nToast } = setUp();
    network.online = false;
    await firstValueFrom(appState.appState$.pipe(filter((state) => !state.hasInternetConnection)));
    expect(presentI18nToast).toHaveBeenCalledTimes(1);
  });

  // Being offline from the beginning is no change, so nothing is told until the first connection.
  it('starts offline without a toast and greets the first connection', async () => {
    const { info, appState, network, presentI18nToast } = setUp({ online: false });
    await info();
    expect([appState.state.hasInternetConnection, presentI18nToast.mock.calls.length]).toEqual([false, 0]);
    network.online = true;
    expect(presentI18nToast).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ key: HAS_CONNECTION }));
  });
});
