/*
 * Shows an account read-only, with its contacts, order handlers, addresses and orders. The uuid
 * input makes the editor load the account, and the lists and orders are drawn for the loaded
 * record. Two things decide what appears below the card: the permissions of the current user, and
 * whether the account was reached through the list of another user.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, input, untracked } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { Account } from '../../../../database/entities/accounts/account';
import { AccountService } from '../../../../services/accounts/account.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { RelatedListComponent, type RelatedList } from '../../../../shared/lists/related-list.component';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../../shared/pages/record-page.component';
import { accountCard, ACCOUNT_TEXTS } from './account-card';
import { AccountOrdersComponent } from './account-orders.component';
import { addressList } from './address-list';
import { contactList, orderHandlerList } from './contact-lists';

/**
 * An account of "Pellix SFA" with its people, where it is delivered to, and its orders. Nothing of the account is
 * changed here.
 */
@Component({
  selector: 'app-account-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AccountOrdersComponent, RecordCardsComponent, RecordPageComponent, RelatedListComponent],
  template: `<app-record-page title="accountDetail.label" [editor]="editor" [name]="name()">
    <app-record-cards [editor]="editor" [cards]="cards" />
    @for (account of shown(); track account.uuid) {
      @for (list of lists(); track list.title) {
        <app-related-list [list]="list" [owner]="account" />
      }
      @if (mayReadOrders() && !account.is_prospect) {
        <app-account-orders [account]="account" [isOfOthers]="isOfOthers()" />
      }
    }
  </app-record-page>`,
})
export class AccountDetailPage {
  private readonly me = inject(CurrentUser);

  readonly uuid = input.required<string>();
  /** Whose accounts were listed, where those of a user were. */
  readonly filteredUser = input<string>();

  protected readonly editor = recordEditor({
    service: inject(AccountService),
    relations: ACCOUNT_TEXTS,
    // Holds for each record whatever its state, so the shared editor offers no editing here.
    readonly: () => true,
    showsDeleted: true,
  });
  protected readonly cards = [accountCard(inject(TranslateService))];
  /**
   * Kept as fields, so that a new computation of lists hands on the same objects.
   */
  private readonly people: RelatedList<Account>[] = [contactList(), orderHandlerList()];
  private readonly addresses: RelatedList<Account> = addressList();

  /** What others agreed with their customers is not on this device. */
  protected readonly isOfOthers = computed(() => {
    // The input is text or missing. Missing gives NaN, which is falsy like 0, so both count as no
    // filter.
    const user = Number(this.filteredUser());
    // The user's own id is no other: with user 7 signed in, "7" gives false and "12" gives true.
    return !!user && user !== this.me.user()?.id;
  });
  /**
   * Contacts and order handlers need both the permission and an account that is not of others; the
   * addresses stay in either case.
   */
  protected readonly lists = computed(() => [
    ...(this.isOfOthers() || !this.me.may(Permission.READ_CONTACTS) ? [] : this.people),
    this.addresses,
  ]);
  /**
   * Not sufficient by itself: the template also leaves the orders out for a prospect. For accounts
   * of others the component is still drawn, but told so.
   */
  protected readonly mayReadOrders = computed(() => this.me.may(Permission.READ_DIRECT_ORDERS));
  /** Another account begins its lists anew: the rows of the last one must not stand below it. */
  protected readonly shown = computed(() => [this.editor.record() ?? []].flat());
  /**
   * Empty parts are dropped before joining, so an account without a SAP id shows its bare name,
   * with no dash behind it.
   */
  protected readonly name = computed(() => {
    const { account_full_name, sap_id } = this.editor.record() ?? {};
    return [account_full_name, sap_id].filter(Boolean).join(' - ');
  });

  constructor() {
    // A required input cannot be read in the constructor itself, but the effect runs after it is
    // set. Loading is untracked so that only a new uuid starts it again.
    effect(() => {
      const uuid = this.uuid();
      untracked(() => void this.editor.load(uuid));
    });
  }
}
