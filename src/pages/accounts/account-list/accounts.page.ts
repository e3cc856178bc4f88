import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { Account } from '../../../database/entities/accounts/account';
import type { WhereQuery } from '../../../database/where-query';
import { ACCOUNT_RELATIONS, AccountService } from '../../../services/accounts/account.service';
import { PagedListComponent } from '../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../shared/lists/row.directive';
import { BaseListPage } from '../../../shared/pages/base-list.page';
import { recordAddress } from '../../../shared/pages/record-address';
import { approvalTone } from '../../../shared/ui/approval-tone';
import { BadgeComponent } from '../../../shared/ui/badge.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { RowComponent } from '../../../shared/ui/row.component';

@Component({
  selector: 'page-accounts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BadgeComponent, PagedListComponent, PageComponent, RowComponent, RowDirective],
  template: `<app-page title="accounts.label" [count]="total()">
    <app-paged-list
      widths="5 3 3 2? 3 3 4 5?"
      empty="accounts.message.info.noAccounts"
      loadingMore="accounts.message.info.loadingMore"
      [list]="list"
      [head]="columns"
    >
      <app-row *appRow="let account of list" (tapped)="navigateToAccount(account)">
        <span>
          <strong>{{ account.account_name }}</strong>
          @if (account.account_name2) {
            <small>{{ account.account_name2 }}</small>
          }
        </span>
        <span>{{ account.account_type_value }}</span>
        <span>{{ account.subtype_value }}</span>
        <span>{{ account.industry_id }}</span>
        <span>{{ account.status_value }}</span>
        <span>
          @if (account.approval_status_value) {
            <app-badge [tone]="tone(account)">{{ account.approval_status_value }}</app-badge>
          }
        </span>
        <span detail>{{ account.general_phone }}</span>
        <span>{{ account.general_email }}</span>
      </app-row>
    </app-paged-list>
  </app-page>`,
})
export class AccountsPage extends BaseListPage<Account> {
  private readonly router = inject(Router);

  protected override readonly dataSetService = inject(AccountService);
  protected override relations = ACCOUNT_RELATIONS;
  protected override whereQuery: WhereQuery = {
    condition: 'AND',
    rules: [{ property: 'deleted_at', operator: '=', value: null }],
    orderBy: { sort: 'name' },
  };

  protected readonly columns = [
    'accounts.labels.name',
    'accounts.labels.type',
    'accounts.labels.subtype',
    'accounts.labels.industry',
    'accounts.labels.status',
    'accounts.labels.approvalStatus',
    'accounts.labels.generalPhone',
    'accounts.labels.generalEmail',
  ];

  protected tone = ({ approval_status_id }: Account) => approvalTone(approval_status_id)?.tone ?? 'open';

  protected navigateToAccount(account: Account): void {
    void this.router.navigate(['/accounts/detail'], { queryParams: { account: recordAddress(account) } });
  }
}
