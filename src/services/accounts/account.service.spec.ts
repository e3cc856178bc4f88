import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { record } from '../../../testing/records';
import { clock } from '../../core/clock';
import { DateTimeHelper } from '../../core/date-time-helper';
import { DatabaseService } from '../../database/database.service';
import { AccountStatus } from '../../database/entities/accounts/account';
import { LocalTable } from '../../database/local-table';
import { entityClassOf } from '../../database/tables';
import { AccountContactService } from '../contacts/account-contact.service';
import { modelType } from '../system/model-type';
import { AccountService } from './account.service';
import { MyAccountsService } from './my-accounts.service';

const REP_SFA = 1013;
const SENT = { created_at: '2024-01-01 00:00:00', updated_at: '2024-01-01 00:00:00', synced_at: '2024-01-01 00:00:00' };

let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(async () => {
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('rep.sfa');
});
afterEach(async () => {
  vi.restoreAllMocks();
  DateTimeHelper.setDefaultTimezone(null);
  await device.end();
});

const table = (name: string) => new LocalTable(app.get(DatabaseService), entityClassOf(name), name);
const store = (name: string, rows: Record<string, unknown>[]) =>
  table(name).save(rows.map((row, i) => record(name, { uuid: `${name}-${row['id'] ?? i}`, ...SENT, ...row })));
const ids = (rows: { id: number | null }[]) => rows.map(({ id }) => id).sort();

it('brings the last visit and order of an account with it, and its main address', async () => {
  const { data } = backend;
  const { id: account_id } = data.insert('accounts', record('accounts', { name: 'Painter', owner_id: REP_SFA }));
  const address = { account_id, main_address: 1, address: 'Dam 1, Amsterdam', lat: '52.37', lon: '4.89' };
  data.insert('addresses', record('addresses', address));
  const visit = data.insert('visits', record('visits', { account_id, status_id: 350003 }));
  data.insert('visits', record('visits', { account_id, status_id: 350001 }));
  const event = { eventable_type: modelType('Visit'), eventable_id: visit.id, subject: 'Spring promotion' };
  data.insert('calendar_events', record('calendar_events', event));
  const order = data.insert('direct_orders', record('direct_orders', { account_id, order_date: '2024-05-01' }));

  await app.get(MyAccountsService).synchronizeOneWayP();

  expect(await table('accounts').find({})).toMatchObject([
    { name: 'Painter', primary_address: 'Dam 1, Amsterdam', primary_address_lat: '52.37', primary_address_lon: '4.89' },
  ]);
  expect(await table('visits').find({})).toMatchObject([{ uuid: visit.uuid }]);
  expect(await table('calendar_events').find({})).toMatchObject([
    { subject: 'Spring promotion', eventable_uuid: visit.uuid },
  ]);
  expect(await table('direct_orders').find({})).toMatchObject([{ uuid: order.uuid }]);
});

it('hears that an account was closed, and takes in none that was closed before it came', async () => {
  const accounts = app.get(AccountService);
  const [here, later] = [1, 2].map(() => record('accounts', { owner_id: REP_SFA, status_id: 110001 }));
  const { uuid } = backend.data.insert('accounts', here);
  await accounts.synchronizeOneWayP();
  backend.data.change('accounts', uuid, { status_id: AccountStatus.CLOSED });
  backend.data.insert('accounts', { ...later, status_id: AccountStatus.CLOSED });
  await accounts.synchronizeOneWayP();
  expect(await accounts.findLocalP()).toMatchObject([{ uuid, status_id: AccountStatus.CLOSED }]);
});

it('takes addresses and contacts away with their account, apart from edits that were not sent', async () => {
  const accounts = app.get(AccountService);
  const unsent = { updated_at: '2024-01-02 00:00:00' };
  for (const gone of ['deleted here', 'removed there']) {
    await store('accounts', [{ id: 1 }, { id: 2 }]);
    await store('addresses', [
      { id: 11, account_id: 1 },
      { id: 12, account_id: 1, ...unsent },
      { id: 13, account_id: 2 },
    ]);
    await store('contacts', [
      { id: 21, account_id: 1 },
      { id: 22, account_id: 1, ...unsent },
      { id: 23, account_id: 2 },
    ]);
    if (gone === 'deleted here') await accounts.deleteLocalP((await accounts.getAccountById(1))!);
    else {
      // The back end still has the second one.
      backend.data.load('accounts', [{ uuid: 'accounts-2', id: 2, ...SENT }]);
      await accounts.removeRemoteDeletedLocalData();
    }
    expect(ids((await table('accounts').find({ deleted_at: null })) as never), gone).toEqual([2]);
    expect(ids((await table('addresses').find({ deleted_at: null })) as never), gone).toEqual([12, 13]);
    expect(ids((await table('contacts').find({ deleted_at: null })) as never), gone).toEqual([22, 23]);
  }
});

describe('accounts without recent orders', () => {
  const customer = { type_id: 90001, is_prospect: 0 };

  it('go by the last order that stands, in whole days of the user', async () => {
    vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 20, 15));
    DateTimeHelper.setDefaultTimezone('Europe/Amsterdam');
    const orders: [number, object][] = [
      [1, { submitted_at: '2024-05-11 22:00:00' }],
      [2, { submitted_at: '2024-05-11 22:00:01' }],
      [3, { submitted_at: '2024-04-20 22:00:00' }],
      // Not submitted: counts from its creation.
      [4, { created_at: '2024-04-01 00:00:00' }],
      [5, { submitted_at: '2024-04-01 00:00:00' }],
      [5, { submitted_at: '2024-05-19 00:00:00' }],
      [6, { submitted_at: '2024-04-01 00:00:00' }],
      [6, { submitted_at: '2024-05-19 00:00:00', deleted_at: '2024-05-19 01:00:00' }],
      [6, { submitted_at: '2024-05-19 00:00:00', sent_cancellation_at: '2024-05-19 01:00:00' }],
      [7, { submitted_at: '2024-04-01 00:00:00', sent_cancellation_at: '2024-04-02 01:00:00' }],
      [8, { submitted_at: '2024-04-01 00:00:00' }],
      [9, { submitted_at: '2024-04-01 00:00:00' }],
    ];
    await store('accounts', [
      ...[1, 2, 3, 4, 5, 6, 7].map((id) => ({ id, ...customer })),
      { id: 8, ...customer, is_prospect: 1 },
      { id: 9, ...customer, type_id: 90003 },
    ]);
    await store(
      'direct_orders',
      orders.map(([account_id, order]) => ({ account_id, ...order })),
    );
    const accounts = app.get(AccountService);
    expect(ids(await accounts.getAccountsWithNoOrdersLastWeek())).toEqual([1, 3, 4, 6]);
    expect(ids(await accounts.getAccountsWithNoOrdersLastMonth())).toEqual([3, 4, 6]);
  });

  it('have no order at all, not even one that was not sent yet', async () => {
    await store(
      'accounts',
      [1, 2, 3].map((id) => ({ id, ...customer })),
    );
    await store('direct_orders', [
      { account_id: 1, id: 7 },
      { account_id: 2, id: null },
    ]);
    expect(ids(await app.get(AccountService).getAccountsWithNoOrders())).toEqual([3]);
  });
});

it('counts planned and fully planned accounts of an owner, without what is deleted', async () => {
  const deleted_at = '2024-05-01 00:00:00';
  const own = { owner_id: REP_SFA, is_prospect: 0, engagement_target: 2 };
  await store('accounts', [
    { id: 1, ...own },
    { id: 2, ...own },
    { id: 3, ...own, is_prospect: 1 },
    { id: 4, ...own, engagement_target: 0 },
    { id: 5, ...own, deleted_at },
    { id: 6, ...own, owner_id: 7 },
    { id: 7, ...own, engagement_target: null },
  ]);
  const visits = [1, 1, 2, 3, 3, 4, 5, 5, 6, 6].map((account_id) => ({ account_id, visit_plan_uuid: 'plan' }));
  const others = [
    { account_id: 2, visit_plan_uuid: 'plan', deleted_at },
    { account_id: 2, visit_plan_uuid: 'other' },
  ];
  await store('visits', [...visits, ...others]);
  const accounts = app.get(AccountService);
  expect(await accounts.getPlannedAccounts('plan', REP_SFA)).toBe(4);
  expect(await accounts.getFullyPlannedAccounts('plan', REP_SFA)).toBe(1);
  expect(await accounts.getEngagementTarget()).toBe(6);
  expect(await accounts.getEngagementTarget(99)).toBe(0);
});

it('reads the contacts of an account with the texts of their lists', async () => {
  await store('std_list_items', [{ id: 7, uuid: '7', type: 'SelectionAccountStatus', value: 'Active' }]);
  await store('accounts', [{ id: 1, status_id: 7, name: 'Painter' }]);
  await store('contacts', [
    { id: 1, account_id: 1, status_id: 7, owner_id: REP_SFA },
    { id: 2, account_id: 1, deleted_at: '2024-05-01 00:00:00' },
    { id: 3, account_id: 2 },
  ]);
  expect(await app.get(AccountContactService).findLocalAccountContacts(1)).toMatchObject([
    { id: 1, status_value: 'Active', account_name: 'Painter' },
  ]);
});
