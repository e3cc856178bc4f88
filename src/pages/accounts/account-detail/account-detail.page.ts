import { ChangeDetectionStrategy, Component, computed, effect, inject, input, untracked } from '@angular/core';
import type { Account } from '../../../database/entities/accounts/account';
import { ACCOUNT_RELATIONS, AccountService } from '../../../services/accounts/account.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { drawnInBatches } from '../../../shared/lists/drawn-in-batches';
import { RelatedListComponent, type RelatedList } from '../../../shared/lists/related-list.component';
import { addressedRecord } from '../../../shared/pages/record-address';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { ListItemWords } from '../../../shared/pipes/list-item-words';
import { approvalTone } from '../../../shared/ui/approval-tone';
import { ACCOUNT_CARDS } from './account-cards';
import { accountTaskList } from './account-task-list';
import { assortmentPlanList } from './assortment-plan-list';
import { caseList } from './case-list';
import { contactList } from './contact-list';
import { orderList } from './order-list';

/** An account of "Quorvane" with everything that belongs to it. Nothing of the account itself is changed here. */
@Component({
  selector: 'page-account-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RecordCardsComponent, RecordPageComponent, RelatedListComponent],
  template: `<app-record-page title="accounts.detail" [editor]="editor" [name]="name()" [badge]="status()">
    <app-record-cards [editor]="editor" [cards]="cards" />
    @for (account of shown(); track account.uuid) {
      @for (list of drawn(); track list.title) {
        <app-related-list [list]="list" [owner]="account" />
      }
    }
  </app-record-page>`,
})
export class AccountDetailPage {
  private readonly currentUser = inject(CurrentUser);
  private readonly words = inject(ListItemWords);

  /** The record to show, as the address names it. */
  readonly account = input<string>();

  protected readonly editor = recordEditor({
    service: inject(AccountService),
    relations: ACCOUNT_RELATIONS,
    readonly: () => true,
  });
  protected readonly cards = ACCOUNT_CARDS;
  /** In the order of the screen. */
  private readonly lists: RelatedList<Account>[] = [
    orderList(),
    accountTaskList(),
    contactList(),
    caseList(),
    assortmentPlanList(),
  ];

  /** Another account begins its lists anew: the rows of the last one must not stand below it. */
  protected readonly shown = computed(() => [this.editor.record() ?? []].flat());
  /** The lists, which are drawn one after another once the fields are there. */
  protected readonly drawn = drawnInBatches(() => (this.shown().length ? this.lists : []), { size: 1 });
  /** What stands in the title needs the same permissions as the fields. */
  protected readonly name = computed(() =>
    this.currentUser.may(Permission.READ_ACCOUNTS_FIELD_NAME) ? this.editor.record()?.account_name : null,
  );
  protected readonly status = computed(() => {
    const account = this.editor.record();
    const { approval_status_id: id, approval_status_value: text } = account ? this.words.in(account) : {};
    return text && this.currentUser.may(Permission.READ_ACCOUNTS_FIELD_APPROVAL_STATUS_ID)
      ? { tone: approvalTone(id)?.tone ?? 'open', text }
      : null;
  });

  constructor() {
    effect(() => {
      const { uuid } = addressedRecord(this.account());
      untracked(() => void this.editor.load(uuid));
    });
  }
}
