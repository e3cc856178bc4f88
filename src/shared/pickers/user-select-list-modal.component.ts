import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { UserService } from '../../services/users/user.service';
import { pagedList } from '../lists/paged-list';
import { RowDirective } from '../lists/row.directive';
import { RowComponent } from '../ui/row.component';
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
  imports: [ListModalComponent, RowComponent, RowDirective],
  template: `<app-list-modal
    title="users.label"
    loadingMore="users.message.info.loadingMore"
    [list]="list"
    (closed)="close()"
  >
    <app-row
      *appRow="let user of list"
      (tapped)="close({ owner_fullname: user.fullname, owner_id: user.id, owner_uuid: user.uuid })"
    >
      <strong>{{ user.fullname }}</strong>
    </app-row>
  </app-list-modal>`,
})
export class UserSelectListModal {
  readonly close = closeOwnModal<OwnerChoice>();

  protected readonly list = pagedList({
    service: inject(UserService),
    where: {
      condition: 'AND',
      rules: [{ property: 'deleted_at', operator: '=', value: null }],
      orderBy: { sort: 'fullname' },
      limit: 10,
    },
    searchColumns: ['id', 'fullname'],
  });
}
