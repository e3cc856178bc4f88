import type { Injector, Type } from '@angular/core';
import { afterEach, expect, it } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { ReadyUser } from '../../dev-server/ready-users';
import type { Row } from '../../dev-server/table';
import { Device } from '../../testing/device';
import { record } from '../../testing/records';
import { DatabaseService } from '../database/database.service';
import { AccountShipToType, AccountStatus, AccountType3 } from '../database/entities/accounts/account';
import type { SyncableEntity } from '../database/entity';
import { TaskStatus } from '../database/entities/tasks/task';
import { AppInformation } from '../platform/app-information';
import type { BaseRemoteModelService } from '../sync/base-remote-model.service';
import { AccountAccountGroupService } from './accounts/account-account-group.service';
import { AccountGroupService } from './accounts/account-group.service';
import { AccountRelationshipService } from './accounts/account-relationship.service';
import { AccountStockHistoryService } from './visits/account-stock-history.service';
import { AccountTeammembersService } from './accounts/account-teammembers.service';
import { RelationshipTypeService } from './accounts/relationship-type.service';
import { AccountStoreService } from './accounts/account-store.service';
import { AccountService } from './accounts/account.service';
import { AddressService } from './accounts/address.service';
import { MyAddressesService } from './accounts/my-addresses.service';
import { MyAccountsService } from './accounts/my-accounts.service';
import { AccountOwnerDelegationService } from './accounts/account-owner-delegation.service';
import { OwnerDelegationService } from './users/owner-delegation.service';
import { AccountContactService } from './contacts/account-contact.service';
import { TeammemberService } from './accounts/teammember.service';
import { ProductService } from './products/product.service';
import { modelType } from './system/model-type';
import { TaskService } from './tasks/task.service';
import { MyUserService } from './users/my-user.service';
import { UserService } from './users/user.service';

type Service = Type<BaseRemoteModelService<SyncableEntity>>;

interface Case {
  type: Service;
  table: string;
  /** What a colleague changes on the back end. */
  change: Record<string, unknown>;
  isRead?: (row: Row) => boolean;
  username?: ReadyUser;
  /** Whose rows must be here first. */
  after?: Service;
}

const REP = 1004;
const REP_SFA = 1013;
const COUNTRY = 152;
const SLEEPING = [AccountStatus.DORMANT, AccountStatus.CLOSED, AccountStatus.REJECTED, AccountStatus.INACTIVE];

let backend: Backend;
let device: Device;
afterEach(() => device.end());

const owned = (row: Row) => row['owner_id'] === REP && !SLEEPING.includes(row['status_id'] as number);
const accountOf = (row: Row) => backend.data.table('accounts').where('id', row['account_id'])[0];
const ofAccounts = (row: Row) => owned(accountOf(row));
const has = (column: string, value: unknown) => (row: Row) => row[column] === value;
const isStore = has('ocf_account_type_3_id', AccountType3.SSO);
const isShipTo = has('ocf_account_type_3_id', AccountShipToType.SHIP_TO);

/** His own accounts, those that he works on in a team, and those delegated to him. */
const isMine = ({ id, owner_id }: Row) =>
  owner_id === REP_SFA ||
  backend.data.rows('account_teammembers').some((row) => row['account_id'] === id && row['user_id'] === REP_SFA) ||
  backend.data.table('account_owner_delegation').where('account_id', id).length > 0;

async function start(username: ReadyUser, after?: Service): Promise<Injector> {
  backend = createBackend({ scale: 0.1 });
  const version = async () => (username.endsWith('.sfa') ? 'sfa-4.2.0' : '4.2.0');
  device = new Device(backend, [{ provide: AppInformation, useValue: { version } }]);
  const app = await device.logIn(username);
  if (after) await app.get(after).synchronizeFirst(new Set());
  return app;
}

it.each<Case>([
  { type: AccountService, table: 'accounts', change: { name: 'New' }, isRead: owned },
  {
    type: AccountStoreService,
    table: 'accounts',
    change: { name: 'New' },
    isRead: (row) => isStore(row) && row['owner_id'] === REP,
  },
  {
    type: AccountContactService,
    table: 'contacts',
    change: { first_name: 'New' },
    isRead: ofAccounts,
    after: AccountService,
  },
  { type: AddressService, table: 'addresses', change: { city: 'New' }, isRead: ofAccounts, after: AccountService },
  {
    type: AccountStockHistoryService,
    table: 'account_stock_histories',
    change: { stock_level: 7 },
    isRead: ofAccounts,
    after: AccountService,
  },
  {
    type: AccountRelationshipService,
    table: 'account_relationships',
    change: { name: 'New' },
    isRead: (row) => ofAccounts(row) && !isShipTo(accountOf(row)),
    after: AccountService,
  },
  { type: RelationshipTypeService, table: 'relationship_types', change: { name: 'New' } },
  { type: AccountGroupService, table: 'account_groups', change: { name: 'New' } },
  { type: AccountAccountGroupService, table: 'account_account_groups', change: { remarks: 'New' } },
  { type: TeammemberService, table: 'teammembers', change: { access_id: 7 }, isRead: has('teammember_id', REP) },
  { type: UserService, table: 'users', change: { city: 'New' }, isRead: has('country_id', COUNTRY) },
  { type: MyUserService, table: 'users', change: { city: 'New' }, isRead: has('country_id', COUNTRY) },
  {
    type: AccountTeammembersService,
    table: 'account_teammembers',
    change: { access_id: 7 },
    isRead: has('user_id', REP_SFA),
    username: 'rep.sfa',
  },
  { type: MyAccountsService, table: 'accounts', change: { name: 'New' }, isRead: isMine, username: 'rep.sfa' },
  {
    type: MyAddressesService,
    table: 'addresses',
    change: { city: 'New' },
    isRead: (row) => isMine(accountOf(row)),
    username: 'rep.sfa',
  },
  { type: OwnerDelegationService, table: 'owner_delegations', change: { notes: 'New' }, username: 'rep.sfa' },
  {
    type: AccountOwnerDelegationService,
    table: 'account_owner_delegation',
    change: { account_id: 7 },
    username: 'rep.sfa',
    after: OwnerDelegationService,
  },
])('$type.name reads the rows of its user, then what changed and what is gone', async (given) => {
  const { type, table, change, isRead = () => true, username = 'rep.quorvane', after } = given;
  const app = await start(username, after);
  const service = app.get(type);
  const here = async () => {
    const rows = await app
      .get(DatabaseService)
      .rows({ sql: `SELECT uuid FROM ${table} WHERE deleted_at IS NULL ORDER BY uuid` });
    return rows.flat();
  };
  await service.synchronizeFirst(new Set());
  const there = backend.data.rows(table).filter(isRead);
  const uuids = there.map(({ uuid }) => uuid).sort();
  expect(there.length).toBeGreaterThan(1);
  expect(await here()).toEqual(uuids);

  const [changed, gone] = there;
  backend.data.change(table, changed.uuid, change);
  backend.data.remove(table, gone.uuid);
  await service.synchronizeOneWayP();
  expect(await service.getRepository().findOne({ uuid: changed.uuid })).toMatchObject(change);
  await service.removeRemoteDeletedLocalData();
  expect(await here()).toEqual(uuids.filter((uuid) => uuid !== gone.uuid));
});

it.each<{ type: Service; table: string; isNew: object; edit: object }>([
  { type: AccountContactService, table: 'contacts', isNew: { last_name: 'New' }, edit: { last_name: 'Edited' } },
  { type: AddressService, table: 'addresses', isNew: { type_id: 230020 }, edit: { city: 'Edited' } },
  {
    type: AccountStockHistoryService,
    table: 'account_stock_histories',
    isNew: { stock_level: 3 },
    edit: { stock_level: 4 },
  },
])('$type.name sends new and edited rows', async ({ type, table, isNew, edit }) => {
  const app = await start('rep.quorvane', AccountService);
  const service = app.get(type);
  await service.synchronizeP();
  const [{ uuid }] = await service.findLocalP();
  const [{ id: account_id }] = await app.get(AccountService).findLocalP();
  await service.upsertLocalP([{ uuid, ...edit }, record(table, { uuid: 'new', account_id, ...isNew })]);
  await service.synchronizeP();

  expect(backend.data.row(table, uuid)).toMatchObject(edit);
  expect(backend.data.row(table, 'new')).toMatchObject({ account_id, ...isNew });
  expect((await service.getRepository().findOne({ uuid: 'new' }))?.id).toBe(backend.data.row(table, 'new')!.id);
  expect(await service.unsentUuids()).toEqual([]);
});

it('brings the accounts of his teams to a user', async () => {
  const app = await start('rep.sfa', AccountTeammembersService);
  const teams = backend.data.rows('account_teammembers').filter(has('user_id', REP_SFA));
  const accounts = await app.get(AccountService).findLocalP();
  expect(accounts.map(({ id }) => id).sort()).toEqual(teams.map((row) => row['account_id']).sort());
  expect(accounts.every(({ primary_address }) => primary_address)).toBe(true);
});

it('forgets delegations at once that were withdrawn or given to somebody else', async () => {
  const app = await start('rep.sfa');
  const delegations = app.get(OwnerDelegationService);
  const delegate = () =>
    backend.data.insert('owner_delegations', { source_user_id: 1014, target_user_id: REP_SFA }).uuid;
  const [withdrawn, given, kept] = [delegate(), delegate(), delegate()];
  const here = async () => (await delegations.findLocalP()).map(({ uuid }) => uuid);
  await delegations.synchronizeOneWayP();
  expect(await here()).toEqual(expect.arrayContaining([withdrawn, given, kept]));

  backend.data.remove('owner_delegations', withdrawn);
  backend.data.change('owner_delegations', given, { target_user_id: 1012 });
  await delegations.synchronizeOneWayP();
  const left = await here();
  expect(left).toContain(kept);
  expect(left).not.toContain(withdrawn);
  expect(left).not.toContain(given);
});

it.each([
  { username: 'rep.quorvane', type: AccountService, checked: MyAccountsService, stays: true },
  { username: 'rep.sfa', type: MyAccountsService, checked: MyAccountsService, stays: false },
] as const)('$username no longer has an account that a colleague got', async ({ username, type, checked, stays }) => {
  const app = await start(username);
  await app.get(type).synchronizeFirst(new Set());
  const id = username === 'rep.sfa' ? REP_SFA : REP;
  const [{ uuid, primary_address }] = await app.get(type).findLocalP({ owner_id: id });
  backend.data.change('accounts', uuid, { owner_id: 1 });
  await app.get(checked).removeRemoteDeletedLocalData();
  const account = await app.get(type).findOneLocalP({ uuid, deleted_at: null });
  if (stays) expect(account).toMatchObject({ owner_id: 1, primary_address });
  else expect(account).toBeNull();
});

it('reads a list from the beginning that was empty before its user had his rights', async () => {
  const app = await start('rep.sfa');
  const products = app.get(ProductService);
  const { fetch } = backend;
  backend.fetch = async (request) =>
    request.url.includes('/my-products') ? Response.json({ data: [] }) : fetch(request);
  await products.synchronizeFirst(new Set());
  await products.synchronizeOneWayP();
  backend.fetch = fetch;
  await products.synchronizeOneWayP();
  expect(await products.countWhereP()).toBeGreaterThan(5);
});

it('leaves out what is over as long as nothing is here', async () => {
  const app = await start('rep.quorvane', AccountService);
  const tasks = app.get(TaskService);
  const uuids = backend.data.rows('tasks').map(({ uuid }) => uuid);
  for (const uuid of uuids) backend.data.change('tasks', uuid, { status_id: TaskStatus.COMPLETED });
  await tasks.synchronizeFirst(new Set());
  await tasks.synchronizeOneWayP();
  expect(await tasks.findLocalP()).toEqual([]);
});

it('learns that the first task of its user was finished there', async () => {
  const app = await start('rep.quorvane', AccountService);
  const tasks = app.get(TaskService);
  for (const { uuid } of [...backend.data.rows('tasks')]) backend.data.remove('tasks', uuid);
  await tasks.synchronizeFirst(new Set());
  const [{ id: taskable_id }] = await app.get(AccountService).findLocalP();
  const task = { uuid: 'task', taskable_id, taskable_type: modelType('Account'), status_id: TaskStatus.PLANNED };
  await tasks.upsertLocalP(record('tasks', task));
  await tasks.push('task');
  backend.data.change('tasks', 'task', { status_id: TaskStatus.COMPLETED });
  await tasks.synchronizeOneWayP();
  expect(await tasks.findOneLocalP({ uuid: 'task' })).toMatchObject({ status_id: TaskStatus.COMPLETED });
});

it('takes over what was written and emptied there, also where answers leave out what is empty', async () => {
  const app = await start('rep.quorvane', AccountService);
  const contacts = app.get(AccountContactService);
  const [first, second, third] = backend.data.rows('contacts').filter(ofAccounts);
  backend.data.change('contacts', third.uuid, { middle_name: 'Old' });
  await contacts.synchronizeOneWayP();
  backend.faults.add({ kind: 'terse' });
  backend.data.change('contacts', first.uuid, { middle_name: null });
  backend.data.change('contacts', second.uuid, { middle_name: 'New' });
  backend.data.change('contacts', third.uuid, { middle_name: null });
  await contacts.synchronizeOneWayP();
  const here = await Promise.all([first, second, third].map(({ uuid }) => contacts.findOneLocalP({ uuid })));
  expect(here.map((contact) => contact!.middle_name)).toEqual([null, 'New', null]);
});

it('finds the rows of all pages of a query', async () => {
  const app = await start('rep.quorvane');
  const there = backend.data.rows('accounts').map(({ uuid }) => uuid);
  const found = await app.get(AccountService).findRemoteP({ limit: Math.ceil(there.length / 3) });
  expect(found.map(({ uuid }) => uuid)).toEqual(there);
});
