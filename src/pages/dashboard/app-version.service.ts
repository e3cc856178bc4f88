import { inject, Injectable } from '@angular/core';
import { AppName, type AppInfo, type DeviceInfo } from '../../core/app-state.service';
import { clock } from '../../core/clock';
import { environment } from '../../core/environment';
import { HttpNativeService } from '../../core/http-native.service';

export interface NewVersionInfo {
  /** The page from which the app is installed. */
  installUrl: string;
  parsedLatestVersion: string;
  parsedInstalledVersion: string;
}

/** For how many milliseconds an answer holds. */
const WINDOW = 20_000;
const FOLDERS = { [AppName.SFA]: 'sfa', [AppName.QVN]: 'qvn' };

const withoutEdition = (version: string) => version.replace('sfa-', '');

/** Asks the distribution site whether it has another version of the app than the installed one. */
@Injectable({ providedIn: 'root' })
export class AppVersionService {
  private readonly http = inject(HttpNativeService);
  private askedAt = -Infinity;
  private found: NewVersionInfo | null = null;

  /** Nothing when the versions are the same or the site does not tell. Never fails. */
  async checkForNewVersion(app: { appInfo: AppInfo; deviceInfo: DeviceInfo }): Promise<NewVersionInfo | null> {
    const now = clock.now();
    if (now - this.askedAt <= WINDOW) return this.found;
    this.askedAt = now;
    try {
      return await this.ask(app.appInfo, app.deviceInfo);
    } catch {
      return null;
    }
  }

  private async ask({ name, version, env }: AppInfo, { platform }: DeviceInfo): Promise<NewVersionInfo | null> {
    const folder = [environment.deco.baseUrl, FOLDERS[name], platform.toLowerCase(), ...(env === 'qa' ? ['qa'] : [])];
    const installUrl = folder.join('/');
    const headers = { 'Content-Type': 'application/json' };
    const { data } = await this.http.get(`${installUrl}/latest-version.json`, {}, headers);
    const published = (JSON.parse(data) as { version?: string } | null)?.version;
    if (!published) return null;
    const parsedLatestVersion = withoutEdition(published);
    const parsedInstalledVersion = withoutEdition(version);
    // Any difference counts: a version that was withdrawn makes place for the one before it.
    if (parsedLatestVersion === parsedInstalledVersion) return null;
    return (this.found = { installUrl, parsedLatestVersion, parsedInstalledVersion });
  }
}
