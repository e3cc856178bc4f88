import { inject, Injectable, InjectionToken, Injector } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import { CurrentUser } from '../session/current-user';
import { Permission } from '../session/permission';

/** Tells whether today's workday record is missing. */
export const CHECK_WORKDAY = new InjectionToken<() => Promise<boolean>>('CHECK_WORKDAY', {
  providedIn: 'root',
  factory: () => {
    const injector = inject(Injector);
    return async () => {
      const { WorkdayInformationService } = await import('../services/visits/workday-information.service');
      return injector.get(WorkdayInformationService).isEntryDue();
    };
  },
});

/** Has the user enter the record; resolves when the entry is closed again. */
export const ENTER_WORKDAY = new InjectionToken<() => Promise<void>>('ENTER_WORKDAY', {
  providedIn: 'root',
  factory: () => {
    const injector = inject(Injector);
    return async () => {
      const { EnterWorkdayService } =
        await import('../pages/pellix-sfa/workday/workday-information/enter-workday.service');
      return injector.get(EnterWorkdayService).start();
    };
  },
});

/** Every navigation asks for the check. One that finds the entry open, or about to open, does nothing. */
@Injectable({ providedIn: 'root' })
export class WorkdayCheckService {
  private readonly currentUser = inject(CurrentUser);
  private readonly isEntryDue = inject(CHECK_WORKDAY);
  private readonly enter = inject(ENTER_WORKDAY);
  private readonly logger = inject(LoggerService);
  private isRunning = false;

  async run(): Promise<void> {
    const needed = Permission.ENFORCES_THE_USER_TO_ENTER_WORKDAY_INFORMATION_PELLIX_SFA_APP;
    if (this.isRunning || !this.currentUser.may(needed)) return;
    this.isRunning = true;
    try {
      if (await this.isEntryDue()) await this.enter();
    } catch (error) {
      void this.logger.error('The workday check failed.', { section: 'workday', error });
    } finally {
      this.isRunning = false;
    }
  }
}
