import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { User } from '../../database/entities/users/user';
import { NOT_DELETED } from '../../database/where-query';
import { UserService } from '../../services/users/user.service';
import { nameColumn } from '../lists/list-column';
import { pagedList } from '../lists/paged-list';
import { selectMany } from '../lists/selection';
import { ListModalComponent } from '../pickers/list-modal.component';
import { closeOwnModal } from '../pickers/own-modal';

export type NamedUser = Pick<User, 'id' | 'fullname'>;

@Component({
  selector: 'app-users-selector',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="addAttendeesTALU.selectUsersPopup.label"
    searchHint="addAttendeesTALU.selectUsersPopup.searchUser"
    empty="addAttendeesTALU.selectUsersPopup.noUsersFound"
    [list]="list"
    [columns]="columns"
    [selection]="selection"
    (closed)="close($event)"
  />`,
})
export class UsersSelectorModal {
  readonly chosen = input<NamedUser[]>([]);
  readonly close = closeOwnModal<NamedUser[]>();

  protected readonly selection = selectMany<NamedUser>(() => this.chosen());
  protected readonly columns = nameColumn<NamedUser>(({ fullname }) => fullname);
  protected readonly list = pagedList<NamedUser>({
    service: inject(UserService),
    where: {
      condition: 'AND',
      rules: [NOT_DELETED, { property: 'id', operator: '!=', value: null }],
      orderBy: { sort: 'fullname' },
    },
    searchColumns: ['id', 'fullname'],
  });
}
