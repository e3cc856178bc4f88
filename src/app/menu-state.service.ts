import { inject, Injectable, signal } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import { DatabaseService } from '../database/database.service';
import { User } from '../database/entities/users/user';
import { VisitPlan, VisitPlanStatus } from '../database/entities/visits/visit-plan';
import { NOT_DELETED } from '../database/where-query';
import { CurrentUser } from '../session/current-user';
import { Permission } from '../session/permission';
import type { MenuProperties } from './menu-items';

/** What the menu shows of the local data. A count that fails leaves the last one and is only logged. */
@Injectable({ providedIn: 'root' })
export class MenuStateService {
  private readonly currentUser = inject(CurrentUser);
  private readonly databaseService = inject(DatabaseService);
  private readonly logger = inject(LoggerService);
  readonly todoBadge = signal(0);
  readonly properties = signal<MenuProperties>({ isManager: false });

  async getBadgeCount(): Promise<void> {
    const count = (status: VisitPlanStatus) =>
      this.databaseService.getRepository(VisitPlan).count({
        condition: 'AND',
        rules: [NOT_DELETED, { property: 'approval_status_id', operator: '=', value: status }],
      });
    await this.logFailure('The to-do badge could not be counted.', async () => {
      if (this.currentUser.may(Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP)) {
        this.todoBadge.set(await count(VisitPlanStatus.IN_APPROVAL));
      } else if (this.currentUser.may(Permission.VISIT_PLANNING_MANAGEMENT_QUORVANE_APP)) {
        this.todoBadge.set(await count(VisitPlanStatus.DRAFT));
      }
    });
  }

  async loadCustomCheckValues(): Promise<void> {
    const user = this.currentUser.user();
    if (!user || !this.databaseService.isConnected()) return;
    await this.logFailure('The manager check failed.', async () => {
      const rules = [NOT_DELETED, { property: 'manager_id', operator: '=', value: user.id }];
      const team = await this.databaseService.getRepository(User).count({ condition: 'AND', rules });
      this.properties.set({ isManager: team > 0 });
    });
  }

  private async logFailure(message: string, work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      void this.logger.error(message, { section: 'app-menu', error });
    }
  }
}
