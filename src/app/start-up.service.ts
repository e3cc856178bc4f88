import { Location } from '@angular/common';
import { inject, Injectable, Injector, signal } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { combineLatest } from 'rxjs';
import { AppStateService, type AppInfo } from '../core/app-state.service';
import { LoggerService } from '../core/logger.service';
import { SettingsService } from '../core/settings.service';
import { TranslationService } from '../core/translation.service';
import { UtilityService } from '../core/utility.service';
import { DatabaseError } from '../database/database-error';
import { DatabaseService } from '../database/database.service';
import type { User } from '../database/entities/users/user';
import { Files } from '../platform/files';
import { SplashScreen } from '../platform/splash-screen';
import { OptionTexts } from '../services/system/option-texts.service';
import { AuthService } from '../session/auth.service';
import { mayOpen } from './menu-items';
import { MenuStateService } from './menu-state.service';

const DASHBOARD = '/dashboard';

/**
 * Leads from the start of the app or from a login to the user's open data: log in, open the database, show the
 * dashboard, then start the timers and the job queue. All of it happens once for each load of the page, since a logout
 * loads it afresh.
 */
@Injectable({ providedIn: 'root' })
export class StartUpService {
  private readonly appState = inject(AppStateService);
  private readonly authService = inject(AuthService);
  private readonly databaseService = inject(DatabaseService);
  private readonly files = inject(Files);
  private readonly injector = inject(Injector);
  private readonly location = inject(Location);
  private readonly logger = inject(LoggerService);
  private readonly menuState = inject(MenuStateService);
  private readonly navigation = inject(NavController);
  private readonly optionTexts = inject(OptionTexts);
  private readonly settings = inject(SettingsService);
  private readonly splashScreen = inject(SplashScreen);
  private readonly translation = inject(TranslationService);
  private readonly utility = inject(UtilityService);
  private username = '';

  readonly isDatabaseOpen = signal(false);
  /** Translation key of what keeps the user's data from being opened. */
  readonly failure = signal<string | null>(null);

  start(): void {
    const user$ = this.authService.authenticatedUser$;
    this.translation.init(user$);
    this.settings.init(user$);
    combineLatest([user$, this.appState.appInfo$]).subscribe(([user, info]) => void this.follow(user, info));
  }

  /** Tries again what `failure` names. */
  async retry(): Promise<void> {
    const user = this.authService.loggedUser();
    if (user && this.appState.state.appInfo) await this.userLoggedIn(user, this.appState.state.appInfo);
  }

  private async follow(user: User | null, info: AppInfo): Promise<void> {
    // A synchronisation renews the record of the same user.
    if (user && user.username === this.username) return;
    this.username = user?.username ?? '';
    if (user) return this.userLoggedIn(user, info);
    void this.splashScreen.hide();
    this.isDatabaseOpen.set(false);
    await this.navigation.navigateRoot('/', { replaceUrl: true });
    void this.databaseService.prepare();
    // Temporary files of jobs that ended with the last user's page.
    void this.files.removePassing().catch(() => undefined);
  }

  private async userLoggedIn(user: User, info: AppInfo): Promise<void> {
    void this.logger.debug('User logged in', { username: user.username, uuid: user.uuid });
    const loading = this.utility.presentI18nLoadingP('authentication.message.info.dataLoading');
    try {
      if (!(await this.openDatabase(user))) return;
      await Promise.all([
        this.menuState.getBadgeCount(),
        this.menuState.loadCustomCheckValues(),
        this.optionTexts.load(),
      ]);
      this.isDatabaseOpen.set(true);
      await this.navigation.navigateRoot(this.firstAddress(user, info), { replaceUrl: true });
    } finally {
      (await loading).dismiss();
    }
    await this.startBackgroundJobs(user);
  }

  private async openDatabase(user: User): Promise<boolean> {
    this.failure.set(null);
    try {
      await this.databaseService.openDatabase(user.username);
      return true;
    } catch (error) {
      void this.logger.error('The database could not be opened.', { section: 'app-init', error });
      this.failure.set(failureKey(error));
      void this.splashScreen.hide();
      return false;
    }
  }

  /** A reload or a link leads back to its screen. After a login the address is the login's own. */
  private firstAddress(user: User, { name }: AppInfo): string {
    const address = this.location.path();
    const [path] = address.split('?');
    const isFit = path.length > 1 && mayOpen(path, name, user, this.menuState.properties());
    return isFit ? address : DASHBOARD;
  }

  private async startBackgroundJobs(user: User): Promise<void> {
    const { BackgroundJobsService } = await import('./background-jobs.service');
    await this.injector.get(BackgroundJobsService).start(user);
  }
}

function failureKey(error: unknown): string {
  const code = error instanceof DatabaseError ? error.code : 'failed';
  const reasons: Partial<Record<typeof code, string>> = { 'in-use': 'inUse', damaged: 'damaged', full: 'full' };
  return `database.message.error.${reasons[code] ?? 'failed'}`;
}
