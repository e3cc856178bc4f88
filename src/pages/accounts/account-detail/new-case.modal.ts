/*
 * Shows a form that creates a case for the account it is given. `ngOnInit` starts a record in the
 * editor, and the cards edit that record. The account id in the record decides which contacts and
 * addresses are read, while the sales unit and symptom fields share one read of list items.
 * Picking another account clears the contact and the address, and another symptom clears the
 * levels below that no longer fit. A successful save closes the modal with the created case.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, type OnInit } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { Account } from '../../../database/entities/accounts/account';
import {
  CaseBusinessArea,
  CaseBusinessUnit,
  CaseCustomerStatus,
  CaseInternalStatus,
  CaseSource,
  type Case,
} from '../../../database/entities/cases/case';
import { AddressService } from '../../../services/accounts/address.service';
import { CaseService } from '../../../services/cases/case.service';
import { AccountContactService } from '../../../services/contacts/account-contact.service';
import { StandardListService } from '../../../services/system/standard-list.service';
import { CurrentUser } from '../../../session/current-user';
import { liveRead } from '../../../shared/lists/live-read';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import type { RecordCard, RecordField } from '../../../shared/pages/record-field';
import { AccountSelectListModal } from '../../../shared/pickers/account-select-list-modal.component';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import type { PickerService } from '../../../shared/pickers/picker.service';
import type { Choice } from '../../../shared/ui/choice-dialog.component';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';

/** The lists that a case names items of, by their uuids. */
const LISTS = {
  marketing_sales_unit_sid: 'SelectionCaseMarketingSalesUnit',
  symptom_level_1_sid: 'SelectionCaseSymptomLevel1',
  symptom_level_2_sid: 'SelectionCaseSymptomLevel2',
  symptom_level_3_sid: 'SelectionCaseSymptomLevel3',
} as const;

/** Opens a case for an account, and gives it back once it is saved. */
@Component({
  selector: 'page-new-case',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal title="cases.create" [form]="editor" (closed)="close()">
    <app-record-cards [editor]="editor" [cards]="cards" />
  </app-form-modal>`,
})
export class NewCaseModal implements OnInit {
  private readonly addressService = inject(AddressService);
  private readonly contactService = inject(AccountContactService);
  private readonly me = inject(CurrentUser);
  private readonly standardLists = inject(StandardListService);
  private readonly texts = inject(TranslateService);

  readonly account = input.required<Pick<Account, 'id' | 'account_full_name'>>();
  /**
   * The template calls this with nothing when the form is closed; the editor calls it with the
   * case after a save.
   */
  readonly close = closeOwnModal<Case>();

  protected readonly editor = recordEditor({
    service: inject(CaseService),
    alwaysEdited: true,
    required: ['summary', 'description'],
    messages: { saved: 'cases.message.info.createSucceed', incomplete: 'cases.message.info.validate' },
    saved: (created) => this.close(created),
  });

  /**
   * Undefined until `ngOnInit` has created the record. Both reads below give an empty list then
   * instead of asking their service.
   */
  private readonly accountId = computed(() => this.editor.record()?.account_id);
  // A case names both by the ids of the back end: it would lose those that were never sent.
  private readonly contacts = liveRead({
    read: async (): Promise<Choice[]> => {
      // Read before the first `await`: Angular does not track signals that are read after one.
      const account_id = this.accountId();
      const contacts = account_id ? await this.contactService.findLocalAccountContacts(account_id) : [];
      // Rows with an id of null are dropped, so ids 5, null and 9 give two choices. A missing name
      // becomes an empty text.
      return contacts.filter(({ id }) => id).map(({ id, full_name }) => ({ value: id, text: full_name ?? '' }));
    },
    tables: ['contacts'],
  });
  private readonly addresses = liveRead({
    read: async (): Promise<Choice[]> => {
      const account_id = this.accountId();
      // Deleted addresses are left out by the query, and those without an id by the filter after
      // it.
      const addresses = account_id ? await this.addressService.findLocalP({ account_id, deleted_at: null }) : [];
      return addresses.filter(({ id }) => id).map(({ id, address }) => ({ value: id, text: address ?? '' }));
    },
    tables: ['addresses'],
  });
  /**
   * One read fetches the items of all four lists; `itemsOf` then separates them by type and
   * parent.
   */
  private readonly items = liveRead({
    read: () =>
      this.standardLists.findLocalWhereP({
        condition: 'AND',
        rules: [{ property: 'type', operator: 'in', value: Object.values(LISTS), type: 'string' }],
      }),
    tables: ['std_list_items'],
  });

  /**
   * Built once. The functions in it read their signals when they are called, so the choices follow
   * the reads without new cards.
   */
  protected readonly cards: RecordCard<Case>[] = [
    {
      fields: [
        {
          label: 'cases.form.accountName',
          name: 'account_name',
          column: 'account_id',
          pick: (pickers) => this.pickAccount(pickers),
        },
        ...this.ofAccount('contact_id', {
          label: 'cases.form.contact',
          // Before the read has a value this counts as empty, so the `none` text stands in its
          // place.
          choices: () => this.contacts.value() ?? [],
          none: 'cases.message.info.noContactForSelectedAccount',
        }),
        ...this.ofAccount('address_id', {
          label: 'cases.form.address',
          choices: () => this.addresses.value() ?? [],
          none: 'cases.message.info.noAddressForSelectedAccount',
        }),
        { label: 'cases.form.summary', name: 'summary', wide: true },
        { label: 'cases.form.description', name: 'description', kind: 'long' },
        {
          label: 'cases.form.marketSalesUnit',
          name: 'marketing_sales_unit_sid',
          choices: () => this.itemsOf('marketing_sales_unit_sid'),
        },
        {
          label: 'cases.form.symptomL1',
          name: 'symptom_level_1_sid',
          choices: () => this.itemsOf('symptom_level_1_sid'),
          // Levels 2 and 3 are checked again here, since both hang on level 1.
          also: (record) => this.matchingSymptoms(record),
        },
        {
          label: 'cases.form.symptomL2',
          name: 'symptom_level_2_sid',
          choices: (record) => this.itemsOf('symptom_level_2_sid', record.symptom_level_1_sid),
          // This covers an undefined level 1 too, for which `itemsOf` would not filter by parent
          // and would list every item of level 2.
          locked: ({ symptom_level_1_sid }) => !symptom_level_1_sid,
          also: (record) => this.matchingSymptoms(record),
        },
        {
          label: 'cases.form.symptomL3',
          name: 'symptom_level_3_sid',
          choices: (record) => this.itemsOf('symptom_level_3_sid', record.symptom_level_2_sid),
          locked: ({ symptom_level_2_sid }) => !symptom_level_2_sid,
        },
      ],
    },
  ];

  /**
   * The required input has no value yet while the class is constructed, and reading it there would
   * throw. So the record begins here and not in a field.
   */
  ngOnInit(): void {
    const { id, account_full_name } = this.account();
    // No field of the cards changes the reporter, source, business unit, business area or
    // statuses, so these starting values stay as they are set here.
    this.editor.create({
      account_id: id,
      account_name: account_full_name,
      reporter_uuid: this.me.user()?.uuid,
      source_sid: CaseSource.API,
      business_unit_sid: CaseBusinessUnit.ICO,
      business_area_sid: CaseBusinessArea.COATINGS,
      internal_status_sid: CaseInternalStatus.OPEN,
      customer_status_sid: CaseCustomerStatus.OPEN,
    });
  }

  private async pickAccount(pickers: PickerService): Promise<object | undefined> {
    const chosen = await pickers.open(AccountSelectListModal);
    // Nothing was chosen, so there is nothing to change, and contact and address are not cleared
    // either.
    if (!chosen) return undefined;
    const { account_id, account_name } = chosen;
    // Contact and address belong to the account chosen before. Kept, they would tie the case to
    // records of another account.
    return { account_id, account_name, contact_id: null, address_id: null };
  }

  /** A choice among what the account has, or the text that it has none. */
  private ofAccount(
    name: 'contact_id' | 'address_id',
    { label, choices, none }: { label: string; choices: () => Choice[]; none: string },
  ): RecordField<Case>[] {
    // Two fields for the same column with opposite `shown` conditions, so one of them is visible
    // at a time: with 2 choices the selection, with 0 the locked text.
    return [
      { label, name, choices, shown: () => choices().length > 0 },
      { label, name, locked: true, text: () => this.texts.instant(none) as string, shown: () => !choices().length },
    ];
  }

  /** The items of a list; with `above` only those below this one. */
  private itemsOf(name: keyof typeof LISTS, above?: string | null): Choice[] {
    // Leaving out `above` turns the parent filter off, but null does not: it keeps only items
    // without a parent. The text falls back to `value` when the key is null or empty.
    return (this.items.value() ?? [])
      .filter(({ type }) => type === LISTS[name])
      .filter(({ parent_stdlist_item_uuid }) => above === undefined || parent_stdlist_item_uuid === above)
      .map(({ uuid, value, i18n_key }) => ({ value: uuid, text: i18n_key || value }));
  }

  /** Another symptom takes those away that stand below the last one. */
  private matchingSymptoms(record: Case): Partial<Case> {
    // Keeps the value of the record if it is still among the items below `above`, and gives null
    // otherwise.
    const kept = (name: 'symptom_level_2_sid' | 'symptom_level_3_sid', above: string | null) =>
      this.itemsOf(name, above).some(({ value }) => value === record[name]) ? record[name] : null;
    const symptom_level_2_sid = kept('symptom_level_2_sid', record.symptom_level_1_sid);
    // Level 3 is checked against the level 2 just worked out, not the one in the record. If level
    // 1 goes from A to B and level 2 was A1, level 2 becomes null, and a level 3 below A1 goes
    // with it.
    return { symptom_level_2_sid, symptom_level_3_sid: kept('symptom_level_3_sid', symptom_level_2_sid) };
  }
}
