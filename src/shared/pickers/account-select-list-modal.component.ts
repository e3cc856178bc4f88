/*
 * Lets the user pick one account from a paged list and answers with its name, id and uuid. A
 * tapped row goes through `choose` to `close`, which dismisses the surrounding modal with that
 * result; closing the list itself calls `close` without one.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { Account } from '../../database/entities/accounts/account';
import type { WhereRule } from '../../database/where-query';
import { AccountService } from '../../services/accounts/account.service';
import { nameColumn } from '../lists/list-column';
import { ListModalComponent } from './list-modal.component';
import { namesOf } from './names-of';
import { closeOwnModal } from './own-modal';

export interface AccountChoice {
  account_name: string;
  account_id: number | null;
  account_uuid: string;
}

@Component({
  selector: 'page-account-select-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="accounts.label"
    loadingMore="accounts.message.info.loadingMore"
    [list]="list"
    [columns]="columns"
    [open]="choose"
    (closed)="close()"
  />`,
})
export class AccountSelectListModal {
  /** Rules that narrow the choice, such as wholesalers only. */
  readonly extraQuery = input<WhereRule[]>([]);
  readonly close = closeOwnModal<AccountChoice>();

  protected readonly columns = nameColumn<Account>(
    ({ account_name }) => account_name,
    ({ account_name2 }) => account_name2,
  );
  protected readonly choose = ({ account_name, id, uuid }: Account) =>
    this.close({ account_name, account_id: id, account_uuid: uuid });
  /**
   * The input is handed over as a signal, not as its value: fields are initialised before inputs
   * are set, so the rules must be read later, when the query is built.
   */
  protected readonly list = namesOf(inject(AccountService), { rules: this.extraQuery }).list;
}
