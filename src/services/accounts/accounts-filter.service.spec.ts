import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { record } from '../../../testing/records';
import { clock } from '../../core/clock';
import { DateTimeHelper } from '../../core/date-time-helper';
import { DatabaseService } from '../../database/database.service';
import { Campaign } from '../../database/entities/campaigns/campaign';
import { User } from '../../database/entities/users/user';
import { LocalTable } from '../../database/local-table';
import { entityClassOf } from '../../database/tables';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { Permission } from '../../session/permission';
import { modelType } from '../system/model-type';
import { AccountService } from './account.service';
import { AccountScope, MY_ACCOUNTS, TimeSinceLastOrder, type AccountsFilter } from './accounts-filter';
import { AccountsFilterService } from './accounts-filter.service';

const ME = 1;
const REPORT = 2;
const COLLEAGUE = 3;
const STORE = 10130046;
const SHIP_TO = 10130015;

let device: Device;
let app: Injector;

beforeEach(async () => {
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('rep.sfa');
  await logIn();
  vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 21, 2, 30));
  DateTimeHelper.setDefaultTimezone('America/New_York');
});
afterEach(async () => {
  vi.restoreAllMocks();
  DateTimeHelper.setDefaultTimezone(null);
  await device.end();
});

const logIn = (...permissions: string[]) =>
  app.get(AuthenticatedUserService).setAuthenticatedUserP(new User({ id: ME, permissions: { data: permissions } }));

const store = (name: string, rows: Record<string, unknown>[]) =>
  new LocalTable(app.get(DatabaseService), entityClassOf(name), name).save(
    rows.map((row, i) => record(name, { uuid: `${name}-${i}`, ...row })),
  );
const accounts = (rows: Record<string, unknown>[]) =>
  store(
    'accounts',
    rows.map((row, i) => ({ id: i + 1, owner_id: ME, ocf_account_type_3_id: STORE, is_prospect: 0, ...row })),
  );

async function found(filter: Partial<AccountsFilter> = {}): Promise<number[]> {
  const rules = await app.get(AccountsFilterService).rules({ ...MY_ACCOUNTS, ...filter });
  const rows = await app.get(AccountService).findLocalWhereP({ condition: 'AND', rules });
  return rows.map(({ id }) => id!).sort();
}
const ofUsers = (...ids: number[]) => ({
  showAccounts: AccountScope.USER,
  selectedUsers: ids.map((id) => new User({ id })),
});

it('finds the accounts of each scope', async () => {
  await accounts([{}, { owner_id: REPORT }, { owner_id: COLLEAGUE }, { owner_id: 4 }, { owner_id: 4 }]);
  await store('users', [
    { id: REPORT, manager_id: ME },
    { id: COLLEAGUE, manager_id: REPORT },
  ]);
  await store('teammembers', [
    { teammember_id: ME, teammember_type: modelType('User'), targetable_id: 4, targetable_type: modelType('Account') },
  ]);
  await store('account_teammembers', [
    { user_id: ME, account_id: 5 },
    { user_id: REPORT, account_id: 1 },
  ]);
  expect(await found()).toEqual([1]);
  expect(await found({ showAccounts: AccountScope.TEAM })).toEqual([2]);
  expect(await found({ showAccounts: AccountScope.TEAM_MEMBER })).toEqual([4, 5]);
  expect(await found(ofUsers(REPORT, COLLEAGUE))).toEqual([2, 3]);
  expect(await found(ofUsers())).toEqual([]);
});

it('shows customers in place of ship-to accounts, those of a colleague only as far as they are delegated today', async () => {
  const customer = { owner_id: 9 };
  const shipTo = { ocf_account_type_3_id: SHIP_TO };
  await accounts([
    ...[customer, customer, customer, customer],
    ...[shipTo, { ...shipTo, owner_id: REPORT }, { ...shipTo, owner_id: REPORT }, { ...shipTo, owner_id: COLLEAGUE }],
    ...[{}, { ocf_account_type_3_id: 0 }, { ocf_account_type_3_id: null }],
  ]);
  await store('relationship_types', [{ id: 1, name: 'SH SHIP TO' }]);
  await store(
    'account_relationships',
    [1, 2, 3, 4].map((id) => ({ account_id: id, rel_account_id: id + 4, relationship_type_id: 1 })),
  );
  const delegation = { target_user_id: ME, start_date: '2024-05-01', end_date: '2024-05-20' };
  await store('owner_delegations', [
    { ...delegation, id: 1, source_user_id: REPORT, all_accounts: 0 },
    { ...delegation, id: 2, source_user_id: COLLEAGUE, all_accounts: 1 },
  ]);
  await store('account_owner_delegation', [{ owner_delegation_id: 1, account_id: 6 }]);

  expect(await found()).toEqual([10, 11, 5, 9]);
  await logIn(Permission.USE_SHIP_TO_ACCOUNTS_PELLIX_SFA_APP);
  expect(await found()).toEqual([1, 9]);
  // Here it is still the last day of the delegations, though not in UTC.
  expect(await found(ofUsers(REPORT))).toEqual([2]);
  expect(await found(ofUsers(REPORT, COLLEAGUE))).toEqual([2, 4]);
  vi.mocked(clock.now).mockReturnValue(Date.UTC(2024, 4, 21, 12));
  expect(await found(ofUsers(REPORT, COLLEAGUE))).toEqual([]);
});

it('takes an account that one of the places or campaigns finds, and all other conditions together', async () => {
  await accounts([
    { route: 'North' },
    { engagement_target: 2 },
    { engagement_target: 0 },
    { engagement_target: null },
    { specifier_local_segmentation_three_id: 940004, engagement_target: 2 },
  ]);
  await store('addresses', [
    { account_id: 2, main_address: 1, city: 'Leiden', postalcode: '2312 AB' },
    { account_id: 3, main_address: 0, city: 'Leiden', postalcode: '2312 AB' },
  ]);
  await store('campaign_targets', [
    { campaign_id: 1, targetable_id: 3 },
    { campaign_id: 2, targetable_id: 3 },
    { campaign_id: 2, targetable_id: 4, deleted_at: '2024-05-01 00:00:00' },
  ]);
  const selectedCampaigns = [1, 2].map((id) => new Campaign({ id }));

  expect(await found({ city: 'leid', route: 'or' })).toEqual([1, 2]);
  expect(await found({ postalCode: '2312', selectedCampaigns })).toEqual([2, 3]);
  expect(await found({ engagementTargetValues: [0] })).toEqual([1, 3, 4]);
  expect(await found({ engagementTargetValues: [2], localSegmentationThreeIds: [940004] })).toEqual([5]);
  expect(await app.get(AccountsFilterService).largestEngagementTarget()).toBe(2);
});

it('finds accounts without a recent order, and those that never ordered', async () => {
  await accounts([{ type_id: 90001 }, { type_id: 90001 }, { type_id: 90001 }, { type_id: 90001, is_prospect: 1 }]);
  await store('direct_orders', [
    { account_id: 1, submitted_at: '2024-05-10 12:00:00' },
    { account_id: 2, submitted_at: '2024-05-18 12:00:00' },
  ]);
  expect(await found({ timeSinceLastOrder: TimeSinceLastOrder.ONE_WEEK })).toEqual([1, 3]);
  expect(await found({ timeSinceLastOrder: TimeSinceLastOrder.FOUR_WEEKS })).toEqual([3]);
});
