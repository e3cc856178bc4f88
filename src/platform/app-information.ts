import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { KeyValueStore } from './key-value-store';

const SFA = 'sfa-';
/** The storage key of the version that ran last. */
export const VERSION_KEY = 'app.version';

/** The installed app's version, which also tells the edition. */
@Injectable({ providedIn: 'root' })
export class AppInformation {
  private readonly store = inject(KeyValueStore);

  /** `built` is the version that the build was given. */
  async version(built: string): Promise<string> {
    if (!Capacitor.isNativePlatform()) return this.browserVersion(built);
    const { App } = await import('@capacitor/app');
    const { version } = await App.getInfo();
    // This system takes only digits and points.
    return Capacitor.getPlatform() === 'ios' && built.startsWith(SFA) ? SFA + version : version;
  }

  /**
   * Nothing is installed in a browser: the address names the version, or with "sfa" the edition alone, and the tab keeps
   * it when the address changes. Whoever is still logged in when the browser opens again has the edition that ran last.
   */
  private async browserVersion(built: string): Promise<string> {
    if (typeof window === 'undefined') return built;
    const given = new URLSearchParams(window.location.search).get('version');
    if (given) window.sessionStorage.setItem('version', given);
    const kept = given || window.sessionStorage.getItem('version');
    const version = kept || (await this.lastEdition().catch(() => undefined)) || built;
    if (version !== 'sfa') return version;
    return built.startsWith(SFA) ? built : SFA + built;
  }

  private async lastEdition(): Promise<string | undefined> {
    const isLoggedIn = await this.store.get('authentication.user');
    return isLoggedIn && (await this.store.get<string>(VERSION_KEY))?.startsWith(SFA) ? 'sfa' : undefined;
  }
}
