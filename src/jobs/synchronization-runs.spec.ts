import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { keepHere } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { VirtualTimers } from '../../testing/timers';
import { AppName } from '../core/app-state.service';
import { clock } from '../core/clock';
import { CustomToastService } from '../core/custom-toast.service';
import { EventsService } from '../core/events.service';
import { NoticesService } from '../core/notices.service';
import { Timers } from '../core/timers';
import { UtilityService } from '../core/utility.service';
import { DatabaseService } from '../database/database.service';
import { Address } from '../database/entities/accounts/address';
import { AttachmentType } from '../database/entities/system/attachment';
import { User } from '../database/entities/users/user';
import { VisitStatus } from '../database/entities/visits/visit';
import { entityClassOf } from '../database/tables';
import { AppInformation } from '../platform/app-information';
import { Files } from '../platform/files';
import { KeepAwake } from '../platform/keep-awake';
import { KeyValueStore } from '../platform/key-value-store';
import { joinById } from '../database/where-query';
import { AccessTokenStore } from '../session/access-token';
import { AuthService } from '../session/auth.service';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { WhoAmIService } from '../session/who-am-i.service';
import { Permission } from '../session/permission';
import { CaseService } from '../services/cases/case.service';
import { AccountContactService } from '../services/contacts/account-contact.service';
import { VisitPlanService } from '../services/visits/visit-plan.service';
import { VisitAttachmentService } from '../services/visits/visit-attachment.service';
import { MyVisitsService } from '../services/visits/my-visits.service';
import { VisitService } from '../services/visits/visit.service';
import { AddressService } from '../services/accounts/address.service';
import { MyAccountsService } from '../services/accounts/my-accounts.service';
import { ProductSegment } from '../database/entities/products/product';
import { PricelistService } from '../services/products/pricelist.service';
import { DirectOrderService } from '../services/orders/direct-order.service';
import { OrderReadiness } from '../services/orders/order-readiness.service';
import { ProductService } from '../services/products/product.service';
import { AttachmentService } from '../sync/attachments/attachment.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { SynchronizationModalService } from '../sync/synchronization-modal.service';
import { DeleteObjectsService } from './delete-objects.service';
import { FirstSyncService } from './first-sync.service';
import { ProcessHooksService } from './process-hooks.service';
import { registerJobHandlers } from './register-job-handlers';
import { ResyncService } from './resync.service';
import { StepRunner } from './step-runner';
import { SynchronizationService } from './synchronization.service';

let timers: VirtualTimers;
let backend: Backend;
let device: Device;
/** Whether the screen is kept on. */
let awake: boolean;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  timers = new VirtualTimers();
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  backend = createBackend({ scale: 0.1, now: () => timers.now });
});
afterEach(async () => {
  await device.end();
  vi.restoreAllMocks();
});

function deviceOf(edition: AppName): Device {
  const version = async () => (edition === AppName.SFA ? 'sfa-4.2.0' : '4.2.0');
  const keepAwake = { start: async () => void (awake = true), stop: async () => void (awake = false) };
  return (device = new Device(backend, [
    { provide: AppInformation, useValue: { version } },
    { provide: KeepAwake, useValue: keepAwake },
    { provide: Timers, useValue: timers },
  ]));
}

const SYNCED = 'synchronization.latestSyncDate';
const stored = (app: Injector, key: string) => app.get(KeyValueStore).get(key);

async function here(app: Injector, table: string): Promise<unknown[]> {
  return (
    await app.get(DatabaseService).rows({ sql: `SELECT uuid FROM ${table} WHERE deleted_at IS NULL ORDER BY uuid` })
  ).flat();
}

it('begins a first synchronisation anew after the app was killed, and loses no edit', async () => {
  const username = 'rep.sfa';
  const { fetch } = backend;
  let killed!: () => void;
  const reached = new Promise<void>((resolve) => (killed = resolve));
  backend.fetch = (request) => {
    if (!request.url.includes('/contacts')) return fetch(request);
    killed();
    return new Promise(() => undefined);
  };
  let app = await deviceOf(AppName.SFA).logIn(username);
  void app.get(FirstSyncService).start();
  await reached;
  expect(awake).toBe(true);
  const accounts = await here(app, 'accounts');
  expect(accounts.length).toBeGreaterThan(100);
  expect(await stored(app, `${username}.${SYNCED}`)).toBeNull();
  await app.get(AddressService).upsertLocalP(record('addresses', { uuid: 'made-here' }));

  backend.fetch = fetch;
  app = await device.restart();
  await app.get(FirstSyncService).start();
  expect(await here(app, 'accounts')).toEqual(accounts);
  expect(await here(app, 'contacts')).not.toEqual([]);
  expect(await app.get(AddressService).unsentUuids()).toEqual(['made-here']);
  // The count of the last pages must not stay for the steps that count nothing.
  expect(app.get(SynchronizationModalService).state).toMatchObject({ progress: 1, paginationText: ' ' });
  expect(await stored(app, `${username}.${SYNCED}`)).toBe('2024-05-01 10:00:00');
  expect(awake).toBe(false);
});

it.each([
  { username: 'rep.quorvane', table: 'attachments', match: 'GET cases' },
  { username: 'deco.quorvane', table: 'products', match: 'GET campaign-targets' },
])('fills $table also after a first synchronisation that broke', async ({ username, table, match }) => {
  const app = await deviceOf(AppName.QVN).logIn(username);
  await app.get(FirstSyncService).start();
  const whole = await here(app, table);
  expect(whole.length).toBeGreaterThan(20);
  backend.faults.add({ kind: 500, match, times: 1 });
  await expect(app.get(FirstSyncService).start()).rejects.toMatchObject({ status: 500 });
  await app.get(ProcessHooksService).process();
  await app.get(FirstSyncService).start();
  expect(await here(app, table)).toEqual(whole);
});

it('completes a first synchronisation on a weak network, with all rows, and the next one', async () => {
  const username = 'rep.quorvane';
  const app = await deviceOf(AppName.QVN).logIn(username);
  const { fetch } = backend;
  let requests = 0;
  // These come in other ways than the pages of a table.
  const others = ['standard-list-options', 'stdlists', 'export/sqlite'];
  let tunnelEnds = 0;
  backend.fetch = (request) => {
    const other = others.findIndex((path) => request.url.includes(path));
    if (++requests === 50) tunnelEnds = timers.now + 60_000;
    const isLost = timers.now < tunnelEnds || requests % 4 === 0 || (other >= 0 && others.splice(other, 1).length > 0);
    return isLost ? Promise.reject(new Error('The answer got lost.')) : fetch(request);
  };
  const complete = async (run: Promise<void>) => {
    let isOver = false;
    const over = run.finally(() => (isOver = true));
    while (!isOver) await timers.advance(1000);
    await over;
  };
  await complete(app.get(FirstSyncService).start());
  // It also asks what was deleted there.
  await complete(app.get(SynchronizationService).synchronizeP());
  backend.fetch = fetch;
  const other = new Device(backend);
  const whole = await other.logIn(username);
  await whole.get(FirstSyncService).start();
  for (const table of ['accounts', 'contacts', 'cases', 'campaign_targets', 'attachments', 'painting_systems']) {
    expect([table, await here(app, table)]).toEqual([table, await here(whole, table)]);
  }
  await other.end();
});

it('completes the first synchronisation of a user without roles, also where an edit does not get through', async () => {
  const app = await deviceOf(AppName.QVN).logIn('rep.quorvane');
  await app.get(CaseService).upsertLocalP(record('cases', { uuid: 'made-here' }));
  backend.faults.add({ kind: 500, match: 'POST cases' });
  const users = app.get(AuthenticatedUserService);
  await users.setAuthenticatedUserP(new User({ ...(await users.getAuthenticatedUserP()), roles: null }));
  await app.get(FirstSyncService).start();
  expect((await here(app, 'accounts')).length).toBeGreaterThan(20);
  expect(await app.get(CaseService).unsentUuids()).toEqual(['made-here']);
  expect(await stored(app, `rep.quorvane.${SYNCED}`)).toBe('2024-05-01 10:00:00');
});

describe('the full synchronisation', () => {
  const username = 'rep.quorvane';
  let app: Injector;
  let viewUpdates: unknown[];

  beforeEach(async () => {
    app = await deviceOf(AppName.QVN).logIn(username);
    await app.get(FirstSyncService).start();
    viewUpdates = [];
    app.get(EventsService).subscribe('view:update', (data) => viewUpdates.push(data));
    timers.now += 3_600_000;
  });

  it('exchanges what changed and tells once of what was refused', async () => {
    const contacts = app.get(AccountContactService);
    const [edited, changed, refused, gone] = (await contacts.findLocalP()).map(({ uuid }) => uuid);
    await contacts.upsertLocalP([
      { uuid: edited, phone: '1' },
      { uuid: refused, phone: '2' },
    ]);
    backend.data.change('contacts', changed, { phone: '3' });
    backend.data.remove('contacts', gone);
    backend.refused.add(refused);
    const planning = await Promise.all(['visit_plans', 'visit_plan_templates'].map((table) => here(app, table)));
    backend.data.remove('visit_plans', planning[0][0] as string);
    backend.data.remove('visit_plan_templates', planning[1][0] as string);
    await app.get(SynchronizationService).synchronizeP();

    expect(backend.data.row('contacts', edited)).toMatchObject({ phone: '1' });
    expect(await contacts.findOneLocalP({ uuid: changed })).toMatchObject({ phone: '3' });
    expect(await contacts.unsentUuids()).toEqual([refused]);
    const notices = app.get(NoticesService).errors;
    await vi.waitFor(() => expect(notices()).toHaveLength(1));
    expect(notices()[0].heading).toBe('synchronization.message.error.changesRefused');
    expect(await stored(app, `${username}.${SYNCED}`)).toBe('2024-05-01 11:00:00');
    expect(viewUpdates).toEqual([{ sync_type: 'full-sync' }]);

    expect([await here(app, 'visit_plans'), await here(app, 'visit_plan_templates')]).toEqual([
      planning[0].slice(1),
      planning[1].slice(1),
    ]);
    // Of longer tables only this check asks for rows that nobody has changed.
    expect(await here(app, 'contacts')).toContain(gone);
    await app.get(KeyValueStore).set(`${username}.todelete.tmp`, '1');
    const check = app.get(DeleteObjectsService);
    await vi.waitFor(() => expect(check.state.currentDeleteIndex).toBe(1));
    await check.deleteLocalObjects(1);
    expect(await here(app, 'contacts')).not.toContain(gone);
    expect(await stored(app, `${username}.todelete.tmp`)).toBe('2');
    await check.deleteLocalObjects(check.state.servicesCount - 1);
    expect([check.state.currentDeleteIndex, await stored(app, `${username}.todelete.tmp`)]).toEqual([-1, null]);
  });

  it('reads the contacts of a customer once, and misses none that is written meanwhile', async () => {
    const contacts = app.get(AccountContactService);
    const [{ uuid }] = await contacts.findLocalP();
    const customers = await here(app, 'accounts');
    const added = backend.data.insert('accounts', record('accounts', {}));
    const ofAdded = backend.data.insert('contacts', record('contacts', { account_id: added.id }));
    const { fetch } = backend;
    let asked = 0;
    let isChanged = false;
    backend.fetch = async (request) => {
      if (request.url.includes('/contacts')) asked++;
      // Between the two steps that read contacts.
      if (request.url.includes('/addresses') && !isChanged) {
        isChanged = true;
        timers.now += 300_000;
        backend.data.change('contacts', uuid, { phone: '3' });
        timers.now += 300_000;
        await keepHere(app, 'accounts', [{ id: added.id, uuid: added.uuid }]);
      }
      return fetch(request);
    };
    await app.get(SynchronizationService).synchronizeP();
    expect(asked).toBe(Math.ceil(customers.length / 50) + 1);
    expect(await here(app, 'contacts')).toContain(ofAdded.uuid);
    await app.get(SynchronizationService).synchronizeP();
    expect(await contacts.findOneLocalP({ uuid })).toMatchObject({ phone: '3' });
  });

  it('reads the contacts of a new customer again where one slipped past between two pages', async () => {
    const contacts = app.get(AccountContactService);
    const { id, uuid } = backend.data.insert('accounts', record('accounts', {}));
    const there = Array.from({ length: contacts.limit + 1 }, () => backend.data.insert('contacts', record('contacts', { account_id: id }))); // prettier-ignore
    timers.now += 3_600_000;
    await contacts.synchronizeOneWayP();
    await keepHere(app, 'accounts', [{ id, uuid }]);
    const { fetch } = backend;
    backend.fetch = async (request) => {
      const answer = await fetch(request);
      if (!(await answer.clone().text()).includes(there[0].uuid)) return answer;
      backend.fetch = fetch;
      backend.data.remove('contacts', there[0].uuid);
      return answer;
    };
    const known = async () => (await contacts.findLocalP({ account_id: id })).length;
    await contacts.synchronizeOneWayP();
    expect(await known()).toBe(contacts.limit);
    await contacts.synchronizeOneWayP();
    expect(await known()).toBe(there.length);
  });

  it('names in one notice the edited records that were deleted on another device, and keeps them deleted', async () => {
    const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
    const contacts = app.get(AccountContactService);
    const visits = app.get(MyVisitsService);
    const [contact] = await contacts.findLocalP();
    const visit = (await visits.findLocalP()).find(
      ({ account_id, visit_plan_uuid }) => account_id && !visit_plan_uuid,
    )!;
    const { name } = (await app.get(MyAccountsService).findOneLocalP({ id: visit.account_id }))!;
    await contacts.upsertLocalP({ uuid: contact.uuid, phone: '1' });
    await visits.upsertLocalP({ uuid: visit.uuid, status_id: VisitStatus.IN_PROGRESS });
    backend.data.remove('contacts', contact.uuid);
    backend.data.remove('visits', visit.uuid);
    await app.get(SynchronizationService).synchronizeP();
    expect(await here(app, 'contacts')).not.toContain(contact.uuid);
    expect(await here(app, 'visits')).not.toContain(visit.uuid);
    const records = `models.visits – ${name}; models.contacts – ${contact.first_name} ${contact.last_name}`;
    const notices = told.mock.calls.map(([notice]) => notice).filter(({ color }) => color === 'warning');
    expect(notices.at(-1)).toMatchObject({ stays: true, parameters: { records } });
    expect(notices.at(-1)!.ends).toEqual([notices[0].key]);
  });

  it('sends the other edits and is due again when one does not get through', async () => {
    const contacts = app.get(AccountContactService);
    const [kept, sent, gone] = (await contacts.findLocalP()).map(({ uuid }) => uuid);
    await contacts.upsertLocalP([kept, sent].map((uuid) => ({ uuid, phone: '1' })));
    backend.data.remove('contacts', gone);
    backend.faults.add({ kind: 500, match: `PATCH contacts/${kept}` });
    await expect(app.get(SynchronizationService).synchronizeP()).rejects.toMatchObject({ status: 500 });
    expect([await contacts.unsentUuids(), backend.data.row('contacts', sent)?.['phone']]).toEqual([[kept], '1']);
    expect(await stored(app, `${username}.${SYNCED}`)).toBe('2024-05-01 10:00:00');
    // Who has everything compared still loses what is gone.
    await expect(contacts.synchronizeFromInitialDate()).rejects.toMatchObject({ status: 500 });
    expect(await here(app, 'contacts')).not.toContain(gone);
  });

  it.each([
    { table: 'contacts', values: { phone: '1' } },
    // This one cannot even be asked for, to know whether its changes come too late.
    { table: 'specifications', values: { name: 'Bridge' } },
  ])('brings the news of all tables while the back end fails at one row of $table', async ({ table, values }) => {
    const [edited] = (await here(app, table)) as string[];
    await app.get(DatabaseService).getRepository(entityClassOf(table)).update(edited, values);
    backend.faults.add({ kind: 500, match: `${table}/${edited}` });
    const [product] = (await here(app, 'products')) as string[];
    backend.data.change('products', product, { name: 'News' });
    await expect(app.get(SynchronizationService).synchronizeP()).rejects.toMatchObject({ status: 500 });
    expect(await app.get(ProductService).findOneLocalP({ uuid: product })).toMatchObject({ name: 'News' });
    expect(await stored(app, `${username}.${SYNCED}`)).toBe('2024-05-01 10:00:00');
    backend.faults.clear();
    await app.get(SynchronizationService).synchronizeP();
    expect(backend.data.row(table, edited)).toMatchObject(values);
  });

  it.each([
    { what: 'fails to take', kind: 500, match: () => 'POST visits/*/attachments' },
    { what: 'does not show at once', kind: 404, match: (uuid: string) => `GET attachments/${uuid}` },
  ] as const)('leaves photos that the back end $what to jobs of their own', async ({ kind, match }) => {
    const uuid = crypto.randomUUID();
    const [related_model_uuid] = await here(app, 'visits');
    await app.get(Files).writeText('photo.jpg', 'A photo');
    const photo = { uuid, file_path: 'photo.jpg', related_model_uuid, type_id: AttachmentType.PHOTO };
    await app.get(AttachmentService).upsertLocalP(photo);
    backend.faults.add({ kind, match: match(uuid) });
    await app.get(SynchronizationService).synchronizeP();
    expect(await stored(app, `${username}.${SYNCED}`)).toBe('2024-05-01 11:00:00');
    const jobs = await app.get(JobQueueService).getPendingJobs();
    expect(jobs.map(({ payload_value }) => payload_value.eventParams?.['uuid'])).toEqual([uuid]);
    expect(app.get(NoticesService).errors()).toEqual([]);
    backend.faults.clear();
    await app.get(VisitAttachmentService).push(uuid);
    expect(backend.data.row('attachments', uuid)).toBeDefined();
    expect(await app.get(AttachmentService).unsentUuids()).toEqual([]);
  });

  it.each([
    { what: 'a step that fails', status: 500, fault: { kind: 500, match: 'GET contacts' } as const },
    { what: 'a public network', status: -1, fault: { kind: 'html', match: 'GET whoami' } as const },
    { what: "somebody else's login", status: 401, login: 'manager.quorvane' as const },
  ])('ends with $what and is due again', async ({ status, fault, login }) => {
    if (fault) backend.faults.add(fault);
    if (login) {
      const other = new Device(backend);
      const token = await (await other.logIn(login)).get(AccessTokenStore).get();
      await app.get(AccessTokenStore).set(token!);
      await other.end();
    }
    const asked = vi.spyOn(backend, 'fetch');
    await expect(app.get(SynchronizationService).synchronizeP()).rejects.toMatchObject({ status });
    expect(asked.mock.calls.filter(([{ url }]) => url.includes('/addresses'))).toEqual([]);
    expect(await stored(app, `${username}.${SYNCED}`)).toBe('2024-05-01 10:00:00');
    expect((await app.get(AuthenticatedUserService).getAuthenticatedUserP())?.username).toBe(username);
    expect([viewUpdates, awake]).toEqual([[], false]);
  });
});

describe('when the office changes its record of the user', () => {
  const username = 'rep.sfa';
  const change = (values: object) =>
    backend.data.change('users', backend.data.table('users').where('username', username)[0].uuid, { ...values });
  let app: Injector;
  let edited: string;

  beforeEach(async () => {
    app = await deviceOf(AppName.SFA).logIn(username);
    await app.get(FirstSyncService).start();
    [edited] = (await here(app, 'contacts')) as string[];
    await app.get(AccountContactService).upsertLocalP({ uuid: edited, phone: '1' });
  });

  it('he goes on with his data under another user name', async () => {
    change({ username: 'bence.sfa' });
    app = await device.logIn('bence.sfa');
    expect(await app.get(AccountContactService).unsentUuids()).toEqual([edited]);
    await app.get(SynchronizationService).synchronizeP();
    expect(await app.get(AuthenticatedUserService).getAuthenticatedUserP()).toMatchObject({
      username,
      renamed_to: 'bence.sfa',
    });
  });

  it('he gets the price lists of another country in place of the old ones, and keeps his edits', async () => {
    const lists = backend.data.rows('pricelists').filter((list) => list['type_id'] === ProductSegment.SFA_APP);
    const offered = async () => (await app.get(PricelistService).findSfaPricelist())?.id;
    const { country_id: before } = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
    const next = lists.find((list) => list['country_id'] !== before)!;
    expect(await offered()).not.toBe(next.id);

    const products = async () =>
      (await app.get(ProductService).findLocalP()).map(({ pricelist_id }) => pricelist_id === next.id);
    const work = async () => [await here(app, 'accounts'), await here(app, 'visits'), await here(app, 'direct_orders')];
    const atWork = await work();
    const namesOfLists = async () =>
      (await app.get(DirectOrderService).findLocalP({}, joinById('pricelists', ['pricelist']))).map(
        (order) => Reflect.get(order, 'pricelist_name') as string,
      );
    const names = await namesOfLists();
    expect(names).not.toContain(null);

    // An answer that does not tell his country is no move.
    const sold = await products();
    const unknown = new User({ ...(await app.get(WhoAmIService).remoteWhoAmIP()), country_id: undefined });
    vi.spyOn(app.get(WhoAmIService), 'remoteWhoAmIP').mockResolvedValueOnce(unknown);
    backend.faults.add({ kind: 500, match: 'GET my-products', times: 1 });
    await expect(app.get(SynchronizationService).synchronizeP()).rejects.toThrow();
    expect(await products()).toEqual(sold);
    await app.get(SynchronizationService).synchronizeP();

    // A move that is taken back while its records are still read leaves nothing of them.
    const synchronization = app.get(SynchronizationService);
    for (const country_id of [next['country_id'], before, next['country_id']]) {
      change({ country_id });
      backend.faults.add({ kind: 500, match: 'GET product-colors', times: 1 });
      await expect(synchronization.synchronizeP()).rejects.toThrow();
      expect(await work()).toEqual(atWork);
    }
    await synchronization.synchronizeP();
    expect(await offered()).toBe(next.id);
    expect(new Set(await products())).toEqual(new Set([true]));
    expect(await namesOfLists()).toEqual(names);
    expect(await app.get(AccountContactService).unsentUuids()).toEqual([edited]);
  });
});

it('brings the accounts of every owner to somebody who begins to approve plans', async () => {
  const username = 'coatings.quorvane';
  const app = await deviceOf(AppName.QVN).logIn(username);
  await app.get(FirstSyncService).start();
  const own = await here(app, 'accounts');
  const { uuid, permissions } = backend.data.table('users').where('username', username)[0];
  const data = [...(permissions as { data: string[] }).data, Permission.VISIT_PLAN_APPROVAL_PELLIX_SFA_APP];
  timers.now += 3_600_000;
  backend.data.change('users', uuid, { permissions: { data } });
  await app.get(SynchronizationService).synchronizeP();
  expect((await here(app, 'accounts')).length).toBeGreaterThan(2 * own.length);
});

it('compares the accounts again with the back end when asked to', async () => {
  const app = await deviceOf(AppName.SFA).logIn('rep.sfa');
  await app.get(FirstSyncService).start();
  const contacts = app.get(AccountContactService);
  const [{ uuid: edited }, { uuid: gone }] = await contacts.findLocalP();
  await contacts.upsertLocalP({ uuid: edited, phone: '1' });
  backend.data.remove('contacts', gone);
  await app.get(ResyncService).start('accounts-sync');
  expect(backend.data.row('contacts', edited)).toMatchObject({ phone: '1' });
  expect(await here(app, 'contacts')).not.toContain(gone);
});

it('keeps the names of a customer and a colour that are gone, and shows a customer who comes back', async () => {
  const rows = (table: string) => backend.data.rows(table);
  // He is a colleague's, and the user covers for that one.
  const { account_id } = rows('account_owner_delegation')[0];
  const customer = rows('accounts').find(({ id }) => id === account_id)!;
  const line = rows('direct_order_products').find((each) => each['product_color_id'])!;
  const order = line['direct_order_uuid'] as string;
  backend.data.change('direct_orders', order, { account_id, owner_id: 1013 });
  backend.data.insert('contacts', record('contacts', { account_id }));
  const app = await deviceOf(AppName.SFA).logIn('rep.sfa');
  await app.get(FirstSyncService).start();
  const shown = async () => {
    const found = await app.get(DirectOrderService).findOneLocalP({ uuid: order }, joinById('accounts', ['account']));
    const { color_name } = (await app.get(OrderReadiness).readLines(order)).find(({ uuid }) => uuid === line.uuid)!;
    return { customer: Reflect.get(found!, 'account_name') as string, color: color_name };
  };
  const names = await shown();
  expect(names).toEqual({ customer: customer['name'], color: expect.stringMatching(/./) });
  const isListed = async (name: string, table: string, id: unknown) =>
    (
      await app
        .get(DatabaseService)
        .getRepository(entityClassOf(table))
        .find({ deleted_at: null, [name]: id })
    ).length > 0;
  const listed = async () => [
    await isListed('id', 'accounts', account_id),
    await isListed('account_id', 'contacts', account_id),
    await isListed('id', 'product_colors', line['product_color_id']),
  ];
  expect(await listed()).toEqual([true, true, true]);

  timers.now += 3_600_000;
  const [cover] = rows('owner_delegations');
  const { end_date } = cover;
  backend.data.change('owner_delegations', cover.uuid, { end_date: '2024-04-01' });
  backend.data.remove('product_colors', rows('product_colors').find(({ id }) => id === line['product_color_id'])!.uuid);
  const check = app.get(DeleteObjectsService);
  await app.get(AuthService).loadCurrentUser();
  await vi.waitFor(() => expect(check.state.servicesCount).toBeGreaterThan(0));
  for (let place = 0; place < check.state.servicesCount; place++) await check.deleteLocalObjects(place);
  expect([await shown(), await listed()]).toEqual([names, [false, false, false]]);
  await app.get(ResyncService).start('accounts-sync');
  expect([await shown(), await listed()]).toEqual([names, [false, false, false]]);

  timers.now += 3_600_000;
  backend.data.change('owner_delegations', cover.uuid, { end_date });
  await app.get(SynchronizationService).synchronizeP();
  expect(await listed()).toEqual([true, true, false]);
});

it('brings the contacts back when the user gets all his accounts back', async () => {
  const app = await deviceOf(AppName.SFA).logIn('rep.sfa');
  await app.get(FirstSyncService).start();
  const [accounts, contacts] = [app.get(MyAccountsService), app.get(AccountContactService)];
  const before = await here(app, 'contacts');
  timers.now += 3_600_000;
  await accounts.deleteLocalP(await accounts.findLocalP());
  await contacts.synchronizeOneWayP();
  expect(await here(app, 'contacts')).toEqual([]);

  await accounts.synchronizeFromInitialDate();
  await contacts.synchronizeOneWayP();
  expect(await here(app, 'contacts')).toEqual(before);
});

describe('jobs of single records', () => {
  let app: Injector;
  let toasts: string[];

  beforeEach(async () => {
    app = await deviceOf(AppName.SFA).logIn('rep.sfa');
    toasts = [];
    app.get(CustomToastService).activeToasts$.subscribe(({ message }) => toasts.push(message));
    registerJobHandlers(app);
    await app.get(JobQueueService).boot();
    await jobsDone();
  });

  const jobsDone = async () => {
    await timers.advance();
    // The first job of a kind loads its code.
    await vi.waitFor(async () => expect(await app.get(JobQueueService).findLocalP({})).toEqual([]));
  };
  const send = async (table: string, uuid: string) => {
    await app.get(JobQueueService).dispatchSingleEntitySync({ table, uuid }, { finishMessage: { success: 'sent' } });
    await jobsDone();
  };

  it('send the record, or say that it was deleted there', async () => {
    const database = app.get(DatabaseService);
    await database.getRepository(Address).save([record('addresses', { uuid: 'a' })]);
    await send('addresses', 'a');
    expect(toasts).toEqual(['sent']);
    expect(backend.data.row('addresses', 'a')).toBeDefined();

    await app.get(AddressService).upsertLocalP({ uuid: 'a', city: 'Delft' });
    backend.data.remove('addresses', 'a');
    await send('addresses', 'a');
    expect(await here(app, 'addresses')).toEqual([]);
    expect(toasts).toEqual(['sent', 'lateChanges.deleted.records']);
  });

  it('tell once which changes were refused', async () => {
    await app.get(AddressService).upsertLocalP(record('addresses', { uuid: 'a' }));
    backend.refused.add('a');
    await app.get(JobQueueService).dispatchSingleEntitySync({ table: 'addresses', uuid: 'a' });
    const notices = app.get(NoticesService).errors;
    await timers.advance();
    await vi.waitFor(() => expect(notices()).toHaveLength(1));
    expect(notices()[0].heading).toBe('synchronization.message.error.changesRefused');
    const synchronisation = app.get(StepRunner);
    await synchronisation.run(synchronisation.operations(['AddressService two-way']), 'full-sync');
    await timers.advance(3_600_000);
    expect(notices()).toHaveLength(1);
    backend.refused.clear();
    await timers.advance(3_600_000);
    expect(backend.data.row('addresses', 'a')).toBeDefined();
    expect(notices()).toEqual([]);
  });

  it('are made up for edits that have none', async () => {
    await app.get(AddressService).upsertLocalP(record('addresses', { uuid: 'a' }));
    await app.get(SynchronizationService).sendWhatWasLeft();
    await app.get(SynchronizationService).sendWhatWasLeft();
    expect(await app.get(JobQueueService).getPendingJobsCount()).toBe(1);
    await jobsDone();
    expect(backend.data.row('addresses', 'a')).toBeDefined();
  });

  it('are one for a plan and all that is planned in it', async () => {
    const visits = Array.from({ length: 30 }, () => ({
      visit: { visit_plan_uuid: 'plan', status_id: VisitStatus.DRAFT, owner_id: 1013 },
      calendarEvent: { start: '2024-05-06 08:00:00', end: '2024-05-06 09:00:00' },
    }));
    await app.get(VisitPlanService).upsertLocalP(record('visit_plans', { uuid: 'plan', owner_id: 1013 }));
    await app.get(VisitService).saveWholeVisits(visits);
    await app.get(SynchronizationService).sendWhatWasLeft();
    expect(await app.get(JobQueueService).getPendingJobsCount()).toBe(1);
    await jobsDone();
    expect([...backend.data.table('visits').where('visit_plan_uuid', 'plan')]).toHaveLength(30);
  });
});
