/*
 * Lets the user tick users by full name in the shared list modal and closes with what that modal
 * emits. A caller can narrow the candidates to certain ids and pass the users that are already
 * chosen.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { User } from '../../database/entities/users/user';
import { UserService } from '../../services/users/user.service';
import { selectMany } from '../lists/selection';
import { ListModalComponent } from '../pickers/list-modal.component';
import { namesOf } from '../pickers/names-of';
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
    [list]="names.list"
    [columns]="names.columns"
    [selection]="selection"
    (closed)="close($event)"
  />`,
})
export class UsersFilterModal {
  /** The only ones to choose from; none means all. */
  readonly userIds = input<number[]>([]);
  readonly chosen = input<User[]>([]);
  readonly close = closeOwnModal<User[]>();

  protected readonly selection = selectMany(this.chosen);
  protected readonly names = namesOf(inject(UserService), {
    name: 'fullname',
    // A function, because the ids are not bound yet while fields are initialised. Ids 4 and 9 give
    // one `in` rule with both; an empty list gives no rule at all, since `in` with no values would
    // match nobody.
    rules: () => (this.userIds().length ? [{ property: 'id', operator: 'in', value: this.userIds() }] : []),
  });
}
