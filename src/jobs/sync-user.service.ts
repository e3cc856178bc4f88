import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AppStateService, type AppName } from '../core/app-state.service';
import { LoggerService } from '../core/logger.service';
import type { User } from '../database/entities/users/user';
import { HttpFailure } from '../platform/native-http';
import { AuthService } from '../session/auth.service';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { WhoAmIService } from '../session/who-am-i.service';
import { SyncSection } from '../sync/sync-section';

/** For whom a synchronisation runs, and in which edition: together they decide what it does. */
export interface SyncUser {
  user: User;
  edition: AppName;
}

@Injectable({ providedIn: 'root' })
export class SyncUserService {
  private readonly appState = inject(AppStateService);
  private readonly auth = inject(AuthService);
  private readonly logger = inject(LoggerService);
  private readonly users = inject(AuthenticatedUserService);
  private readonly whoAmI = inject(WhoAmIService);

  async current(): Promise<SyncUser> {
    const user = await this.users.getAuthenticatedUserP();
    if (!user) throw new Error('Nobody is logged in to synchronise for.');
    const { name } = await firstValueFrom(this.appState.appInfo$);
    return { user, edition: name };
  }

  /** With what the back end says now of the user's rights. */
  async renewed(): Promise<SyncUser> {
    const { user, edition } = await this.current();
    const renewed = await this.whoAmI.remoteWhoAmIP();
    // Another window may have logged somebody else in, whose rows must not get into this database. To log in again helps.
    if (renewed.id !== user.id)
      throw new HttpFailure(401, `The login is no longer that of ${user.username}.`, 'whoami');
    const { username, uuid } = renewed;
    void this.logger.debug('User info updated', { section: SyncSection.FULL, username, uuid });
    await this.users.setAuthenticatedUserP(renewed);
    await this.auth.loadCurrentUser();
    return { user: renewed, edition };
  }
}
