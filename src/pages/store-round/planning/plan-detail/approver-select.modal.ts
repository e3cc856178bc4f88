import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { User } from '../../../../database/entities/users/user';
import { HAS_NOT_LEFT, UserService } from '../../../../services/users/user.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { nameColumn } from '../../../../shared/lists/list-column';
import { ListModalComponent } from '../../../../shared/pickers/list-modal.component';
import { namesOf } from '../../../../shared/pickers/names-of';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';

/** Chooses another manager who may approve plans. */
@Component({
  selector: 'modal-approver-select',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="selectUser.label"
    empty="selectUser.message.noUsers"
    [list]="list"
    [columns]="columns"
    [open]="choose"
    (closed)="close()"
  />`,
})
export class ApproverSelectModal {
  private readonly me = inject(CurrentUser);

  readonly close = closeOwnModal<User>();

  protected readonly columns = nameColumn<User>(
    ({ fullname }) => fullname,
    ({ email }) => email,
  );
  protected readonly choose = (user: User) => this.close(user);
  protected readonly list = namesOf(inject(UserService), {
    name: 'fullname',
    rules: () => [
      HAS_NOT_LEFT,
      { property: 'id', operator: '!=', value: this.me.user()?.id },
      // The names stand in a JSON list.
      { property: 'permissions', operator: 'like', value: `%"${Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP}"%` },
    ],
  }).list;
}
