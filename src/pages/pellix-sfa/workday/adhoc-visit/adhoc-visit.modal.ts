/*
 * Plans one visit on a day that is handed in and cannot be changed here. The user picks an
 * account, which flows back into the form as a partial record and, with the right to say more,
 * brings a subject along. Saving turns the form into a visit with its calendar event, passes the
 * visit on for sending, shows a message and closes the modal with true. The account is the one
 * required value, and save relies on that.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { UtilityService } from '../../../../core/utility.service';
import type { Account } from '../../../../database/entities/accounts/account';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { StoreCalendarEventService } from '../../../../services/visits/store-calendar-event.service';
import { newAttendees } from '../../../../services/visits/visit-people';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { AccountsFilterModal } from '../../../../shared/accounts/accounts-filter.modal';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { valueList } from '../../../../shared/pages/field-value';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import type { PickerService } from '../../../../shared/pickers/picker.service';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { EMPTY_VISIT, VisitFormComponent, type VisitFormValues } from '../../../../shared/visits/visit-form.component';

interface AdhocVisit extends VisitFormValues {
  /**
   * Null until one is picked. Only these four values of the account are kept in the form.
   */
  account: Pick<Account, 'id' | 'primary_address' | 'account_name' | 'account_full_name'> | null;
}

/** After all visits of a plan on the same day. */
const LAST = 100;

/** Plans a visit outside any plan: for a whole day, unless its user may say more about it. */
@Component({
  selector: 'app-adhoc-visit',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent, VisitFormComponent],
  template: `<app-form-modal title="newVisit.label" saveText="common.buttons.ok" [form]="form" (closed)="close()">
    <app-record-cards [editor]="form" [cards]="cards" />
    @if (saysMore) {
      <app-visit-form [form]="form" [accountId]="form.record().account?.id ?? null" />
    }
  </app-form-modal>`,
})
export class AdhocVisitModal {
  private readonly events = inject(StoreCalendarEventService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);

  /** "YYYY-MM-DD", a day of the user. */
  readonly day = input.required<string>();
  readonly close = closeOwnModal<true>();

  /**
   * Asked once, when the modal is built. It decides both whether the larger form is drawn and
   * whether a pick fills in the subject.
   */
  protected readonly saysMore = inject(CurrentUser).may(Permission.CREATE_ADHOC_VISIT_WITH_FULL_DETAILS_PELLIX_SFA_APP);
  protected readonly form = editedCopy<AdhocVisit>({
    values: () => ({ ...EMPTY_VISIT, account: null }),
    keptFor: () => this.day(),
    required: ['account'],
    save: (visit) => this.save(visit),
  });
  /**
   * The date field carries the name "start" but is locked and shows the day handed in; the start
   * value of the record holds only a time of day.
   */
  protected readonly cards: RecordCard<AdhocVisit>[] = [
    {
      fields: [
        { label: 'newVisit.date', name: 'start', locked: true, text: () => this.day() },
        {
          label: 'newVisit.account',
          name: 'account',
          // The short name is shown here, while the subject is made from the full one.
          text: ({ account }) => account?.account_name ?? '',
          pick: (pickers, before) => this.pickAccount(pickers, before),
        },
      ],
    },
  ];

  /** Who takes part belongs to the account, and so does a subject that nobody has typed. */
  private async pickAccount(pickers: PickerService, before: AdhocVisit): Promise<Partial<AdhocVisit> | undefined> {
    // Prospects can be picked here too.
    const picked = await pickers.open(AccountsFilterModal, { hideProspects: false });
    // Closed without a choice: no values are returned, neither a new account nor emptied lists of
    // people.
    if (!picked) return undefined;
    const { id, primary_address, account_name, account_full_name } = picked;
    // With "Other" as both the subject and the full name of the previous account, nothing was
    // typed and the subject may be replaced; "Colours" is typed and stays. An empty subject counts
    // as not typed. The comparison needs the record from before the pick, as the new account would
    // hide where the subject came from.
    const isTyped = before.subject && before.subject !== before.account?.account_full_name;
    // The people are emptied even when the same account is picked again. Spreading false adds no
    // key, so a typed subject is left out of the result and not overwritten by undefined.
    return {
      account: { id, primary_address, account_name, account_full_name },
      users: [],
      contacts: [],
      ...(this.saysMore && !isTyped && { subject: account_full_name }),
    };
  }

  private async save({ account, start, end, subject, description, ...more }: AdhocVisit): Promise<void> {
    // "9:00" is padded to "09:00" and becomes the day followed by "09:00:00". An empty time
    // becomes "00:00:00", so without any times start and end are equal.
    const time = (clock: string) => `${this.day()} ${(clock || '0:00').padStart(5, '0')}:00`;
    // The account cannot be null here, because the form requires it before it saves. Users are
    // listed before contacts, and each entry carries its kind, since the ids alone do not tell the
    // two apart.
    const { visit } = await this.events.createAdHocVisitEvent({
      account: account!,
      syncToO365: true,
      order: LAST,
      isAdHoc: true,
      subject,
      body: description,
      activityTypes: valueList(more.activity_type_ids) as number[],
      attendees: newAttendees([
        ...more.users.map(({ id }) => ({ kind: 'user' as const, id })),
        ...more.contacts.map(({ id }) => ({ kind: 'contact' as const, id })),
      ]),
      startLocalSqlDateTimeString: time(start),
      endLocalSqlDateTimeString: time(end),
    });
    // Comes after the event is created, as that is what yields the uuid of the visit. The message
    // and the closing wait for this call.
    await this.savedRecords.send({ table: 'visits', uuid: visit.uuid }, 'at once');
    this.utility.presentI18nToast({ key: 'newVisit.message.info.created' });
    this.close(true);
  }
}
