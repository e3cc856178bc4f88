/*
 * Lets the user narrow the list of orders to an account, a delivery address and a day, and choose
 * how it is sorted. The opener passes the filter in force together with its sort as listedBy. The
 * form works on an edited copy of that, and saving hands the copy back through close, while the
 * closed event of the form closes the modal without a value. The address picker reads the form as
 * it stands, not yet saved, so its choices follow the account and the day just entered.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import type { Account } from '../../../../database/entities/accounts/account';
import type { Address } from '../../../../database/entities/accounts/address';
import { NOT_DELETED } from '../../../../database/where-query';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { AccountsFilterModal } from '../../../../shared/accounts/accounts-filter.modal';
import { editedCopy, type EditedCopy } from '../../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { ChosenRowsComponent } from '../../../../shared/pickers/chosen-rows.component';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { SelectShipToModal } from '../addresses/select-ship-to.modal';
import { filterRules, NO_FILTER, type OrderFilter, type OrderSort } from './order-filter';

/**
 * The sort travels with the filter through the modal only; the list page splits the two again when
 * it takes the result.
 */
export interface ListedBy extends OrderFilter {
  sort: OrderSort;
}

/**
 * The check with satisfies ties each value to OrderSort, so a misspelt column fails to compile.
 */
const SORTS = [
  { value: 'updated_at', text: 'orderSelector.filterPopUp.modifiedAt' },
  { value: 'created_at', text: 'orderSelector.filterPopUp.createdAt' },
] satisfies { value: OrderSort; text: string }[];

/** Narrows and sorts the list of orders. */
@Component({
  selector: 'order-list-filter',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChosenRowsComponent, FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal
    title="orderList.filterPopup.label"
    saveText="common.buttons.ok"
    [form]="form"
    (closed)="close()"
  >
    <app-chosen-rows
      label="orderList.filterPopup.options.accounts"
      [text]="nameOf"
      [note]="name2Of"
      [pick]="pickAccount"
      [rows]="form.record().accounts"
      (rowsChange)="form.change('accounts', $event)"
    />
    @if (choosesAddresses) {
      <app-chosen-rows
        label="orderList.filterPopup.options.deliveryAddress"
        [text]="addressOf"
        [pick]="pickAddress"
        [rows]="form.record().addresses"
        (rowsChange)="form.change('addresses', $event)"
      />
    }
    <app-record-cards [editor]="form" [cards]="cards" />
  </app-form-modal>`,
})
export class OrderFilterModal {
  /**
   * Serves only to find out which addresses the address picker may offer.
   */
  private readonly orders = inject(DirectOrderService);
  private readonly pickers = inject(PickerService);

  /**
   * Without a value from the opener, nothing is narrowed and the time of the last change sorts the
   * list.
   */
  readonly listedBy = input<ListedBy>({ ...NO_FILTER, sort: 'updated_at' });
  /**
   * The save of the form calls it with the whole record, the template without a value. The list
   * page leaves its filter as it is when it gets none.
   */
  readonly close = closeOwnModal<ListedBy>();

  /**
   * The type is written out because the initializer refers to form itself, which TypeScript cannot
   * infer. An emptied form keeps the sort chosen in it at that moment, since a list has to be
   * sorted by something, while accounts, addresses and day go back to NO_FILTER.
   */
  protected readonly form: EditedCopy<ListedBy> = editedCopy({
    values: () => this.listedBy(),
    empty: () => ({ ...NO_FILTER, sort: this.form.record().sort }),
    save: (form) => this.close(form),
  });
  protected readonly nameOf = ({ account_name }: Account) => account_name;
  protected readonly name2Of = ({ account_name2 }: Account) => account_name2;
  /**
   * An arrow property, because the template hands the function on as a value and it still needs
   * its own this.
   */
  protected readonly pickAccount = async () => {
    const account = await this.pickers.open(AccountsFilterModal, { hideProspects: true });
    // The field holds a list, so the one account is wrapped. The && passes an empty result
    // through, so a picker closed without a choice does not yield a list with a hole in it.
    return account && [account];
  };
  /**
   * Read once when the modal is created, so a permission that changes meanwhile counts from the
   * next opening.
   */
  protected readonly choosesAddresses = inject(CurrentUser).may(Permission.USE_SHIP_TO_ACCOUNTS_PELLIX_SFA_APP);
  protected readonly addressOf = ({ address }: Address) => address ?? '';
  /** Only addresses to which an order went that the rest of the filter finds. */
  protected readonly pickAddress = async () => {
    // The addresses are emptied for this query, otherwise an address already picked would be the
    // only one left to choose. With account 7 and address 3 in the form, the query asks for the
    // orders of account 7 to whatever address.
    const rules = [NOT_DELETED, ...filterRules({ ...this.form.record(), addresses: [] })];
    // The orders serve just to collect address ids, so the other columns are not asked for.
    const selection = ['uuid', 'delivery_address_id'];
    const orders = await this.orders.findLocalWhereP({ condition: 'AND', rules, selection });
    // Orders without an address drop out through the empty array, and the Set folds repeats: 3,
    // null, 3, 5 become [3, 5].
    const addressIds = [...new Set(orders.flatMap(({ delivery_address_id: id }) => id ?? []))];
    const address = await this.pickers.open(SelectShipToModal, { addressIds });
    return address && [address];
  };
  protected readonly cards: RecordCard<ListedBy>[] = [
    {
      fields: [
        {
          label: 'orderList.filterPopup.options.submissionDate',
          name: 'submissionDate',
          kind: 'day',
          clearable: true,
          // Today by the local clock is the latest day to choose. As a function it works out the
          // day when asked, not when the modal is created.
          between: () => ({ max: DateTimeHelper.localSqlDateString() }),
        },
        { label: 'orderList.filterPopup.options.orderBy', name: 'sort', choices: () => SORTS },
      ],
    },
  ];
}
