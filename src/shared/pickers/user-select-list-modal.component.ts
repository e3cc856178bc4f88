/*
 * Shows users in a list modal and closes with the one that is picked, reshaped into an
 * `OwnerChoice`. `names` gives the list its rows and columns, and `choose` turns the picked row
 * into the result. Closing the list without a choice passes no value on.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { User } from '../../database/entities/users/user';
import { HAS_NOT_LEFT, UserService } from '../../services/users/user.service';
import { ListModalComponent } from './list-modal.component';
import { namesOf } from './names-of';
import { closeOwnModal } from './own-modal';

export interface OwnerChoice {
  owner_fullname: string;
  owner_id: number | null;
  owner_uuid: string;
}

@Component({
  selector: 'page-user-select-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="users.label"
    loadingMore="users.message.info.loadingMore"
    [list]="names.list"
    [columns]="names.columns"
    [open]="choose"
    (closed)="close()"
  />`,
})
export class UserSelectListModal {
  readonly close = closeOwnModal<OwnerChoice>();

  /**
   * An arrow function in a field, since the template hands it over as a value and it still has to
   * find `this.close` when it is called.
   */
  protected readonly choose = ({ fullname, id, uuid }: User) =>
    this.close({ owner_fullname: fullname, owner_id: id, owner_uuid: uuid });
  protected readonly names = namesOf(inject(UserService), { name: 'fullname', rules: () => [HAS_NOT_LEFT], limit: 10 });
}
