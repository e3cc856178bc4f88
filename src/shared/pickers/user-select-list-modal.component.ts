import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { User } from '../../database/entities/users/user';
import { NOT_DELETED } from '../../database/where-query';
import { UserService } from '../../services/users/user.service';
import { nameColumn } from '../lists/list-column';
import { pagedList } from '../lists/paged-list';
import { ListModalComponent } from './list-modal.component';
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
    [list]="list"
    [columns]="columns"
    [open]="choose"
    (closed)="close()"
  />`,
})
export class UserSelectListModal {
  readonly close = closeOwnModal<OwnerChoice>();

  protected readonly columns = nameColumn<User>(({ fullname }) => fullname);
  protected readonly choose = ({ fullname, id, uuid }: User) =>
    this.close({ owner_fullname: fullname, owner_id: id, owner_uuid: uuid });
  protected readonly list = pagedList({
    service: inject(UserService),
    where: {
      condition: 'AND',
      rules: [NOT_DELETED],
      orderBy: { sort: 'fullname' },
      limit: 10,
    },
    searchColumns: ['id', 'fullname'],
  });
}
