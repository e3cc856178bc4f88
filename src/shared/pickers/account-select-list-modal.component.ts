import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { WhereRule } from '../../database/where-query';
import { AccountService } from '../../services/accounts/account.service';
import { pagedList } from '../lists/paged-list';
import { RowDirective } from '../lists/row.directive';
import { RowComponent } from '../ui/row.component';
import { ListModalComponent } from './list-modal.component';
import { closeOwnModal } from './own-modal';

export interface AccountChoice {
  account_name: string;
  account_id: number | null;
  account_uuid: string;
}

@Component({
  selector: 'page-account-select-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent, RowComponent, RowDirective],
  template: `<app-list-modal
    title="accounts.label"
    loadingMore="accounts.message.info.loadingMore"
    [list]="list"
    (closed)="close()"
  >
    <app-row
      *appRow="let account of list"
      (tapped)="close({ account_name: account.name, account_id: account.id, account_uuid: account.uuid })"
    >
      <span>
        <strong>{{ account.account_name }}</strong>
        @if (account.account_name2) {
          <small>{{ account.account_name2 }}</small>
        }
      </span>
    </app-row>
  </app-list-modal>`,
})
export class AccountSelectListModal {
  /** Rules that narrow the choice, such as wholesalers only. */
  readonly extraQuery = input<WhereRule[]>([]);
  readonly close = closeOwnModal<AccountChoice>();

  protected readonly list = pagedList({
    service: inject(AccountService),
    where: () => ({
      condition: 'AND',
      rules: [...this.extraQuery(), { property: 'deleted_at', operator: '=', value: null }],
      orderBy: { sort: 'name' },
    }),
    searchColumns: ['id', 'name'],
  });
}
