/*
 * Edits a copy of the store filter and closes with the result. The two fields offer only values
 * that occur among the accounts, found by matching the standard lists against the ids in use.
 * Choices are held by translation key and not by id, which is the form the filter keeps them in.
 * Closing without saving gives no filter back.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { AccountService } from '../../../../services/accounts/account.service';
import type { StandardListName } from '../../../../services/system/standard-list-names';
import { StandardListService } from '../../../../services/system/standard-list.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { ALL_STORES, type StoreFilter } from './store-filter';

/** Narrows the list of stores to types and statuses that occur among them. Gives a whole new filter. */
@Component({
  selector: 'app-store-filter',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal title="common.filterBy" [form]="form" (closed)="close()">
    <app-record-cards [editor]="form" [cards]="cards" />
  </app-form-modal>`,
})
export class StoreFilterModal {
  private readonly accounts = inject(AccountService);
  private readonly standardLists = inject(StandardListService);

  readonly filter = input<StoreFilter>(ALL_STORES);
  readonly close = closeOwnModal<StoreFilter>();

  /**
   * `ALL_STORES`, with both lists empty, is the form's empty state. It is also the default of the
   * input, so the modal can be opened without a filter.
   */
  protected readonly form = editedCopy<StoreFilter>({
    values: () => this.filter(),
    empty: () => ALL_STORES,
    save: (filter) => this.close(filter),
  });
  /**
   * The account queries are passed as functions, so they start within the read of `choices` and
   * not while the fields are set up.
   */
  private readonly types = this.choices('SelectionStoreTypes', () => this.accounts.getAccountStoreTypes());
  private readonly statuses = this.choices('SelectionAccountStatus', () => this.accounts.getAccountStatusTypes());
  protected readonly cards: RecordCard<StoreFilter>[] = [
    {
      fields: [
        {
          label: 'storeList.filter.storeTypes.label',
          name: 'types',
          several: true,
          wide: true,
          choices: () => this.types.value() ?? [],
        },
        {
          label: 'storeList.filter.storeStatus.label',
          name: 'statuses',
          several: true,
          wide: true,
          choices: () => this.statuses.value() ?? [],
        },
      ],
    },
  ];

  /**
   * Both reads run side by side, and if either fails there are no choices from that read.
   */
  private choices(list: StandardListName, occurring: () => Promise<number[]>) {
    return liveRead({
      read: async () => {
        const [items, ids] = await Promise.all([this.standardLists.findLocalStdListP(list), occurring()]);
        // Keeps the items in use, then folds equal keys into one. With items 1 and 2 sharing key
        // a, item 3 having b and item 4 having c, the ids 1, 2 and 3 give the choices a and b. The
        // Set keeps the order of the standard list.
        const keys = new Set(items.filter(({ id }) => ids.includes(id!)).map(({ i18n_key }) => i18n_key!));
        return [...keys].map((key) => ({ value: key, text: key }));
      },
    });
  }
}
