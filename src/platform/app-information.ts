import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

const SFA = 'sfa-';

/** The installed app's version, which also tells the edition. */
@Injectable({ providedIn: 'root' })
export class AppInformation {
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
   * it when the address changes.
   */
  private browserVersion(built: string): string {
    if (typeof window === 'undefined') return built;
    const given = new URLSearchParams(window.location.search).get('version');
    if (given) window.sessionStorage.setItem('version', given);
    const version = given || window.sessionStorage.getItem('version') || built;
    return version === 'sfa' ? SFA + built : version;
  }
}
