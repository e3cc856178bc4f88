/*
 * Runs paged lists against a database in memory, through the real account service, and checks
 * paging, searching, failures and the following of writes. Rows are stored first, then a list is
 * made and entered, searched or loaded. Reads of rows pass through one hook that a test can
 * replace to delay, fail or record them, while counts go past it. Where the outcome depends on
 * late answers or gathered writes, the tests wait for it or let a fixed time pass.
 */
import { runInInjectionContext, signal, type Injector } from '@angular/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { MemoryConnection } from '../../../testing/memory-connection';
import { platformProviders } from '../../../testing/platform';
import { DatabaseService } from '../../database/database.service';
import type { Account } from '../../database/entities/accounts/account';
import { ViewUpdateService } from '../../database/view-update.service';
import type { WhereQuery } from '../../database/where-query';
import { AccountService } from '../../services/accounts/account.service';
import { WRITES_GATHERED } from './after-writes';
import { pagedList, type ListSource, type PagedListOptions } from './paged-list';

const where: WhereQuery = {
  condition: 'AND',
  rules: [{ property: 'deleted_at', operator: '=', value: null }],
  orderBy: { sort: 'name' },
};

let injector: Injector;
let accounts: AccountService;
/** Runs before every read of rows: makes one slow, or fail. */
let beforeRead: (query: WhereQuery) => unknown;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const connection = await MemoryConnection.open();
  // The connection has to be open before the injector is built, because it stands in for the
  // database service that the account service works with.
  injector = createInjector([...platformProviders(), { provide: DatabaseService, useValue: connection }]);
  accounts = injector.get(AccountService);
  beforeRead = () => undefined;
});

/**
 * The default name is the same for all, so a sort by name alone leaves their order open and paging
 * has to cope with ties.
 */
const account = (id: number, name = 'Same name') => ({
  ...{ id, uuid: `uuid-${id}`, name, industry_id: 1, status_id: 1, approval_status_id: 1, sap_id: '', axaptaid: '' },
  ...{ general_email: '', general_phone: '', fax: '', website: '', searchterm: '', vat_number: '' },
});
/**
 * Both ends count: from 8 to 30 gives 23 rows.
 */
const store = (from: number, to: number, name?: string) =>
  accounts.upsertLocalP(Array.from({ length: to - from + 1 }, (_, i) => account(from + i, name)));

function list(options: Partial<PagedListOptions<Account>> = {}) {
  const service: ListSource<Account> = {
    getTableName: () => accounts.getTableName(),
    countWhereP: (...query) => accounts.countWhereP(...query),
    // The hook is awaited before the query runs, so a promise that it returns holds the read back
    // and a rejected one makes it fail.
    findLocalWhereP: async (query, relations) => {
      await beforeRead(query);
      return accounts.findLocalWhereP(query, relations);
    },
  };
  return runInInjectionContext(injector, () =>
    pagedList<Account>({ service, where, searchColumns: ['id', 'name'], ...options }),
  );
}

/**
 * A search puts its term between percent signs in the query, which lets a hook single out the
 * reads of one term.
 */
const searchedFor = (query: WhereQuery, term: string) => JSON.stringify(query).includes(`%${term}%`);
/**
 * Sorted, because rows of equal names may come in any order. Duplicates are kept, so a row that is
 * shown twice still fails the comparison.
 */
const ids = (rows: Account[]) => rows.map(({ id }) => id!).sort((a, b) => a - b);
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => from + i);

it('reads to the end, each row once, with rows of equal names and joins that repeat rows', async () => {
  await store(1, 45);
  // Joins the table to itself by name. All 45 rows share one name and three twins have an id below
  // 4, so each row would come three times, 135 in all, unless repeats are removed.
  const repeated = { table: 'accounts', alias: 'twin', property: 'name', joinProperty: 'name' };
  for (const relations of [[], [{ ...repeated, onExtraQuery: 'twin.id < 4' }]]) {
    const all = list({ relations });
    const sizes = [];
    await all.enter();
    expect(ids(await all.findAll())).toEqual(range(1, 45));
    // Notes the size after the first page and again after each further one, until nothing more is
    // left.
    for (sizes.push(all.rows().length); all.hasMore(); sizes.push(all.rows().length)) await all.loadMore();

    expect(ids(all.rows())).toEqual(range(1, 45));
    expect(all.total()).toBe(45);
    if (!relations.length) expect(sizes).toEqual([20, 40, 45]);
  }
});

// The cases lie on both sides of the page size: 20 rows fill a page with nothing after it, and 21
// leave one for the next.
it.each([
  [0, 'empty', false],
  [20, 'ready', false],
  [21, 'ready', true],
])('knows after the first page of %i rows: %s, more %s', async (count, state, more) => {
  if (count) await store(1, count);
  const all = list();
  expect(all.state()).toBe('loading');
  await all.enter();
  expect([all.state(), all.hasMore()]).toEqual([state, more]);
  await vi.waitFor(() => expect(all.total()).toBe(count));
});

it('never shows the count of an earlier search with the rows of a newer one', async () => {
  await store(1, 7, 'Old');
  await store(8, 30, 'New');
  const all = list();
  await all.search('Old');
  expect(all.total()).toBe(7);
  // This count never settles. That the search below still returns shows that rows do not wait for
  // it, and the total must then be unknown instead of the 7 from before.
  const counting = vi.spyOn(accounts, 'countWhereP').mockReturnValue(new Promise(() => {}));
  await all.search('New');
  expect([all.rows().length, all.total(), counting.mock.calls.length]).toEqual([20, undefined, 1]);
});

it('searches numbers and texts, with wildcards where the list has them', async () => {
  await accounts.upsertLocalP([account(512, 'North'), account(3, 'Studio 12'), account(4, 'Abacus'), account(5, '*')]);
  const plain = list();
  const wild = list({ wildcards: true });
  const found = async (searched: typeof plain, term: string) => {
    await searched.search(term);
    return ids(searched.rows());
  };
  // Finds 512 by its number and 3 by its name, "Studio 12".
  expect(await found(plain, '12')).toEqual([3, 512]);
  // A quote must reach the query as plain text: it matches no name, and the state tells of no
  // match instead of a failure.
  expect(await found(plain, `'`)).toEqual([]);
  expect(plain.state()).toBe('no-match');
  expect(await found(plain, 'a*u')).toEqual([]);
  // With wildcards the star stands for the letters between, as in "Abacus", whatever their case.
  // The plain list above finds nothing for the same term.
  expect(await found(wild, 'a*u')).toEqual([4]);
  expect(await found(plain, '')).toEqual([3, 4, 5, 512]);
});

it('never shows the result of an older search over a newer one, and lets go of its page', async () => {
  await store(1, 30, 'Old');
  await store(31, 60, 'New');
  let release!: () => void;
  const held = new Promise<void>((resolve) => (release = resolve));
  const all = list();
  await all.search('Old');

  const slow = vi.fn(() => held);
  // Holds only reads for the older term. The calls are waited for below, so both the page and the
  // repeated search are surely under way before the newer search starts.
  beforeRead = (query) => searchedFor(query, 'Old') && slow();
  const page = all.loadMore();
  await vi.waitFor(() => expect(slow).toHaveBeenCalledTimes(1));
  const older = all.search('Old');
  await vi.waitFor(() => expect(slow).toHaveBeenCalledTimes(2));
  await all.search('New');
  // Both settle although their reads are still held: an endless scroll that waits for them goes on.
  await Promise.all([page, older]);
  // The array itself is remembered, so even an equal one set by a late answer would be noticed.
  const newer = all.rows();
  release();
  await new Promise((resolve) => setTimeout(resolve, 20));

  expect(all.rows()).toBe(newer);
  expect(newer.every(({ name }) => name === 'New')).toBe(true);
  expect(all.isSearching()).toBe(false);
  // The next page belongs to the newer search: 20 of its 30 rows were shown, and ten follow.
  await all.loadMore();
  expect(ids(all.rows())).toEqual(range(31, 60));
});

it('keeps what it has when a page fails, and goes on from there', async () => {
  await store(1, 30);
  const all = list();
  beforeRead = () => Promise.reject(new Error('The disk is gone'));
  // With no rows to fall back on, a failed read becomes the state of the whole list. Later
  // failures leave it ready.
  await all.enter();
  expect(all.state()).toBe('failed');

  beforeRead = () => undefined;
  await all.load();
  beforeRead = () => Promise.reject(new Error('The disk is gone'));
  await all.loadMore();
  await all.refresh();
  expect([all.state(), all.moreFailed(), all.rows().length]).toEqual(['ready', true, 20]);

  beforeRead = () => undefined;
  await all.loadMore();
  expect(all.moreFailed()).toBe(false);
  expect(ids(all.rows())).toEqual(range(1, 30));
});

it('follows writes once, without losing the place or repeating a row', async () => {
  // After two pages 40 of these 50 are shown, which leaves ten for the page after the writes.
  await store(101, 150, 'M');
  const all = list();
  await all.enter();
  await all.loadMore();
  const reads: WhereQuery[] = [];
  beforeRead = (query) => reads.push(query);

  // Five rows before the others: the next page begins with five that are shown already.
  for (let id = 1; id <= 5; id++) await store(id, id, 'A');
  // Of the 55 rows now stored, 15 lie beyond the first 40. Five of them are known already, so ten
  // are added.
  await all.loadMore();
  expect(new Set(all.rows()).size).toBe(all.rows().length);
  expect(reads).toHaveLength(1);

  await vi.waitFor(() => expect(all.rows()[0].name).toBe('A'));
  // Five separate writes lead to a single renewal, which covers all that was shown and not just
  // the first page.
  expect(reads).toHaveLength(2);
  expect(ids(all.rows())).toEqual([...range(1, 5), ...range(101, 150)]);

  all.leave();
  await store(6, 6, 'A');
  // Long enough for a list in view to have followed the write. A hidden one reads only when it is
  // entered again.
  await new Promise((resolve) => setTimeout(resolve, 350));
  expect(reads).toHaveLength(2);
  await all.enter();
  expect(all.rows()).toHaveLength(56);
});

it('waits for a query, and takes the one in force at each load', async () => {
  await store(1, 8);
  let current: WhereQuery | undefined = undefined;
  const all = list({ where: () => current });
  await all.enter();
  expect(all.state()).toBe('loading');
  // A plain variable tells nobody that it has changed, so the query is taken up only because load
  // asks for it again.
  current = { ...where, limit: 6 };
  await all.load();
  expect(all.rows()).toHaveLength(6);
});

it('starts anew with a new query, also with one that came while it was hidden', async () => {
  await store(1, 25, 'Old');
  await store(26, 60, 'New');
  const name = signal('Old');
  const complete = vi.fn(async (query: WhereQuery) => query);
  const named = (value: string): WhereQuery => ({
    ...where,
    rules: [...where.rules, { property: 'name', operator: '=', value }],
  });
  const all = list({ where: () => named(name()), complete });
  await all.enter();
  await all.loadMore();
  expect(ids(all.rows())).toEqual(range(1, 25));
  // Two pages were read, yet the query was completed once: pages of the same query share the
  // result.
  expect(complete).toHaveBeenCalledTimes(1);

  name.set('New');
  await vi.waitFor(() => expect(all.rows()[0].name).toBe('New'));
  // A new query starts with one page of 20, although 25 rows were shown before and 35 match now.
  expect([all.rows().length, all.isSearching()]).toEqual([20, false]);

  all.leave();
  name.set('Old');
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(all.rows()[0].name).toBe('New');
  await all.enter();
  expect(all.rows().map((row) => row.name)).toEqual(Array(20).fill('Old'));
});

it('follows writes to the tables that it names, and to no others', async () => {
  await store(1, 3);
  const all = list({ tables: ['addresses'] });
  await all.enter();
  const reads = vi.fn();
  beforeRead = reads;
  const news = injector.get(ViewUpdateService);
  const after = async (table: string) => {
    news.setUUidsMap({ uuidsMap: { 'some-uuid': table } });
    // The news is sent by hand and no row is written. Waiting beyond the gathering time makes a
    // count of 0 mean that no read came, not that it is still due.
    await new Promise((resolve) => setTimeout(resolve, WRITES_GATHERED + 50));
    return reads.mock.calls.length;
  };
  expect(await after('contacts')).toBe(0);
  expect(await after('addresses')).toBe(1);
});
