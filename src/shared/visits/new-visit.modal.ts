/*
 * Shows the form for a new visit, sends the visit to the back end on saving and closes with the
 * result. On opening, the given account and the visits planned by its campaign are read into two
 * signals, from which the form takes its first values. From then on the account in the form's
 * record decides which campaigns are read, and those decide which campaign field appears. A failed
 * save leaves the form open for another try.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal, type OnInit } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AppStateService } from '../../core/app-state.service';
import { DateTimeHelper } from '../../core/date-time-helper';
import { UtilityService } from '../../core/utility.service';
import type { Account } from '../../database/entities/accounts/account';
import { AccountService } from '../../services/accounts/account.service';
import { CampaignService } from '../../services/campaigns/campaign.service';
import { VisitService } from '../../services/visits/visit.service';
import { CurrentUser } from '../../session/current-user';
import { liveRead } from '../lists/live-read';
import { editedCopy } from '../pages/edited-copy';
import { valueList } from '../pages/field-value';
import { RecordCardsComponent } from '../pages/record-cards.component';
import type { RecordCard } from '../pages/record-field';
import { standardListChoices } from '../pages/standard-list-choices';
import { AccountSelectListModal } from '../pickers/account-select-list-modal.component';
import { closeOwnModal } from '../pickers/own-modal';
import type { PickerService } from '../pickers/picker.service';
import type { Choice } from '../ui/choice-dialog.component';
import { FormModalComponent } from '../ui/form-modal.component';
import { needsActivityTypes } from './activity-types';
import { anHourAfter, endAfter } from './visit-times';

interface NewVisit {
  /** Given at the first try to save, and the same for later ones: a lost answer must not lead to two visits. */
  uuid?: string;
  /** The user has picked the account in this form. */
  isPicked?: boolean;
  subject: string;
  /**
   * For display: it is taken out before the visit is sent, while account_id goes along.
   */
  account_name: string;
  account_id: number | null;
  /** UTC, as times are stored. */
  start: string;
  end: string;
  location: string;
  description: string;
  /**
   * Undefined when nothing was proposed, null after the empty choice or a newly picked account.
   * Both count as no planned visit.
   */
  campaign_visit_id?: number | null;
  /** Ids as a JSON list. */
  activity_type_ids: string;
}

/**
 * There is no variant for failure: a form that is closed without creating anything closes without
 * a value.
 */
export interface CreatedVisit {
  createSucceed: true;
  /** It is at the given account, but names no visit that the given campaign plans: it does not tell what it is for. */
  isWithoutLink: boolean;
}

/** Creates a visit on the back end, which fills in what follows from its account and campaign: only online. */
@Component({
  selector: 'modal-new-visit',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal title="visits.form.label" [form]="form" (closed)="close()">
    <app-record-cards [editor]="form" [cards]="cards" />
  </app-form-modal>`,
})
export class NewVisitModal implements OnInit {
  private readonly accounts = inject(AccountService);
  private readonly appState = inject(AppStateService);
  private readonly campaignService = inject(CampaignService);
  private readonly me = inject(CurrentUser);
  private readonly texts = inject(TranslateService);
  private readonly utility = inject(UtilityService);
  private readonly visits = inject(VisitService);

  /** The proposed start, as it is stored or with its offset; without it the visit starts now. */
  readonly start = input<string | null>();
  /** Ids of the back end. */
  readonly accountId = input<number | null>();
  /** With the account: offers its campaigns at once, and takes the visit that this one plans if it plans no other. */
  readonly campaignId = input<number | null>();
  readonly close = closeOwnModal<CreatedVisit>();

  /**
   * Taken once, so that the first values stay the same however often they are computed. Read anew
   * each time, the proposed start would move with the clock.
   */
  private readonly opened = DateTimeHelper.utcSqlDateTimeString();
  /**
   * Null until ngOnInit has read the account, which origin takes as the sign to wait.
   */
  private readonly given = signal<Account | null>(null);
  /** Ids of the visits that the given campaign plans. */
  private readonly planned = signal<(number | null)[]>([]);

  protected readonly form = editedCopy<NewVisit>({
    values: () => this.firstValues(),
    // A function, since the list depends on the user: activity types are required only for those
    // for whom needsActivityTypes says so.
    required: () => [
      ...(['subject', 'account_id', 'location', 'description'] as const),
      ...(needsActivityTypes(this.me.user()) ? (['activity_type_ids'] as const) : []),
    ],
    incomplete: null,
    keptFor: () => this.origin(),
    save: (visit) => this.create(visit),
  });

  /**
   * The account whose campaigns are offered. An account that was merely passed in does not count:
   * with account 5 and no campaign this is null, and neither campaign field shows until the user
   * picks an account. With a campaign given, it is 5 from the first values on.
   */
  private readonly targeted = computed(() =>
    this.form.record().isPicked || this.campaignId() ? this.form.record().account_id : null,
  );
  private readonly campaigns = liveRead({
    read: async () => {
      const id = this.targeted();
      // Without an account the answer is an empty list, and the campaign service is not asked.
      return id ? this.campaignService.getActiveCampaignsByAccount(id) : [];
    },
  });
  /**
   * One flat list: an empty choice to go back to none, then for each campaign a heading followed
   * by its visits. Two campaigns with one and two visits give 1 + 2 + 3 = 6 entries. Without
   * campaigns the list is wholly empty, without even the empty choice, because the cards use its
   * length to decide which campaign field to show.
   */
  private readonly campaignVisits = computed((): Choice[] => {
    const campaigns = this.campaigns.value() ?? [];
    if (!campaigns.length) return [];
    const choices = campaigns.flatMap(({ campaign_name, visits }) => [
      { value: undefined, text: campaign_name, isHeading: true },
      ...visits.map(({ id, subject }) => ({ value: id, text: subject ?? '' })),
    ]);
    return [{ value: null, text: '–' }, ...choices];
  });
  private readonly activityTypes = standardListChoices('SelectionVisitActivityTypes');

  protected readonly cards: RecordCard<NewVisit>[] = [
    {
      fields: [
        { label: 'visits.form.subject', name: 'subject' },
        {
          label: 'visits.form.account',
          name: 'account_name',
          column: 'account_id',
          pick: (pickers) => this.pickAccount(pickers),
        },
        {
          label: 'visits.form.startDate',
          name: 'start',
          kind: 'time',
          // A new start can leave the old end behind, so the end is worked out again in the same
          // change. The end field applies the same rule to its own edits.
          also: ({ start, end }) => ({ end: endAfter(start, end) }),
        },
        {
          label: 'visits.form.endDate',
          name: 'end',
          kind: 'time',
          also: ({ start, end }) => ({ end: endAfter(start, end) }),
        },
        { label: 'visits.form.location', name: 'location' },
        { label: 'visits.form.description', name: 'description' },
        {
          label: 'visits.form.campaign',
          name: 'campaign_visit_id',
          choices: () => this.campaignVisits(),
          shown: () => this.campaignVisits().length > 0,
        },
        {
          label: 'visits.form.campaign',
          name: 'campaign_visit_id',
          locked: true,
          text: () => this.texts.instant('visits.form.message.accountNotTargeted') as string,
          // The opposite of the condition on the field above, which has the same name and label,
          // so at most one of the two is visible. This one needs a target account; the other needs
          // entries to choose from.
          shown: () => !!this.targeted() && !this.campaignVisits().length,
        },
        {
          label: 'visits.form.activityTypes',
          name: 'activity_type_ids',
          choices: () => this.activityTypes(),
          several: true,
        },
      ],
    },
  ];

  async ngOnInit(): Promise<void> {
    const [id, campaignId] = [this.accountId(), this.campaignId()];
    // With no account there is nothing to read, and origin does not wait for one either.
    if (!id) return;
    // The two reads do not depend on each other, so they run side by side. Without a campaign the
    // second is just an empty list.
    const [account, campaigns] = await Promise.all([
      this.accounts.findOneLocalP({ id }),
      campaignId ? this.campaignService.getActiveCampaignsByAccount(id) : [],
    ]);
    // A campaign that is not among the active ones of this account is not found, and then no
    // visits count as planned.
    const campaign = campaigns.find(({ campaign_id }) => campaign_id === campaignId);
    // Both signals are set after the reads with no wait between them, the account last: its
    // arrival lets origin return a key, and by then the planned visits are in place.
    this.planned.set(campaign?.visits.map((visit) => visit.id) ?? []);
    this.given.set(account);
  }

  private firstValues(): NewVisit {
    const account = this.given();
    // A given start may carry an offset, so it goes through an instant to reach the same stored
    // form as the opening time.
    const start = this.start()
      ? DateTimeHelper.toSqlDateTimeString(DateTimeHelper.toInstant(this.start()!))
      : this.opened;
    const name = account?.account_full_name ?? '';
    const planned = this.planned();
    // A visit is proposed only when the campaign plans exactly one; with none or several the key
    // is left out and the user has to choose. The address is proposed only along with a campaign,
    // otherwise the location starts empty.
    return {
      subject: name,
      account_name: name,
      account_id: this.accountId() ?? null,
      start,
      end: anHourAfter(start),
      location: (this.campaignId() && account?.primary_address) || '',
      description: '',
      ...(planned.length === 1 && { campaign_visit_id: planned[0] }),
      activity_type_ids: '[]',
    };
  }

  /** Its name and address replace what was typed; where it has no address, the location stays. */
  private async pickAccount(pickers: PickerService): Promise<object | undefined> {
    const chosen = await pickers.open(AccountSelectListModal);
    // Closing the picker without a choice changes nothing in the record.
    if (!chosen) return undefined;
    const account = chosen.account_id ? await this.accounts.getAccountById(chosen.account_id) : null;
    // The planned visit is cleared because it belonged to a campaign of the previous account.
    // Setting isPicked makes the campaigns follow the new account, even where no campaign was
    // given.
    return {
      isPicked: true,
      account_name: chosen.account_name,
      account_id: chosen.account_id,
      campaign_visit_id: null,
      ...(account && { subject: account.account_full_name }),
      ...(account?.primary_address && { location: account.primary_address }),
    };
  }

  /** Nothing until the account that the visit begins with has been read. */
  private origin(): string | undefined {
    // The key joins both ids, as in "5 2" for account 5 and campaign 2, so another account or
    // campaign gets another key.
    const id = this.accountId();
    return !id || this.given() ? `${id} ${this.campaignId()}` : undefined;
  }

  /**
   * The description is sent as body and the activity types as a list, so both are taken out of the
   * rest, together with the two fields that serve only the form.
   */
  private async create({
    description,
    activity_type_ids,
    account_name: _,
    isPicked: __,
    ...visit
  }: NewVisit): Promise<void> {
    // The connection may have gone since the form was opened. Returning here keeps the form open
    // with what was typed.
    if (!this.appState.state.hasInternetConnection) {
      this.utility.presentI18nToast({ key: 'visits.message.network.noConnection', color: 'warning' });
      return;
    }
    // The id is written into the form before anything is sent, so it is still there when the
    // request fails. The local visit keeps its old value: on a first try visit.uuid is undefined,
    // on a repeated one it is set.
    const { uuid = crypto.randomUUID() } = visit;
    this.form.change('uuid', uuid);
    const loading = await this.utility.presentI18nLoadingP('visits.form.message.createNewVisit');
    try {
      // The uuid must come after the spread visit, which has none on the first try.
      const record = {
        ...visit,
        uuid,
        owner_id: this.me.user()?.id,
        body: description,
        activity_type_ids: valueList(activity_type_ids),
      };
      // The second argument is true when an earlier try already had this uuid, false on the first.
      await this.visits.createRemoteVisit(record, !!visit.uuid);
      this.utility.presentI18nToast({ key: 'visits.message.info.savedSucceed', color: 'success', ends: [this] });
      // With account 5 given and visit 7 planned, choosing 7 gives false and choosing nothing
      // gives true. For another account it is false whatever was chosen. Undefined is turned into
      // null, so both forms of no choice compare alike.
      const isWithoutLink =
        visit.account_id === this.accountId() && !this.planned().includes(visit.campaign_visit_id ?? null);
      this.close({ createSucceed: true, isWithoutLink });
    } catch (error) {
      await this.utility.handleError(error, 'create-visit-remote', 'message.error.api', this);
    } finally {
      // Runs after success and after a handled error alike, so the loading indicator does not stay
      // over the form.
      loading.dismiss();
    }
  }
}
