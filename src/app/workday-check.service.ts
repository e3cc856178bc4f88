import { inject, Injectable, InjectionToken } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import { AuthService } from '../session/auth.service';
import { Permission } from '../session/permission';

/** Asks for today's workday record when it is missing. Resolves when the user has nothing more to do. */
export const CHECK_WORKDAY = new InjectionToken<() => Promise<void>>('CHECK_WORKDAY', {
  providedIn: 'root',
  factory: () => async () => undefined,
});

/** Every navigation asks for the check, but questions must not pile up over each other. */
@Injectable({ providedIn: 'root' })
export class WorkdayCheckService {
  private readonly authService = inject(AuthService);
  private readonly check = inject(CHECK_WORKDAY);
  private readonly logger = inject(LoggerService);
  private isRunning = false;

  async run(): Promise<void> {
    const needed = [Permission.ENFORCES_THE_USER_TO_ENTER_WORKDAY_INFORMATION_PELLIX_SFA_APP];
    if (this.isRunning || !this.authService.loggedUser()?.hasPermissions(needed)) return;
    this.isRunning = true;
    try {
      await this.check();
    } catch (error) {
      void this.logger.error('The workday check failed.', { section: 'workday', error });
    } finally {
      this.isRunning = false;
    }
  }
}
