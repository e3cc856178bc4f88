/*
 * Lets a user choose colleagues in a list modal. The list is a query on the user service, the
 * selection starts from the users passed in, and the value that the shared list component emits on
 * closing becomes the result of the modal.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { User } from '../../database/entities/users/user';
import { HAS_NOT_LEFT, UserService } from '../../services/users/user.service';
import { selectMany } from '../lists/selection';
import { ListModalComponent } from '../pickers/list-modal.component';
import { namesOf } from '../pickers/names-of';
import { closeOwnModal } from '../pickers/own-modal';

/**
 * The result carries just these two columns, so a caller that needs more of a user has to read it
 * by id.
 */
export type NamedUser = Pick<User, 'id' | 'fullname'>;

@Component({
  selector: 'app-users-selector',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="addAttendeesTALU.selectUsersPopup.label"
    searchHint="addAttendeesTALU.selectUsersPopup.searchUser"
    empty="addAttendeesTALU.selectUsersPopup.noUsersFound"
    [list]="names.list"
    [columns]="names.columns"
    [selection]="selection"
    (closed)="close($event)"
  />`,
})
export class UsersSelectorModal {
  readonly chosen = input<NamedUser[]>([]);
  readonly close = closeOwnModal<NamedUser[]>();

  protected readonly selection = selectMany<NamedUser>(() => this.chosen());
  protected readonly names = namesOf<NamedUser>(inject(UserService), {
    name: 'fullname',
    // Leaves out users without an id and applies the shared condition for those who have left.
    // Neither rule depends on an input.
    rules: () => [{ property: 'id', operator: '!=', value: null }, HAS_NOT_LEFT],
  });
}
