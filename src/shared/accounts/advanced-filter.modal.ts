import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import type { Campaign } from '../../database/entities/campaigns/campaign';
import type { User } from '../../database/entities/users/user';
import {
  AccountScope,
  MY_ACCOUNTS,
  TimeSinceLastOrder,
  type AccountsFilter,
} from '../../services/accounts/accounts-filter';
import { AccountsFilterService } from '../../services/accounts/accounts-filter.service';
import { MyAccountsService } from '../../services/accounts/my-accounts.service';
import { StandardListService } from '../../services/system/standard-list.service';
import { CurrentUser } from '../../session/current-user';
import { Permission } from '../../session/permission';
import { liveRead } from '../lists/live-read';
import { editedCopy } from '../pages/edited-copy';
import { valueList } from '../pages/field-value';
import { RecordCardsComponent } from '../pages/record-cards.component';
import type { RecordCard } from '../pages/record-field';
import { ChosenRowsComponent } from '../pickers/chosen-rows.component';
import { closeOwnModal } from '../pickers/own-modal';
import { PickerService } from '../pickers/picker.service';
import { FormModalComponent } from '../ui/form-modal.component';
import { CampaignsFilterModal } from './campaigns-filter.modal';
import { UsersFilterModal } from './users-filter.modal';

/** The filter as its form edits it: several choices are a JSON list. */
type FilterForm = Omit<AccountsFilter, 'localSegmentationThreeIds' | 'engagementTargetValues'> & {
  localSegmentationThreeIds: string;
  engagementTargetValues: string;
};

const asForm = (filter: AccountsFilter): FilterForm => ({
  ...filter,
  localSegmentationThreeIds: JSON.stringify(filter.localSegmentationThreeIds),
  engagementTargetValues: JSON.stringify(filter.engagementTargetValues),
});
const asFilter = (form: FilterForm): AccountsFilter => ({
  ...form,
  localSegmentationThreeIds: valueList(form.localSegmentationThreeIds) as number[],
  engagementTargetValues: valueList(form.engagementTargetValues) as number[],
});
const named = (key: string) => ({ value: key, text: key });

/** Narrows a list of accounts. Gives a whole new filter. */
@Component({
  selector: 'app-advanced-filter',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChosenRowsComponent, FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal
    title="advancedFilterTALU.label"
    clearText="advancedFilterTALU.reset"
    saveText="common.buttons.ok"
    [form]="form"
    (closed)="close()"
  >
    <app-record-cards [editor]="form" [cards]="whose" />
    @if (form.record().showAccounts === USER) {
      <app-chosen-rows
        label="advancedFilterTALU.selectUser"
        [text]="fullname"
        [pick]="pickUsers"
        [rows]="form.record().selectedUsers"
        (rowsChange)="form.change('selectedUsers', $event)"
      />
    }
    <app-record-cards [editor]="form" [cards]="where" />
    <app-chosen-rows
      label="advancedFilterTALU.campaigns"
      [text]="campaignName"
      [pick]="pickCampaigns"
      [rows]="form.record().selectedCampaigns"
      (rowsChange)="form.change('selectedCampaigns', $event)"
    />
    <app-record-cards [editor]="form" [cards]="orders" />
  </app-form-modal>`,
})
export class AdvancedFilterModal {
  private readonly accounts = inject(MyAccountsService);
  private readonly filters = inject(AccountsFilterService);
  private readonly pickers = inject(PickerService);
  private readonly standardLists = inject(StandardListService);
  private readonly user = inject(CurrentUser);

  readonly filter = input<AccountsFilter>(MY_ACCOUNTS);
  readonly close = closeOwnModal<AccountsFilter>();

  protected readonly USER = AccountScope.USER;
  protected readonly form = editedCopy<FilterForm>({
    values: () => asForm(this.filter()),
    empty: () => asForm(MY_ACCOUNTS),
    save: (form) => this.close(asFilter(form)),
  });

  private readonly segments = liveRead({
    read: () => this.standardLists.findLocalStdListP('SelectionAccountLocalSegmentationThree'),
  });
  private readonly largestTarget = liveRead({ read: () => this.filters.largestEngagementTarget() });
  private readonly targets = computed(() =>
    Array.from({ length: (this.largestTarget.value() ?? 0) + 1 }, (_, value) => ({ value, text: String(value) })),
  );
  private readonly choosesSegments = () =>
    this.user.may(Permission.SHOW_LOCAL_SEGMENTATION_THREE_OPTIONS_ON_ACCOUNTS_ADVANCED_FILTERS_PELLIX_SFA_APP);

  protected readonly whose: RecordCard<FilterForm>[] = [
    {
      fields: [
        {
          label: 'advancedFilterTALU.showAccountFilter.label',
          name: 'showAccounts',
          choices: () => Object.values(AccountScope).map(named),
        },
        {
          label: 'advancedFilterTALU.specifierLocalSegmentationThree',
          name: 'localSegmentationThreeIds',
          several: true,
          shown: () => this.choosesSegments() && !!this.segments.value(),
          choices: () => (this.segments.value() ?? []).map(({ id, i18n_key }) => ({ value: id, text: i18n_key ?? '' })),
        },
        {
          label: 'advancedFilterTALU.engagementTarget',
          name: 'engagementTargetValues',
          several: true,
          shown: () => this.choosesSegments() && this.largestTarget.value() !== undefined,
          choices: () => this.targets(),
        },
      ],
    },
  ];
  protected readonly where: RecordCard<FilterForm>[] = [
    {
      fields: [
        { label: 'advancedFilterTALU.city', name: 'city' },
        { label: 'advancedFilterTALU.route', name: 'route' },
        { label: 'advancedFilterTALU.postalCode', name: 'postalCode' },
      ],
    },
  ];
  protected readonly orders: RecordCard<FilterForm>[] = [
    {
      permission: Permission.ORDERING_PELLIX_SFA_APP,
      fields: [
        {
          label: 'advancedFilterTALU.timeSinceLastOrder.label',
          name: 'timeSinceLastOrder',
          choices: () => [
            { value: TimeSinceLastOrder.ANY, text: 'advancedFilterTALU.timeSinceLastOrder.option.any' },
            ...[TimeSinceLastOrder.ONE_WEEK, TimeSinceLastOrder.FOUR_WEEKS].map(named),
          ],
        },
      ],
    },
  ];

  protected readonly fullname = ({ fullname }: User) => fullname;
  protected readonly campaignName = ({ name }: Campaign) => name;
  protected readonly pickUsers = async (chosen: User[]) =>
    this.pickers.open(UsersFilterModal, { chosen, userIds: await this.accounts.getAllDelegatedAccountsOwnerIds() });
  protected readonly pickCampaigns = (chosen: Campaign[]) => this.pickers.open(CampaignsFilterModal, { chosen });
}
