/*
 * Shows the accounts that are not deleted, sorted by name, in a list that loads page by page and
 * can be searched by id and name. The columns are fixed and only turn an account into texts and
 * tones. Opening a row goes to the detail page, with the address of the record in the query
 * parameter `account`.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { Account } from '../../../database/entities/accounts/account';
import { NOT_DELETED } from '../../../database/where-query';
import { ACCOUNT_RELATIONS, AccountService } from '../../../services/accounts/account.service';
import type { ListColumn } from '../../../shared/lists/list-column';
import { pagedList } from '../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../shared/lists/paged-list.component';
import { recordAddress } from '../../../shared/pages/record-address';
import { approvalTone } from '../../../shared/ui/approval-tone';
import { PageComponent } from '../../../shared/ui/page.component';

/**
 * Kept outside the class, as the functions depend on nothing but the account they are given.
 */
const COLUMNS: ListColumn<Account>[] = [
  {
    label: 'accounts.labels.name',
    width: 5,
    value: ({ account_name }) => account_name,
    note: ({ account_name2 }) => account_name2,
  },
  { label: 'accounts.labels.type', width: 3, value: ({ account_type_value }) => account_type_value },
  { label: 'accounts.labels.subtype', width: 3, value: ({ subtype_value }) => subtype_value },
  { label: 'accounts.labels.industry', width: 2, value: ({ industry_id }) => industry_id, wideOnly: true },
  { label: 'accounts.labels.status', width: 3, value: ({ status_value }) => status_value },
  {
    label: 'accounts.labels.approvalStatus',
    width: 3,
    value: ({ approval_status_value }) => approval_status_value,
    // The tone comes from the id of the status, while the text comes from its value. An id without
    // a known tone falls back to `open`.
    tone: ({ approval_status_id }) => approvalTone(approval_status_id)?.tone ?? 'open',
  },
  {
    label: 'accounts.labels.generalPhone',
    width: 3,
    value: ({ general_phone }) => general_phone,
    line: 'whole',
    phone: 'detail',
  },
  {
    label: 'accounts.labels.generalEmail',
    width: 5,
    value: ({ general_email }) => general_email,
    wideOnly: true,
  },
];

@Component({
  selector: 'page-accounts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PagedListComponent, PageComponent],
  template: `<app-page title="accounts.label" [count]="list.total()">
    <app-paged-list
      empty="accounts.message.info.noAccounts"
      loadingMore="accounts.message.info.loadingMore"
      [list]="list"
      [columns]="columns"
      [open]="open"
    />
  </app-page>`,
})
export class AccountsPage {
  private readonly router = inject(Router);

  protected readonly columns = COLUMNS;
  /**
   * The count in the title and the rows come from this one object, so they describe the same
   * query.
   */
  protected readonly list = pagedList({
    service: inject(AccountService),
    where: {
      condition: 'AND',
      rules: [NOT_DELETED],
      orderBy: { sort: 'name' },
    },
    relations: ACCOUNT_RELATIONS,
    searchColumns: ['id', 'name'],
  });

  /**
   * An arrow function, since the template passes it on as a value and it still needs the router of
   * this page.
   */
  protected readonly open = (account: Account) =>
    this.router.navigate(['/accounts/detail'], { queryParams: { account: recordAddress(account) } });
}
