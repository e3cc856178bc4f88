import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { User } from '../../database/entities/users/user';
import { NOT_DELETED } from '../../database/where-query';
import { UserService } from '../../services/users/user.service';
import { nameColumn } from '../lists/list-column';
import { pagedList } from '../lists/paged-list';
import { selectMany } from '../lists/selection';
import { ListModalComponent } from '../pickers/list-modal.component';
import { closeOwnModal } from '../pickers/own-modal';

/** Chooses the users whose accounts are shown. */
@Component({
  selector: 'app-users-filter-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="addAttendeesTALU.selectUserPopup.label"
    searchHint="addAttendeesTALU.selectUsersPopup.searchUser"
    empty="addAttendeesTALU.selectUsersPopup.noUsersFound"
    confirm="addAttendeesTALU.selectUsersPopup.add"
    [list]="list"
    [columns]="columns"
    [selection]="selection"
    (closed)="close($event)"
  />`,
})
export class UsersFilterModal {
  /** The only ones to choose from; none means all. */
  readonly userIds = input<number[]>([]);
  readonly chosen = input<User[]>([]);
  readonly close = closeOwnModal<User[]>();

  protected readonly columns = nameColumn<User>(({ fullname }) => fullname);
  protected readonly selection = selectMany(this.chosen);
  protected readonly list = pagedList<User>({
    service: inject(UserService),
    where: () => ({
      condition: 'AND',
      rules: [
        NOT_DELETED,
        ...(this.userIds().length ? [{ property: 'id', operator: 'in', value: this.userIds() }] : []),
      ],
      orderBy: { sort: 'fullname' },
    }),
    searchColumns: ['fullname', 'id'],
  });
}
