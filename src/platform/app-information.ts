import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { version as buildVersion } from '../../package.json';

/** The installed app's version, which also tells the edition. */
@Injectable({ providedIn: 'root' })
export class AppInformation {
  async version(): Promise<string> {
    if (!Capacitor.isNativePlatform()) return this.browserVersion();
    const { App } = await import('@capacitor/app');
    return (await App.getInfo()).version;
  }

  /**
   * Nothing is installed in a browser: the address names the version, or with "sfa" the edition alone, and the tab keeps
   * it when the address changes.
   */
  private browserVersion(): string {
    if (typeof window === 'undefined') return buildVersion;
    const given = new URLSearchParams(window.location.search).get('version');
    if (given) window.sessionStorage.setItem('version', given);
    const version = given || window.sessionStorage.getItem('version') || buildVersion;
    return version === 'sfa' ? `sfa-${buildVersion}` : version;
  }
}
