/*
 * Holds which edition and version runs, on what device, and whether there is a connection. The
 * constructor takes the connection at once and starts the rest without waiting: the platform gets
 * time to become ready, the version is read, and then both results go into the state. Only after
 * that are changes of the connection followed, each of which updates the state and may show a
 * toast. A version that cannot be read is replaced by a fallback, so that the start goes on.
 */
import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';
import { AppInformation, VERSION_KEY } from '../platform/app-information';
import { DeviceInformation } from '../platform/device-information';
import { KeyValueStore } from '../platform/key-value-store';
import { NetworkState } from '../platform/network-state';
import { environment } from './environment';
import { inTime } from './in-time';
import { LoggerService } from './logger.service';
import { StateStore } from './state-store';
import { UtilityService } from './utility.service';

export enum AppName {
  SFA = 'Pellix SFA',
  QVN = 'Quorvane',
}

export enum DevicePlatform {
  IOS = 'ios',
  ANDROID = 'android',
}

export enum DeviceType {
  PHONE = 'phone',
  TABLET = 'tablet',
}

export enum AppEnvironment {
  QA = 'qa',
  PROD = 'prod',
}

export interface AppInfo {
  name: AppName;
  version: string;
  env: AppEnvironment;
}

export interface DeviceInfo {
  platform: DevicePlatform;
  type: DeviceType;
}

export interface AppState {
  hasInternetConnection: boolean;
  appInfo: AppInfo | null;
  deviceInfo?: DeviceInfo;
}

const CONNECTED = 'message.info.internet.hasConnection';
const DISCONNECTED = 'message.info.internet.noConnection';
/** What screens tell of what cannot be done offline. */
const OFFLINE = [
  'authentication.message.error.offline',
  'documents.message.error.offline',
  'specifications.message.info.noConnection',
  'visits.message.network.noConnection',
];
/** The first screen waits for the edition, so a silent device service must not hold it for longer. */
const PATIENCE = 5000;

/** Which edition runs, on what, and whether it is online. */
@Injectable({ providedIn: 'root' })
export class AppStateService extends StateStore<AppState> {
  private readonly app = inject(AppInformation);
  private readonly device = inject(DeviceInformation);
  private readonly network = inject(NetworkState);
  private readonly store = inject(KeyValueStore);
  private readonly logger = inject(LoggerService);
  private readonly utilityService = inject(UtilityService);

  readonly appState$ = this.state$;
  readonly hasInternetConnection$ = this.select((state) => state.hasInternetConnection);
  /**
   * Leaves out the null of the start, so subscribers wait until the edition is known instead of
   * having to check for it.
   */
  readonly appInfo$ = this.select((state) => state.appInfo).pipe(filter((info) => info !== null));

  constructor() {
    // The network is injected again here because the fields of this class are not set before super
    // returns.
    super({ hasInternetConnection: inject(NetworkState).online, appInfo: null });
    void this.setAppAndDeviceInfo();
  }

  private async setAppAndDeviceInfo(): Promise<void> {
    await inTime(this.device.ready(), PATIENCE).catch((error) =>
      this.warn('The platform did not report ready.', error),
    );
    const version = await this.readVersion();
    // Device and app information are set in one step, so whoever receives the edition finds the
    // device too. For 'sfa-4.2.0' the name is Pellix SFA and the version 4.2.0.
    this.setState({
      deviceInfo: {
        platform: this.device.platform() === 'ios' ? DevicePlatform.IOS : DevicePlatform.ANDROID,
        type: this.device.isTablet() ? DeviceType.TABLET : DeviceType.PHONE,
      },
      appInfo: {
        name: version.includes('sfa') ? AppName.SFA : AppName.QVN,
        version: version.replace('sfa-', ''),
        env: environment.environment === 'prod' ? AppEnvironment.PROD : AppEnvironment.QA,
      },
    });
    // Subscribed only now, when the edition is known, because the colour of the disconnection
    // toast depends on it.
    this.network.changes$.subscribe((online) => this.setNetworkConnectionInfo(online));
    // What changed while nobody listened yet.
    if (this.network.online !== this.state.hasInternetConnection) this.setNetworkConnectionInfo(this.network.online);
  }

  /** Without a version the edition would be unknown and no screen could open: then the last known one holds. */
  private async readVersion(): Promise<string> {
    try {
      const version = await inTime(this.app.version(environment.appVersion), PATIENCE);
      if (!version) throw new Error('The version is empty.');
      // Kept with its prefix, as the edition is derived from it again if a later start has to fall
      // back on it. Nothing waits for the write, and a failed one only gives a warning.
      void this.store.set(VERSION_KEY, version).catch((error) => this.warn('The version was not kept.', error));
      return version;
    } catch (error) {
      this.warn('The version of the app could not be read.', error);
    }
    const lastKnown = await inTime(this.store.get<string>(VERSION_KEY), PATIENCE).catch(() => null);
    // An empty or missing value falls through to the version of the build.
    return lastKnown || environment.appVersion;
  }

  private setNetworkConnectionInfo(online: boolean): void {
    // Read before the state is changed below, since only a real change may show a toast. A
    // repeated report of the same state is logged but shows none.
    const before = this.state.hasInternetConnection;
    void this.logger.info(
      online ? 'Internet connection reestablished.' : 'No internet connection. You were disconnected.',
    );
    if (online && !before) this.utilityService.presentI18nToast({ key: CONNECTED, ends: [DISCONNECTED, ...OFFLINE] });
    if (!online && before) {
      const color = this.state.appInfo?.name === AppName.QVN ? 'critical' : undefined;
      this.utilityService.presentI18nToast({ key: DISCONNECTED, color, ends: [CONNECTED] });
    }
    this.setState({ hasInternetConnection: online });
  }

  private warn(message: string, error: unknown): void {
    void this.logger.warn(message, { section: 'app-init', error });
  }
}
