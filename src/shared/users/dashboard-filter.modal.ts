/*
 * Offers the teams and the users under the logged user in two lists and closes with the tapped one
 * as `DashboardUsers`. `read` builds both lists, `marked` tells which row is checked, and a tap
 * runs `choice`, which gathers the user ids before it closes the modal. The opener thus gets the
 * ids along with the choice and need not look them up.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { User } from '../../database/entities/users/user';
import { UserService } from '../../services/users/user.service';
import { CurrentUser } from '../../session/current-user';
import { liveRead } from '../lists/live-read';
import { closeOwnModal } from '../pickers/own-modal';
import { ListStateComponent } from '../ui/list-state.component';
import { ModalFrameComponent } from '../ui/modal-frame.component';
import { RowComponent } from '../ui/row.component';
import { RowsComponent } from '../ui/rows.component';
import { singleAction } from '../ui/single-action';

/** Whose figures a dashboard adds up: those of a manager with everybody under him, or of one user alone. */
export interface DashboardUsers {
  /**
   * 'team' and 'user' can name the same person: the type decides whether those under him count
   * too.
   */
  type: 'team' | 'user';
  user: User;
  /**
   * For 'user' it holds just the id of `user`; for 'team' what `getTeamIds` gave at the time of
   * the choice, so it does not follow later changes of the team.
   */
  userIds: number[];
}

/** Chooses a team or a user among those under the logged user; closes with the choice at the first tap. */
@Component({
  selector: 'dashboard-filter-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListStateComponent, ModalFrameComponent, RowComponent, RowsComponent, TranslatePipe],
  template: `<app-modal title="dashboardFilter.label" (closed)="close()">
    @if (lists.value(); as lists) {
      @for (list of lists; track list.type) {
        <h2 [id]="'users-of-' + list.type">{{ list.title | translate }}</h2>
        <app-rows role="radiogroup" [attr.aria-labelledby]="'users-of-' + list.type">
          @for (user of list.users; track user.uuid) {
            <app-row
              ofOne
              [checked]="list.type === marked().type && user.id === marked().id"
              [disabled]="choice.running()"
              (tapped)="choice.start(list.type, user)"
            >
              <strong>{{ user.fullname }}</strong>
            </app-row>
          }
        </app-rows>
      }
    } @else {
      <app-list-state [state]="lists.state()" (retry)="lists.reload()" />
    }
  </app-modal>`,
  styles: `
    h2 {
      margin: 0 4px 10px;
      font-size: 1.0625rem;
      font-weight: 650;
    }
    app-rows + h2 {
      margin-top: 24px;
    }
  `,
})
export class DashboardFilterModal {
  private readonly me = inject(CurrentUser);
  private readonly users = inject(UserService);

  /** What is chosen so far; by default the logged user's own team. */
  readonly selected = input<DashboardUsers | null>();
  /**
   * Called without a value by the frame's close button, which leaves the opener without a choice.
   */
  readonly close = closeOwnModal<DashboardUsers>();

  protected readonly lists = liveRead({ read: () => this.read(), tables: ['users'] });
  /**
   * Type and id are compared together, since a manager can stand in both lists: with team 4
   * selected, the row of user 4 in the other list stays unchecked.
   */
  protected readonly marked = computed(() => {
    const selected = this.selected();
    return selected?.user ? { type: selected.type, id: selected.user.id } : { type: 'team', id: this.me.user()?.id };
  });
  /**
   * While the ids of a team are being fetched, `running` disables the rows, so a second tap cannot
   * close the modal with something else. If that fails, `close` is not reached: the modal stays
   * open and the user can tap again.
   */
  protected readonly choice = singleAction(async (type: DashboardUsers['type'], user: User) => {
    this.close({ type, user, userIds: type === 'team' ? await this.users.getTeamIds(user) : [user.id!] });
  }, 'dashboard-filter');

  private async read() {
    const me = this.me.user();
    // Both queries below start from the logged user, so without one there is nothing to ask for.
    if (!me) return [];
    const [managers, reports] = await Promise.all([
      this.users.getTeamManagerList(me),
      this.users.getMinionsTree({ user: me }),
    ]);
    // The logged user is put in by hand and filtered out of the reports, so he is listed once
    // whether or not the tree holds him: user 1 with the reports 1 and 4 gives 1 and 4. The new
    // array also lets the sort below work in place without touching the service's result.
    const everybody = [me, ...reports.filter(({ id }) => id !== me.id)];
    return [
      { type: 'team', title: 'dashboardFilter.teams', users: managers },
      {
        type: 'user',
        title: 'dashboardFilter.users',
        users: everybody.sort((a, b) => a.fullname.localeCompare(b.fullname)),
      },
    ] as const;
  }
}
