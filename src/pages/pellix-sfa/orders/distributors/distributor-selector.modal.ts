import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { Account } from '../../../../database/entities/accounts/account';
import { NOT_DELETED } from '../../../../database/where-query';
import { AccountService } from '../../../../services/accounts/account.service';
import { UserDistributorService } from '../../../../services/users/user-distributor.service';
import { nameColumn } from '../../../../shared/lists/list-column';
import { pagedList } from '../../../../shared/lists/paged-list';
import { selectOne } from '../../../../shared/lists/selection';
import { ListModalComponent } from '../../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';

/** The distributors that the user may order through. */
@Component({
  selector: 'app-distributor-selector',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="orderDetail.distributor.selectorPopUp.label"
    searchHint="orderDetail.distributor.selectorPopUp.search"
    empty="orderDetail.distributor.selectorPopUp.noDistributorsFound"
    confirm="orderDetail.distributor.selectorPopUp.select"
    needsChoice
    [list]="list"
    [columns]="columns"
    [selection]="selection"
    (closed)="close($event?.[0])"
  />`,
})
export class DistributorSelectorModal {
  private readonly links = inject(UserDistributorService);
  readonly close = closeOwnModal<Account>();

  protected readonly selection = selectOne<Account>();
  protected readonly columns = nameColumn<Account>(({ name }) => name);
  protected readonly list = pagedList({
    service: inject(AccountService),
    where: { condition: 'AND', rules: [NOT_DELETED], orderBy: { sort: 'name' } },
    complete: async (where) => {
      const links = await this.links.findLocalP({ deleted_at: null }, [], ['account_id']);
      const ids = links.map(({ account_id }) => account_id);
      return { ...where, rules: [...where.rules, { property: 'id', operator: 'in', value: ids }] };
    },
    tables: ['user_distributors'],
    searchColumns: ['name'],
  });
}
