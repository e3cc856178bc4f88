import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { Account } from '../../database/entities/accounts/account';
import { RowDirective } from '../lists/row.directive';
import { selectOne } from '../lists/selection';
import { ListModalComponent } from '../pickers/list-modal.component';
import { closeOwnModal } from '../pickers/own-modal';
import { FactComponent } from '../ui/fact.component';
import { FilterActionComponent } from '../ui/filter-action.component';
import { RowComponent } from '../ui/row.component';
import { accountsFilterList } from './accounts-filter-list';

/** Chooses one account, at first of those of the user. */
@Component({
  selector: 'app-accounts-filter-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FactComponent, FilterActionComponent, ListModalComponent, RowComponent, RowDirective],
  template: `<app-list-modal
    title="addStoresTALU.label"
    searchHint="addStoresTALU.searchAccountPlaceholder"
    loadingMore="accounts.message.info.loadingMore"
    needsChoice
    [empty]="accounts.empty()"
    [list]="list"
    [selection]="selection"
    (closed)="close($event?.[0])"
  >
    <app-filter-action
      slot="actions"
      inHeader
      label="addStoresTALU.filters"
      [inForce]="accounts.inForce()"
      (tapped)="accounts.openAdvancedFilters()"
    />
    <app-row
      *appRow="let account of list"
      ofOne
      [checked]="selection.has(account)"
      (tapped)="selection.toggle(account)"
    >
      <span>
        <strong>{{ account.account_name }}</strong>
        @if (account.account_name2) {
          <small>{{ account.account_name2 }}</small>
        }
        <small>{{ account.primary_address }}</small>
        <app-fact label="addStoresTALU.sapId" [value]="account.sap_id" />
      </span>
    </app-row>
  </app-list-modal>`,
})
export class AccountsFilterModal {
  readonly hideProspects = input(false);
  readonly close = closeOwnModal<Account>();

  protected readonly accounts = accountsFilterList({ hideProspects: this.hideProspects });
  protected readonly list = this.accounts.list;
  protected readonly selection = selectOne<Account>();
}
