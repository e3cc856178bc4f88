import type { Injector } from '@angular/core';
import { afterEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../dev-server/backend';
import { COLLEAGUE_QUORVANE, STORES_QUORVANE } from '../../dev-server/seed/people';
import { Device } from '../../testing/device';
import { VirtualTimers } from '../../testing/timers';
import { clock } from '../core/clock';
import { Timers } from '../core/timers';
import { VisitStatus } from '../database/entities/visits/visit';
import type { VisitPlan } from '../database/entities/visits/visit-plan';
import { PricelistStatus } from '../database/entities/products/pricelist';
import { ProductStatus } from '../database/entities/products/product';
import { columnValues } from '../database/connection';
import { DatabaseService } from '../database/database.service';
import { joinById, NOT_DELETED } from '../database/where-query';
import { AccountStoreService } from '../services/accounts/account-store.service';
import { MyAccountsService } from '../services/accounts/my-accounts.service';
import { AccountContactService } from '../services/contacts/account-contact.service';
import { DirectOrderProductService } from '../services/orders/direct-order-product.service';
import { DirectOrderService, ORDER_RELATIONS } from '../services/orders/direct-order.service';
import { OrderFiguresService } from '../services/orders/order-figures.service';
import { ProductService } from '../services/products/product.service';
import { StoreVisitService } from '../services/visits/store-visit.service';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { FirstSyncService } from './first-sync.service';
import { SynchronizationService } from './synchronization.service';

afterEach(() => void vi.restoreAllMocks());

/** A back end in which the office changes things, and devices that begin there with nothing. */
function office(username: string) {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const timers = new VirtualTimers();
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  const backend = createBackend({ scale: 0.1, now: () => timers.now });
  const begin = async () => {
    const device = new Device(backend, [{ provide: Timers, useValue: timers }]);
    const app = await device.logIn(username);
    await app.get(FirstSyncService).start();
    return { app, device };
  };
  return { backend, data: backend.data, timers, begin };
}

/** What orders show, with their sums. */
async function orders(app: Injector) {
  const found = await app.get(DirectOrderService).findLocalP({ deleted_at: null }, ORDER_RELATIONS);
  const lines = await app.get(DirectOrderProductService).findLocalP({}, joinById('products', ['product']));
  const user = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
  const userIds = [...new Set(found.map(({ owner_id }) => owner_id!))];
  const always = { from: '2000-01-01', to: '2100-01-01', withSegments: true };
  return {
    lists: found.map((order) => [order.id, Reflect.get(order, 'pricelist_name') as string]).sort(),
    lines: lines.map((line) => [line.id, Reflect.get(line, 'product_name') as string]).sort(),
    figures: await app.get(OrderFiguresService).read({ user, userIds, ...always }),
  };
}

// Their teams have sold what the managers themselves cannot, too.
it.each(['manager.sfa', 'manager.quorvane'])(
  'old and new devices of %s show orders as before, and offer the same, after a month and a year',
  async (username) => {
    const { data, timers, begin } = office(username);
    const old = await begin();
    const before = await orders(old.app);
    expect(before.figures.segments.length).toBeGreaterThan(3);
    expect(before.lines.filter(([, name]) => !name)).toEqual([]);

    const offered = async (app: Injector) => (await app.get(ProductService).findLocalP()).map(({ id }) => id!).sort();
    const compare = async (isSold: (id: number) => boolean) => {
      timers.now += 3_600_000;
      await old.app.get(SynchronizationService).synchronizeP();
      const fresh = await begin();
      expect(await orders(old.app)).toEqual(before);
      expect(await orders(fresh.app)).toEqual(before);
      const sold = await offered(old.app);
      expect(sold.length).toBeGreaterThan(5);
      expect(sold.filter((id) => !isSold(id))).toEqual([]);
      expect(await offered(fresh.app)).toEqual(sold);
      await fresh.device.end();
    };

    const ends = [{ status_id: ProductStatus.INACTIVE }, { valid_to: '2024-01-01' }, {}];
    for (const { id, uuid } of data.rows('products')) data.change('products', uuid, ends[id % 3]);
    await compare((id) => id % 3 === 2);

    const last = Math.max(...data.rows('products').map(({ id }) => id));
    const products = [...data.rows('products')];
    for (const { id, uuid, ...values } of [...data.rows('pricelists')]) {
      data.change('pricelists', uuid, id % 2 ? { status_id: PricelistStatus.INACTIVE } : { valid_to: '2024-01-01' });
      const next = data.insert('pricelists', { ...values, valid_to: null });
      for (const { id: _, uuid: __, ...product } of products.filter((each) => each['pricelist_id'] === id)) {
        data.insert('products', { ...product, pricelist_id: next.id, status_id: 160001, valid_to: null });
      }
    }
    await compare((id) => id > last);
    await old.device.end();
  },
);

it.each(['stores.quorvane', 'stores-manager.quorvane'])(
  'a new device of %s names the stores that went to a colleague after their visit, and offers them only when they are back',
  async (username) => {
    const { data, timers, begin } = office(username);
    const [{ owner_id, account_id, visit_plan_uuid }] = data
      .rows('visits')
      .filter((visit) => visit['status_id'] === VisitStatus.COMPLETED && visit['visit_plan_uuid'])
      .filter((visit) => visit['owner_id'] === STORES_QUORVANE);
    const store = data.table('accounts').where('id', account_id as number)[0];
    data.change('accounts', store.uuid, { owner_id: COLLEAGUE_QUORVANE });

    const { app, device } = await begin();
    const plan = data.row('visit_plans', visit_plan_uuid as string)!;
    const names = async () => {
      const visits = await app
        .get(StoreVisitService)
        .findLocalByVisitPlan(plan as Partial<VisitPlan> & { uuid: string });
      return visits.map((visit) => Reflect.get(visit, 'account_name') as string);
    };
    const offered = () => app.get(AccountStoreService).findLocalP({ id: store.id, deleted_at: null });
    expect(await names()).toContain(store['name']);
    expect(await offered()).toEqual([]);

    timers.now += 3_600_000;
    data.change('accounts', store.uuid, { owner_id });
    await app.get(SynchronizationService).synchronizeP();
    expect(await offered()).toHaveLength(1);
    await device.end();
  },
);

it.each(['rep.sfa', 'planner.sfa', 'telesales.sfa'])(
  'old and new devices of %s show what he sold to customers who went to a colleague since, and do not offer them',
  async (username) => {
    const { data, timers, begin } = office(username);
    const { id } = data.table('users').where('username', username)[0];
    const offers = (app: Injector) =>
      app.get(MyAccountsService).countWhereP({ condition: 'AND', rules: [NOT_DELETED] });
    const shown = async ({ app }: { app: Injector }) => {
      const found = await app.get(DirectOrderService).findLocalP({ deleted_at: null, owner_id: id }, ORDER_RELATIONS);
      const names = found.map((order) => [order.id, Reflect.get(order, 'account_name') as string]).sort();
      const { lists: _, ...rest } = await orders(app);
      return { names, ...rest, offered: await offers(app) };
    };
    const old = await begin();
    const { offered, ...before } = await shown(old);
    const sold = data.rows('direct_orders').filter((order) => order['owner_id'] === id);
    const customers = new Set(sold.slice(0, 4).map((order) => order['account_id']));
    const accounts = data.rows('accounts').filter((each) => customers.has(each.id));
    for (const { uuid } of accounts) data.change('accounts', uuid, { owner_id: 1 });
    timers.now += 3_600_000;
    await old.app.get(SynchronizationService).synchronizeP();
    const fresh = await begin();
    const after = { ...before, offered: offered - customers.size };
    expect([await shown(old), await shown(fresh)]).toEqual([after, after]);

    timers.now += 3_600_000;
    for (const { uuid } of accounts) data.change('accounts', uuid, { owner_id: id });
    await old.app.get(SynchronizationService).synchronizeP();
    expect(await offers(old.app)).toBe(offered);
    for (const { device } of [old, fresh]) await device.end();
  },
);

const NOTHING = { data: [], meta: { pagination: { total: 0, current_page: 1, total_pages: 1 } } };

// He owns none of them, so a back end may also leave them out of "my-accounts".
it.each(['with', 'without'])(
  'offers a manager the customers of his teams until they are deleted or he leaves, %s them among his own',
  async (way) => {
    const { backend, data, timers, begin } = office('manager.sfa');
    const { fetch } = backend;
    let silent = way === 'without' ? /my-accounts$/ : /^$/;
    backend.fetch = async (request) =>
      silent.test(new URL(request.url).pathname) ? Response.json(NOTHING) : fetch(request);
    const { app, device } = await begin();
    const { id: user } = data.table('users').where('username', 'manager.sfa')[0];
    const [deleted, left, ...others] = data.table('account_teammembers').where('user_id', user);
    const offered = async () => {
      timers.now += 3_600_000;
      await app.get(SynchronizationService).synchronizeP();
      return (await app.get(MyAccountsService).findLocalP({ deleted_at: null })).length;
    };
    expect(await offered()).toBe(others.length + 2);
    const contacts = () => app.get(AccountContactService).countWhereP({ condition: 'AND', rules: [NOT_DELETED] });
    const before = await contacts();
    const usual = silent;
    silent = /accounts$/;
    expect(await offered()).toBe(0);
    silent = usual;
    expect([await offered(), await contacts()]).toEqual([others.length + 2, before]);
    // One wrong answer is enough.
    if (way === 'without') {
      let asked = 0;
      backend.fetch = async (request) => {
        const path = new URL(request.url).pathname;
        const isEmpty = path.endsWith('/api/accounts') ? !asked++ : silent.test(path);
        return isEmpty ? Response.json(NOTHING) : fetch(request);
      };
      for (let i = 0; i < 2; i++) await offered();
      expect([await offered(), await contacts()]).toEqual([others.length + 2, before]);
    }
    // Nor does he lose them where he may not ask for them.
    backend.faults.add({ kind: 403, match: 'GET /api/accounts' });
    expect(await offered()).toBe(others.length + 2);
    expect(backend.faults.met.has(403)).toBe(way === 'without');
    backend.faults.clear();

    data.remove('accounts', data.table('accounts').where('id', deleted['account_id'] as number)[0].uuid);
    expect(await offered()).toBe(others.length + 1);
    data.remove('account_teammembers', left.uuid);
    expect(await offered()).toBe(others.length);
    await device.end();
  },
);

const LISTS = /(accounts|account-team-members|user-distributors|visit-plans|visit-plan-templates|product-filters)$/;

it.each(['rep.sfa', 'planner.sfa', 'manager.sfa', 'stores.quorvane'])(
  'brings back to %s what empty answers in place of his customers, plans, templates and categories took away',
  async (username) => {
    const { backend, timers, begin } = office(username);
    const { app, device } = await begin();
    const shown = async () => {
      timers.now += 3_600_000;
      await app.get(SynchronizationService).synchronizeP();
      const tables = [
        'accounts',
        'contacts',
        'addresses',
        'visit_plans',
        'visit_plan_templates',
        'visits',
        'attendees',
      ];
      tables.push('account_teammembers', 'user_distributors', 'product_filters', 'product_product_filters');
      const uuids = tables.map((table) => `SELECT '${table} ' || uuid FROM ${table} WHERE deleted_at IS NULL`);
      return columnValues<string>(app.get(DatabaseService), { sql: `${uuids.join(' UNION ')} ORDER BY 1` });
    };
    const before = await shown();
    const { fetch } = backend;
    backend.fetch = async (request) =>
      LISTS.test(new URL(request.url).pathname) ? Response.json(NOTHING) : fetch(request);
    await shown();
    expect((await shown()).length).toBeLessThan(before.length);
    backend.fetch = fetch;
    // The contacts of a distributor come after him.
    await shown();
    expect(await shown()).toEqual(before);
    await device.end();
  },
);
