/*
 * Shows whose figures a dashboard adds up, with a button that opens `DashboardFilterModal` to
 * choose others. The choice lives in a two-way model, so the parent can start it with `ownTeam`
 * and hears of each new one.
 */
import { ChangeDetectionStrategy, Component, inject, model } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { User } from '../../database/entities/users/user';
import type { UserService } from '../../services/users/user.service';
import { PickerService } from '../pickers/picker.service';
import { DashboardFilterModal, type DashboardUsers } from './dashboard-filter.modal';

/** Whose figures a dashboard shows at first: those of the user with everybody under him. */
export async function ownTeam(service: UserService, user: User): Promise<DashboardUsers> {
  // The service comes in as a parameter and not by `inject`, so this can be called outside an
  // injection context.
  const userIds = await service.getTeamIds(user);
  // A single id means that nobody else counts: [4] gives 'user', [4, 9] gives 'team'.
  return { type: userIds.length > 1 ? 'team' : 'user', user, userIds };
}

/** Whose figures a dashboard shows, and the choice of others: `<app-dashboard-users [(users)]="users" />`. */
@Component({
  selector: 'app-dashboard-users',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, TranslatePipe],
  template: `@if (users(); as users) {
      <span>{{ 'orderDashboard.filter.' + users.type | translate }} - {{ users.user.fullname }}</span>
    }
    <ion-button fill="clear" (click)="choose()">{{ 'orderDashboard.filter.label' | translate }}</ion-button>`,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 8px;
      margin: 0 4px 8px;
      font-weight: 600;
    }
  `,
})
export class DashboardUsersComponent {
  private readonly pickers = inject(PickerService);

  /**
   * While it is empty only the button shows, without a name.
   */
  readonly users = model<DashboardUsers | null>();

  protected async choose(): Promise<void> {
    // The present choice goes along so that the modal can mark it; without one it marks the user's
    // own team. Closing without a choice leaves the model as it is.
    const chosen = await this.pickers.open(DashboardFilterModal, { selected: this.users() });
    if (chosen) this.users.set(chosen);
  }
}
