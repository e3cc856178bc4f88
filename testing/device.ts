import type { Injector, Provider } from '@angular/core';
import type { Backend } from '../dev-server/backend';
import { firstValueFrom } from 'rxjs';
import { AppStateService } from '../src/core/app-state.service';
import { DatabaseService } from '../src/database/database.service';
import { AppInformation } from '../src/platform/app-information';
import { Files } from '../src/platform/files';
import { KeyValueStore } from '../src/platform/key-value-store';
import { NetworkState } from '../src/platform/network-state';
import { AccessTokenStore } from '../src/session/access-token';
import { AuthenticatedUserService } from '../src/session/authenticated-user.service';
import { WhoAmIService } from '../src/session/who-am-i.service';
import { backendProviders } from './backend-http';
import { createInjector } from './injector';
import { memoryFilesProvider, MemoryUserFiles } from './memory-user-files';
import { FakeNetworkState, MemoryFiles, MemoryKeyValueStore } from './platform';

/** Each user has the edition of his company. */
const versionFor = (username: string) => (username.endsWith('.sfa') ? 'sfa-4.2.0' : '4.2.0');

/**
 * A device whose app runs against a back end in the same process. What the app stores survives `start`, which begins it
 * anew as after being killed.
 */
export class Device {
  readonly network = new FakeNetworkState();
  private readonly databases = new MemoryUserFiles();
  private version = '';
  private readonly kept: Provider[] = [
    { provide: KeyValueStore, useValue: new MemoryKeyValueStore() },
    { provide: Files, useValue: new MemoryFiles() },
    { provide: NetworkState, useValue: this.network },
    { provide: AppInformation, useValue: { version: async () => this.version } },
    memoryFilesProvider(this.databases),
  ];

  constructor(
    private readonly backend: Backend,
    private readonly providers: Provider[] = [],
  ) {}

  /** The services of one start of the app. */
  start(): Injector {
    return createInjector([...this.kept, ...backendProviders(this.backend), ...this.providers]);
  }

  /** Starts the app with this user logged in and the database open. */
  async logIn(username: string, password = 'demo1234'): Promise<Injector> {
    this.version = versionFor(username);
    const app = this.start();
    await firstValueFrom(app.get(AppStateService).appInfo$);
    const answer = await this.backend.fetch(
      new Request('http://localhost/backends/auth/auth/login', {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ username, password }),
      }),
    );
    const { 'norvelle-jwt': token } = (await answer.json()) as Record<string, string>;
    await app.get(AccessTokenStore).set({ access_token: token, token_type: 'Bearer' });
    const user = await app.get(WhoAmIService).remoteWhoAmIP();
    await app.get(AuthenticatedUserService).setAuthenticatedUserP(user);
    await app.get(DatabaseService).openDatabase(user.username);
    return app;
  }

  /** Starts the app again, as its logged user finds it. */
  async restart(): Promise<Injector> {
    const app = this.start();
    await firstValueFrom(app.get(AppStateService).appInfo$);
    const user = await app.get(AuthenticatedUserService).getAuthenticatedUserP();
    await app.get(DatabaseService).openDatabase(user!.username);
    return app;
  }

  /** Gives the memory back that the databases took. */
  async end(): Promise<void> {
    for (const user of await this.databases.userNames()) await this.databases.delete(user);
  }
}
