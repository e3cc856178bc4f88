/*
 * Drives the page class without rendering it, on a device with an empty test backend and a
 * logged-in user. Filters are set the way the page gets them: the mocked picker resolves to a
 * filter, and openAdvancedFilters takes it over. The tests then read what the page derives from
 * it: whether last orders are shown, which filter names are in force and which text stands in an
 * empty list.
 */
import { runInInjectionContext } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { User } from '../../../../database/entities/users/user';
import { AccountScope, MY_ACCOUNTS, type AccountsFilter } from '../../../../services/accounts/accounts-filter';
import { AuthService } from '../../../../session/auth.service';
import type { AccountsFilterList } from '../../../../shared/accounts/accounts-filter-list';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { MyAccountsPage } from './my-accounts.page';

/**
 * One mock serves all the tests, so a test sets the answer it needs before it opens the filters.
 */
const pickers = { open: vi.fn() };
let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }), [{ provide: PickerService, useValue: pickers }]);
});
afterEach(() => device.end());

it('tells of the last orders again when the accounts are no longer those of a colleague', async () => {
  const app = await device.logIn('rep.sfa');
  // lastOrder also asks what the user may do, so the current user has to be loaded before the page
  // is questioned.
  await app.get(AuthService).loadCurrentUser();
  // The members are protected for the template; the cast describes just those that the test
  // reaches for.
  const page = runInInjectionContext(app, () => new MyAccountsPage()) as unknown as {
    accounts: AccountsFilterList;
    lastOrder(account: object): object | undefined;
  };
  // Applies a filter and returns what the page then shows for one fixed account. That account is
  // no prospect and has a last order, so only the scope differs between the two calls.
  const shownWith = async (filter: Partial<AccountsFilter>) => {
    pickers.open.mockResolvedValue({ ...MY_ACCOUNTS, selectedUsers: [new User({ id: 5 })], ...filter });
    await page.accounts.openAdvancedFilters();
    return page.lastOrder({ is_prospect: 0, lastOrder: { day: 'accountList.never' } });
  };
  expect(await shownWith({ showAccounts: AccountScope.USER })).toBeUndefined();
  expect(await shownWith({ showAccounts: AccountScope.MINE })).toBeDefined();
});

it('names the filter in force, and asks for a user where none was chosen', async () => {
  const app = await device.logIn('rep.sfa');
  const { accounts } = runInInjectionContext(app, () => new MyAccountsPage()) as unknown as {
    accounts: AccountsFilterList;
  };
  // Before any filter is chosen, nothing is named and the general text for an empty list applies.
  expect([accounts.inForce(), accounts.empty()]).toEqual([[], 'accounts.message.info.noAccounts']);

  // The scope of a colleague without a colleague: the scope itself is named, and the empty list
  // asks for a user.
  const filter = { ...MY_ACCOUNTS, showAccounts: AccountScope.USER };
  pickers.open.mockResolvedValue(filter);
  await accounts.openAdvancedFilters();
  expect([accounts.inForce(), accounts.empty()]).toEqual([[AccountScope.USER], 'accounts.message.info.chooseUser']);
  await accounts.list.search('Győr');
  // Searching in this state must settle as empty rather than fail or keep loading.
  expect(accounts.list.state()).toBe('empty');

  // Once a user is chosen, his name takes the place of the scope. The engagement target is named
  // by its label and not by its value 2, the city by what was entered, and the order of the names
  // is part of the check.
  const selectedUsers = [new User({ id: 5, fullname: 'Réka Antal' })];
  pickers.open.mockResolvedValue({ ...filter, selectedUsers, city: 'Győr', engagementTargetValues: [2] });
  await accounts.openAdvancedFilters();
  const names = ['Réka Antal', 'advancedFilterTALU.engagementTarget', 'Győr'];
  expect([accounts.inForce(), accounts.empty()]).toEqual([names, 'accounts.message.info.noAccounts']);
});
