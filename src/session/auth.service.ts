import { inject, Injectable } from '@angular/core';
import { filter, firstValueFrom, map, Subscription, take, takeUntil, tap } from 'rxjs';
import { AppStateService } from '../core/app-state.service';
import { DateTimeHelper } from '../core/date-time-helper';
import { environment } from '../core/environment';
import { HttpNativeService } from '../core/http-native.service';
import { LoggerService } from '../core/logger.service';
import { blankSecrets } from '../core/secrets';
import { StateStore } from '../core/state-store';
import { UtilityService } from '../core/utility.service';
import { DatabaseService } from '../database/database.service';
import type { User } from '../database/entities/users/user';
import { InAppWindow, type InAppWindowHandle } from '../platform/in-app-window';
import { KeyValueStore } from '../platform/key-value-store';
import { NativeHttp } from '../platform/native-http';
import { NetworkState } from '../platform/network-state';
import { AccessTokenStore } from './access-token';
import { parseAnswer } from './answer';
import { AuthenticatedUserService } from './authenticated-user.service';
import { azureToken } from './azure-token';
import { LOGIN_FAILURES, loginFailureKey, LoginRefused, NO_ACCESS } from './login-failure';
import { PageReload } from './page-reload';
import { LOGIN_PERMISSIONS } from './permission';
import { keysOfUser } from './user-keys';
import { WhoAmIService } from './who-am-i.service';

export interface Credentials {
  username: string;
  password: string;
}

interface AuthState {
  /** Absent until the stored user has been read. */
  authenticatedUser?: User | null;
}

const AZURE = 'azure-login';

/** Logs users in and out and holds the logged one in memory. */
@Injectable({ providedIn: 'root' })
export class AuthService extends StateStore<AuthState> {
  private readonly appState = inject(AppStateService);
  private readonly authenticatedUser = inject(AuthenticatedUserService);
  private readonly databaseService = inject(DatabaseService);
  private readonly http = inject(HttpNativeService);
  private readonly inAppWindow = inject(InAppWindow);
  private readonly logger = inject(LoggerService);
  private readonly nativeHttp = inject(NativeHttp);
  private readonly network = inject(NetworkState);
  private readonly page = inject(PageReload);
  private readonly storage = inject(KeyValueStore);
  private readonly token = inject(AccessTokenStore);
  private readonly utility = inject(UtilityService);
  private readonly whoAmI = inject(WhoAmIService);
  private azureWindow = new Subscription();

  readonly authenticatedUser$ = this.select(({ authenticatedUser }) => authenticatedUser).pipe(
    filter((user) => user !== undefined),
  );

  constructor() {
    super({});
    void this.loadCurrentUser();
  }

  loggedUser(): User | null | undefined {
    return this.state.authenticatedUser;
  }

  async loadCurrentUser(): Promise<void> {
    const user = await this.authenticatedUser.getAuthenticatedUserP().catch((error: unknown) => {
      // The login screen can tell the user more than a start that never ends.
      void this.logger.error('The stored user cannot be read.', { section: 'authentication', error });
      return null;
    });
    // Who logged in before the app kept his name is known by it from now on.
    if (user) await this.authenticatedUser.nameHere(user).catch(() => undefined);
    this.publish(user);
  }

  /** Always resolves: a failure is told to the user. */
  async login(credentials: Credentials): Promise<void> {
    const loading = await this.utility.presentI18nLoadingP('authentication.message.info.loggingIn');
    try {
      await this.enter(await this.requestToken(credentials));
    } catch (error) {
      this.tellFailure(error);
    } finally {
      loading.dismiss();
    }
  }

  /** Returns at once; the rest follows the pages that the window shows. */
  azureLogin(): void {
    void this.logger.debug('User has selected the Azure Login mode.', { section: AZURE });
    this.azureWindow.unsubscribe();
    const window = this.inAppWindow.open(`${environment.auth.baseUrl}/auth/login/azure`);
    this.azureWindow = window.loaded$
      .pipe(
        takeUntil(window.closed$),
        tap(() => void this.logger.debug('Browser load stop.', { section: AZURE })),
        map((page) => azureToken(page, environment.auth.baseUrl, location.href)),
        filter((token) => token !== null),
        // Later pages show the same cookie, and one login is enough.
        take(1),
      )
      .subscribe((token) => void this.enterFromWindow(token, window));
  }

  /** Asks who the stored token belongs to, and lets the user in who may use this edition. */
  async getWhoAmI(): Promise<User> {
    const user = await this.whoAmI.remoteWhoAmIP();
    const { name } = await firstValueFrom(this.appState.appInfo$);
    if (user.hasPermissions([LOGIN_PERMISSIONS[name]])) {
      await this.authenticatedUser.setAuthenticatedUserP(user);
      this.publish(user);
    } else {
      await this.token.remove();
      this.utility.presentI18nToast({ key: NO_ACCESS, color: 'warning', ends: LOGIN_FAILURES });
    }
    return user;
  }

  /** The database and the user's settings stay for the next login. */
  async logout(): Promise<void> {
    // A job that goes on without a token would be refused, which costs it a try and tells the user of an error.
    this.nativeHttp.close();
    try {
      await this.authenticatedUser.cleanUserStorage();
    } finally {
      this.page.reload();
    }
  }

  async resetUserLocalStorage(): Promise<void> {
    const username = this.loggedUser()?.username;
    if (username) {
      const keys = keysOfUser(await this.storage.keys(), username, await this.databaseService.userNames());
      for (const key of keys) await this.storage.remove(key);
    }
    await this.logout();
  }

  private async requestToken({ username, password }: Credentials): Promise<string> {
    const url = `${environment.auth.baseUrl}/auth/login`;
    const headers = { 'Content-Type': 'application/json' };
    const answer = await this.http.post(url, { username, password }, headers);
    const token = parseAnswer(answer.data)['norvelle-jwt'];
    if (typeof token !== 'string' || !token) throw new LoginRefused('The login answer holds no token.');
    return token;
  }

  /** A token that does not lead to a user is not kept. */
  private async enter(token: string): Promise<User> {
    try {
      await this.token.set({ access_token: token, token_type: 'Bearer' });
      return await this.getWhoAmI();
    } catch (error) {
      await this.token.remove();
      throw error;
    }
  }

  private async enterFromWindow(token: string, window: InAppWindowHandle): Promise<void> {
    try {
      const { uuid, username } = await this.enter(token);
      const user = { uuid, username };
      const details = { section: AZURE, user, user_object_stringified: JSON.stringify(user) };
      void this.logger.debug('Azure login succed.', details);
    } catch (error) {
      void this.logger.error('Error at azure login.', {
        section: AZURE,
        error_message: error instanceof Error ? error.message : String(error),
        error_object_stringified: JSON.stringify(blankSecrets(error)),
      });
      this.tellFailure(error);
    } finally {
      window.close();
    }
  }

  private tellFailure(error: unknown): void {
    const key = loginFailureKey(error, this.network.online);
    this.utility.presentI18nToast({ key, color: 'danger', ends: LOGIN_FAILURES });
  }

  /** The zone comes first: whoever hears of the user may show times at once. */
  private publish(user: User | null): void {
    if (user) DateTimeHelper.setDefaultTimezone(user.timezone);
    if (user) this.utility.endNotices(LOGIN_FAILURES);
    this.setState({ authenticatedUser: user });
  }
}
