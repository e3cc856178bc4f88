import type { Campaign } from '../../database/entities/campaigns/campaign';
import type { User } from '../../database/entities/users/user';

const option = <Name extends string>(name: Name) => `advancedFilterTALU.showAccountFilter.option.${name}` as const;

/** Whose accounts a list shows. Each value is the translation key of its name. */
export const AccountScope = {
  MINE: option('myAccounts'),
  TEAM_MEMBER: option('teammemberAccounts'),
  TEAM: option('teamAccounts'),
  USER: option('user'),
} as const;
export type AccountScope = (typeof AccountScope)[keyof typeof AccountScope];

/** How long ago the last order of an account was, at least. */
export const TimeSinceLastOrder = {
  ANY: '',
  ONE_WEEK: 'advancedFilterTALU.timeSinceLastOrder.option.oneWeek',
  FOUR_WEEKS: 'advancedFilterTALU.timeSinceLastOrder.option.fourWeek',
} as const;
export type TimeSinceLastOrder = (typeof TimeSinceLastOrder)[keyof typeof TimeSinceLastOrder];

/** What a user narrows a list of accounts to. */
export interface AccountsFilter {
  showAccounts: AccountScope;
  /** The owners, where the accounts of users are shown. */
  selectedUsers: User[];
  /** These and the next three find an account by any of them: one that fits is enough. */
  selectedCampaigns: Campaign[];
  city: string;
  route: string;
  postalCode: string;
  timeSinceLastOrder: TimeSinceLastOrder;
  localSegmentationThreeIds: number[];
  engagementTargetValues: number[];
}

/** What it narrows a list to, as texts or translation keys. Ids and numbers say nothing by themselves. */
export function choicesIn(filter: AccountsFilter): string[] {
  const { showAccounts, selectedUsers, selectedCampaigns, localSegmentationThreeIds, engagementTargetValues } = filter;
  const owners = showAccounts === AccountScope.USER ? selectedUsers.map(({ fullname }) => fullname) : [];
  const scope = showAccounts === AccountScope.MINE ? [] : [showAccounts];
  return [
    ...(owners.length ? owners : scope),
    ...(localSegmentationThreeIds.length ? ['advancedFilterTALU.specifierLocalSegmentationThree'] : []),
    ...(engagementTargetValues.length ? ['advancedFilterTALU.engagementTarget'] : []),
    ...[filter.city, filter.route, filter.postalCode].filter(Boolean),
    ...selectedCampaigns.map(({ name }) => name ?? ''),
    ...[filter.timeSinceLastOrder].filter(Boolean),
  ];
}

export const MY_ACCOUNTS: AccountsFilter = {
  showAccounts: AccountScope.MINE,
  selectedUsers: [],
  selectedCampaigns: [],
  city: '',
  route: '',
  postalCode: '',
  timeSinceLastOrder: TimeSinceLastOrder.ANY,
  localSegmentationThreeIds: [],
  engagementTargetValues: [],
};
