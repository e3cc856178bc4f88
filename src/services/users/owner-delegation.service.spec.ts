import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { record } from '../../../testing/records';
import { clock } from '../../core/clock';
import { DateTimeHelper } from '../../core/date-time-helper';
import { DatabaseService } from '../../database/database.service';
import { LocalTable } from '../../database/local-table';
import { entityClassOf } from '../../database/tables';
import { AccountOwnerDelegationService } from '../accounts/account-owner-delegation.service';
import { AddressService } from '../accounts/address.service';
import { MyAccountsService } from '../accounts/my-accounts.service';
import { OwnerDelegationService } from './owner-delegation.service';

const USER = 1013;
const deleted_at = '2024-05-01 00:00:00';

let device: Device;
let app: Injector;

beforeEach(async () => {
  // For the user it is the 21st already.
  vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 20, 23));
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('rep.sfa');
  DateTimeHelper.setDefaultTimezone('Europe/Budapest');
  await store('accounts', [
    { id: 1, owner_id: 51, sap_id: 'A' },
    { id: 2, owner_id: 52, sap_id: 'B' },
    { id: 3, owner_id: USER, sap_id: 'C' },
    { id: 4, owner_id: 54, sap_id: 'D', deleted_at },
    { id: 5, owner_id: 55, sap_id: '' },
  ]);
});
afterEach(async () => {
  vi.restoreAllMocks();
  DateTimeHelper.setDefaultTimezone(null);
  await device.end();
});

const store = (name: string, rows: Record<string, unknown>[]) =>
  new LocalTable(app.get(DatabaseService), entityClassOf(name), name).save(rows.map((row) => record(name, row)));

const running = { start_date: '2024-05-21', end_date: '2024-05-21' };
const all = { id: 9, all_accounts: 1, ...running };
const some = { id: 8, all_accounts: 0, source_user_id: 51, ...running };
const named = { owner_delegation_id: 8, account_id: 1 };

it.each<[string, object[], object[], number | null]>([
  ['nobody delegates', [], [], null],
  ['the account is delegated', [some], [named], 51],
  ['another account is delegated', [some], [{ ...named, account_id: 2 }], null],
  ['the account is no longer part of it', [some], [{ ...named, deleted_at }], null],
  ['the delegation was withdrawn', [{ ...some, deleted_at }], [named], null],
  ['it ended yesterday', [{ ...some, start_date: '2024-05-01', end_date: '2024-05-20' }], [named], null],
  ['it starts tomorrow', [{ ...some, start_date: '2024-05-22', end_date: '2024-05-30' }], [named], null],
  ['it has no start', [{ ...some, start_date: '' }], [named], null],
  ['the owner delegates everything', [{ ...all, source_user_id: 51 }], [], 51],
  ['the owner of a related account delegates everything', [{ ...all, source_user_id: 52 }], [], 52],
  ['a stranger delegates everything', [{ ...all, source_user_id: 59 }], [], null],
  [
    'both owners delegate everything',
    [
      { ...all, id: 6, source_user_id: 52 },
      { ...all, id: 7, source_user_id: 51 },
    ],
    [],
    51,
  ],
  ['the account itself comes first', [{ ...all, id: 7, source_user_id: 52 }, some], [named], 51],
])('when %s, the user acts for the right one', async (_case, delegations, accounts, owner) => {
  await store('account_relationships', [{ account_id: 1, rel_account_id: 2, relationship_type_id: 7 }]);
  await store('owner_delegations', delegations as Record<string, unknown>[]);
  await store('account_owner_delegation', accounts as Record<string, unknown>[]);
  expect(await app.get(OwnerDelegationService).checkIfAccountIsDelegated(1)).toBe(owner);
});

it('forgets the accounts of a delegation that was withdrawn, even if it was the last one', async () => {
  const synced_at = '2024-05-21 00:00:00';
  await store('owner_delegations', [{ ...some, synced_at }]);
  await store('account_owner_delegation', [{ ...named, synced_at }]);
  for (const service of [app.get(OwnerDelegationService), app.get(AccountOwnerDelegationService)]) {
    await service.synchronizeOneWayP();
    expect(await service.countWhereP()).toBe(0);
  }
});

it('lists each user once who delegates today', async () => {
  const others = [
    { ...all, source_user_id: 53, deleted_at },
    { ...all, source_user_id: 54, end_date: '2024-05-20', start_date: '' },
  ];
  await store('owner_delegations', [some, { ...all, source_user_id: 51 }, { ...all, source_user_id: 52 }, ...others]);
  expect((await app.get(MyAccountsService).getAllDelegatedAccountsOwnerIds()).sort()).toEqual([51, 52]);
});

it('ships to the addresses of ship-to accounts, and to the main one only for who acts for the owner', async () => {
  await store('relationship_types', [
    { id: 1, name: 'SH SHIP TO' },
    { id: 2, name: 'PA PARTNER' },
    { id: 3, name: 'SH SHIP TO', deleted_at },
  ]);
  const related = (rel_account_id: number, relationship_type_id: number, more = {}) =>
    [1, 3].map((account_id) => ({ account_id, rel_account_id, relationship_type_id, ...more }));
  await store('account_relationships', [
    ...[...related(2, 1), ...related(2, 1), ...related(4, 1), ...related(5, 1)],
    ...[...related(3, 2), ...related(3, 3), ...related(3, 1, { deleted_at })],
  ]);
  await store('addresses', [
    { id: 11, account_id: 1, main_address: 1, address: 'Main' },
    { id: 12, account_id: 1, main_address: 0, address: 'Second' },
    { id: 21, account_id: 2, main_address: 1, address: 'Yard' },
    { id: 22, account_id: 2, main_address: 0, address: 'Depot' },
    { id: 23, account_id: 2, main_address: 0, address: 'Old', deleted_at },
    { id: 31, account_id: 3, main_address: 1, address: 'Home' },
    { id: 41, account_id: 4, main_address: 1 },
    { id: 51, account_id: 5, main_address: 1 },
  ]);
  const addresses = app.get(AddressService);
  const shipTo = async (accountId: number, sapId?: string) =>
    (await addresses.getShipToAddresses({ accountId, sapId })).map(({ address }) => address);

  expect(await shipTo(1)).toEqual(['Depot', 'Yard']);
  expect(await shipTo(3, 'C')).toEqual(['Depot', 'Home', 'Yard']);
  expect(await shipTo(1, 'B')).toEqual([]);
  await store('owner_delegations', [{ ...all, source_user_id: 51 }]);
  expect(await shipTo(1)).toEqual(['Depot', 'Main', 'Yard']);
});
