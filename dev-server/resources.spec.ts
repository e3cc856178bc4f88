/*
 * Checks how rows are created, changed, deleted and paged, and then the cases, downloads and log.
 * The first block builds a new back end for each test and holds its clock still, so ids start at 1
 * and times can be compared exactly. The second block shares one back end, so rows and log entries
 * stay from test to test. Requests go through call; some tests also reach into the back end's data
 * to prepare or compare rows.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { CaseInternalStatus } from '../src/database/entities/cases/case';
import { createBackend, type Backend } from './backend';
import { callerOf, listOf, type Call } from './caller';

/**
 * Months count from 0, so 4 is May: 2024-05-01 12:00:00 UTC.
 */
const START = Date.UTC(2024, 4, 1, 12);
/**
 * type_id is required, as the refusals below show; city gives the tests something to change.
 */
const address = { type_id: 230001, city: 'Breda' };

describe('resources', () => {
  let backend: Backend;
  let call: Call;

  beforeEach(() => {
    // The clock stands at START until a test moves it.
    backend = createBackend({ empty: true, now: () => START });
    call = callerOf(backend, 'rep.quorvane');
  });

  it('creates an unknown uuid with PATCH, stamped by its own clock', async () => {
    // The id and both times are the caller's own wishes; the answer must show id 1, the server's
    // time and an empty synced_at instead.
    const sent = { ...address, id: 77, synced_at: '2030-01-01 00:00:00', updated_at: '2030-01-01 00:00:00' };
    const created = await call('PATCH addresses/u1', sent);
    const now = '2024-05-01 12:00:00';
    const stamped = { uuid: 'u1', id: 1, city: 'Breda', created_at: now, updated_at: now, synced_at: null };
    expect(created).toMatchObject({ status: 200, body: { data: stamped } });
    expect(created.headers.get('Date')).toBe('Wed, 01 May 2024 12:00:00 GMT');

    // 90 seconds turn 12:00:00 into 12:01:30. Just updated_at follows; created_at keeps the first
    // time.
    backend.clock.move(90);
    const changed = await call('PATCH addresses/u1', { city: 'Gent' });
    expect(changed.body.data).toMatchObject({ ...stamped, city: 'Gent', updated_at: '2024-05-01 12:01:30' });
    expect((await call('POST addresses', { ...address, uuid: 'u2' })).body.data.id).toBe(2);
  });

  // A caller that got no answer may send the same POST again; the uuid shows that it is the same
  // row.
  it('creates a row once when a POST comes again', async () => {
    await call('POST addresses', { ...address, uuid: 'u1' });
    await call('POST addresses', { ...address, uuid: 'u1' });
    expect(backend.data.rows('addresses')).toHaveLength(1);
  });

  // The row u1 exists in each case. The missing column is tried on u2, because a PATCH of u1 may
  // leave out what the row already has, while one of an unknown uuid has to create a whole row.
  it.each<[string, string, object]>([
    ['an unknown column', 'PATCH addresses/u1', { colour: 'red' }],
    ['a value that the column cannot hold', 'PATCH addresses/u1', { type_id: 'home' }],
    ['an empty required column', 'PATCH addresses/u1', { type_id: null }],
    ['a missing required column', 'PATCH addresses/u2', { city: 'Gent' }],
    ['another uuid', 'PATCH addresses/u1', { uuid: 'u9' }],
    ['a deletion in disguise', 'PATCH addresses/u1', { deleted_at: '2024-01-01 00:00:00' }],
  ])('refuses %s and changes nothing', async (_, request, values) => {
    await call('PATCH addresses/u1', address);
    const before = backend.data.rows('addresses');
    expect((await call(request, values)).status).toBe(422);
    // Compares the whole table, so a half-applied change shows up, and so does a u2 that was
    // created after all.
    expect(backend.data.rows('addresses')).toEqual(before);
  });

  it('refuses changes of marked rows', async () => {
    await call('PATCH addresses/u1', address);
    // Marks a uuid, not a table. Reading the row still works, as the last line of the test shows.
    backend.refused.add('u1');
    expect((await call('PATCH addresses/u1', { city: 'Gent' })).status).toBe(422);
    expect((await call('GET addresses/u1')).body.data.city).toBe('Breda');
  });

  it('tells deleted rows from unknown ones', async () => {
    await call('PATCH addresses/u1', address);
    expect((await call('DELETE addresses/u1')).status).toBe(204);
    // For a deleted row, writes give 422 and a read 404; an unknown uuid and an unknown table give
    // 404.
    const again = ['DELETE addresses/u1', 'PATCH addresses/u1', 'GET addresses/u1', 'GET addresses/u9', 'GET trees'];
    // The statuses come in the order of the requests, whichever ends first.
    const statuses = await Promise.all(
      again.map(async (request) => (await call(request, request.startsWith('PATCH') ? {} : undefined)).status),
    );
    expect(statuses).toEqual([422, 422, 404, 404, 404]);
    expect((await call('GET addresses')).body).toMatchObject({ data: [], meta: { pagination: { total: 0 } } });
  });

  it('keeps rows on their pages while others are changed and added', async () => {
    for (let place = 1; place <= 5; place++)
      backend.data.insert('addresses', { ...address, city: 'Breda', uuid: `u${place}` });
    // Gives the uuids of one page as a single text, with the total of the whole list.
    const page = async (page: number, more = {}) => {
      const { data, meta } = (await call(listOf('addresses', { limit: 2, page, ...more }))).body;
      return [data.map((row: { uuid: string }) => row.uuid).join(' '), meta.pagination.total];
    };
    expect(await page(1)).toEqual(['u1 u2', 5]);
    // Changing u1 must not move it, and the later u0 must go to the end although its uuid sorts
    // first. Page 2 therefore stays u3 u4 while the total grows to 6.
    backend.data.change('addresses', 'u1', { street: 'Kade' });
    backend.data.insert('addresses', { ...address, uuid: 'u0' });
    expect(await page(2)).toEqual(['u3 u4', 6]);
    // All six rows have the same city, so the sort ties throughout and the order of creation has
    // to decide.
    expect(await page(2, { sort: '-city' })).toEqual(['u3 u4', 6]);
    // A row that leaves the list moves the others; the total gives it away.
    backend.data.remove('addresses', 'u1');
    // Without u1 the pages are u2 u3, u4 u5 and u0.
    expect(await page(3)).toEqual(['u0', 5]);
  });

  it('tells how many pages there are, 50 rows each by default', async () => {
    for (let place = 0; place < 51; place++) backend.data.insert('addresses', address);
    // Page 2 holds the one row left over after 50. The empty no-owner parameter does not narrow
    // the list: the total is still 51.
    const { body } = await call('GET addresses?page=2&no-owner=');
    expect(body.meta.pagination).toEqual({ total: 51, count: 1, per_page: 50, current_page: 2, total_pages: 2 });
  });
});

describe('the other back ends', () => {
  const backend = createBackend({ empty: true });
  const call = callerOf(backend, 'rep.quorvane');

  it('creates cases with a uuid of their own and lists those that a filter names', async () => {
    const cases = '/cases/cmapi/cases';
    const { uuid } = (await call(`POST ${cases}`, { summary: 'Wrong colour', account_id: 11 })).body.data;
    await call(`POST ${cases}`, { summary: 'Late', account_id: 12 });
    const of = async (...accounts: number[]) => {
      // Without accounts the "or" list is empty and must fit nothing, unlike an empty group in the
      // other list queries, which fits all rows.
      const either = { or: accounts.map((account) => ({ account_id: account })) };
      const filter = { where: { and: [either, { internal_status_sid: CaseInternalStatus.OPEN }] } };
      return (await call(listOf(cases, { filter }))).body.data.map((row: { uuid: string }) => row.uuid);
    };
    // Finding the first case under this filter also shows that new cases start as open. For two
    // accounts just the number is checked, not the order.
    expect([await of(11), await of(), (await of(11, 12)).length]).toEqual([[uuid], [], 2]);
  });

  it.each(['documents', 'attachments'])('opens %s for browsers, which have no login', async (table) => {
    // One row serves both tables, so it carries the text as name and as title.
    backend.data.load(table, [{ uuid: 'd', name: 'Shelf (plan)', title: 'Shelf (plan)', type_id: 220016 }]);
    // Goes straight to fetch, because call would act as the signed-in user.
    const answer = await backend.fetch(new Request(`http://localhost/backends/api/api/${table}/d/download`));
    expect([answer.status, answer.headers.get('Content-Type')]).toEqual([200, 'application/pdf']);
    // Parentheses enclose text in a PDF, so those inside the title need a backslash. Tj is the
    // operator that shows the text.
    expect(await answer.text()).toContain('(Shelf \\(plan\\)) Tj');
  });

  it('keeps the last 1,000 log entries', async () => {
    // 0 up to and including 1000 makes 1,001 entries, one more than is kept, so entry 0 drops out
    // and entry 1 comes first.
    for (let number = 0; number <= 1000; number++) await call('POST /log/log', { number });
    expect([backend.log.length, backend.log[0]]).toEqual([1000, { number: 1 }]);
  });
});
