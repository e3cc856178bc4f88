/*
 * Sends list reads through a back end that starts empty and checks the rows, the refusals and the
 * related data in the answers. One load before the first test fills accounts, tasks and
 * delegations, and the tests share them, so a changed row can alter the outcome of several cases.
 * The three small builders make the query trees, and callerOf gives the function that sends them
 * as one signed-in user. The accounts name owners that are not loaded here: the back end must hold
 * its users even when it is created empty.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { modelType } from '../src/services/system/model-type';
import { createBackend } from './backend';
import { callerOf, listOf, type Call } from './caller';
import type { RemoteQuery, RemoteRule } from './query';

/**
 * The id repeats the field; the server looks at the field alone when it builds its test.
 */
const rule = (field: string, operator: string, value: unknown): RemoteRule => ({ id: field, field, operator, value });
/**
 * Called without rules it gives an empty group, which every row fits.
 */
const and = (...rules: RemoteQuery['rules']): RemoteQuery => ({ condition: 'AND', rules });
const or = (...rules: RemoteQuery['rules']): RemoteQuery => ({ condition: 'OR', rules });

describe('list queries', () => {
  const backend = createBackend({ empty: true });
  let call: Call;

  beforeAll(() => {
    call = callerOf(backend, 'rep.quorvane');
    // Columns that no query below asks about, spread into each task.
    const task = { subject: '', completion_percentage: 0, category_id: 1, priority_id: 1, project_id: 0 };
    const { data } = backend;
    // Owner 1004 is a Dutch user, 1013 a Hungarian one.
    data.load('accounts', [
      { uuid: 'a', id: 1, name: 'Ant', owner_id: 1004, type_id: 1, parent_id: null, updated_at: '2024-01-01 00:00:00' },
      { uuid: 'b', id: 2, name: 'Bee', owner_id: 1004, type_id: 2, parent_id: 1, updated_at: '2024-02-01 00:00:00' },
      { uuid: 'c', id: 3, name: 'Cat', owner_id: 1013, type_id: 3, parent_id: 1, updated_at: '2024-03-01 00:00:00' },
    ]);
    // Task N hangs on account N, so the uuids that come back tell which accounts met a condition
    // on "account.…".
    data.load(
      'tasks',
      [1, 2, 3].map((account) => ({
        ...task,
        uuid: `task ${account}`,
        account_id: account,
        taskable_type: modelType('Account'),
        taskable_id: account,
        status_id: 350001,
      })),
    );
    // The two ways to hand over accounts. d1 covers all accounts of owner 1013, so it reaches Cat
    // without a link row. d2 has all_accounts 0 and reaches just the accounts linked to it. Bee
    // belongs to 1004, who is the receiver in both, so it must stay out of the delegation case.
    data.load('owner_delegations', [
      {
        uuid: 'd1',
        id: 1,
        source_user_id: 1013,
        target_user_id: 1004,
        all_accounts: 1,
        updated_at: '2024-05-01 00:00:00',
      },
      {
        uuid: 'd2',
        id: 2,
        source_user_id: 1012,
        target_user_id: 1004,
        all_accounts: 0,
        updated_at: '2024-05-01 00:00:00',
      },
    ]);
    // Links delegation 2 to Ant, the one account that d2 hands over.
    data.load('account_owner_delegation', [{ uuid: 'l1', owner_delegation_id: 2, account_id: 1 }]);
  });

  // Each case holds a name, a path, a query and the uuids expected in that order. Ant has no
  // parent, so "not_equal 7" drops it although null differs from 7. "in [3, 1, 3]" becomes the set
  // 3, 1 and its rows are sorted by id, which gives a, c. In the last case the path account, owner
  // is cut from "account.owner.country_id", and country_id is then asked of the users: 99 fits the
  // owner of Cat, hence task 3.
  it.each<[string, string, RemoteQuery, string[]]>([
    ['equal', 'accounts', and(rule('name', 'equal', 'Bee')), ['b']],
    ['numbers given as text', 'accounts', and(rule('id', 'equal', '2')), ['b']],
    ['not_equal leaves empty columns out', 'accounts', and(rule('parent_id', 'not_equal', 7)), ['b', 'c']],
    ['not_in leaves empty columns out', 'accounts', and(rule('parent_id', 'not_in', [7])), ['b', 'c']],
    ['in keeps the order of the ids and repeats nothing', 'accounts', and(rule('id', 'in', [3, 1, 3])), ['a', 'c']],
    ['an empty in fits nothing', 'accounts', and(rule('id', 'in', [])), []],
    [
      'greater_or_equal includes the date itself',
      'accounts',
      and(rule('updated_at', 'greater_or_equal', '2024-02-01 00:00:00')),
      ['b', 'c'],
    ],
    [
      'nested groups',
      'accounts',
      and(rule('owner_id', 'equal', 1004), or(rule('type_id', 'equal', 1), rule('type_id', 'equal', 3))),
      ['a'],
    ],
    [
      'an "OR" at the top is not narrowed by its keys',
      'accounts',
      or(rule('id', 'equal', 1), rule('name', 'equal', 'Cat')),
      ['a', 'c'],
    ],
    ['a group without rules', 'accounts', and(), ['a', 'b', 'c']],
    ['dotted fields', 'tasks', and(rule('account.updated_at', 'greater_or_equal', '2024-02-15 00:00:00')), ['task 3']],
    [
      'dotted fields over two steps',
      'tasks',
      and(rule('account.owner.country_id', 'equal', 152)),
      ['task 1', 'task 2'],
    ],
    [
      'delegations of one account and of an owner',
      'accounts',
      or(rule('ownerDelegations.updated_at', 'greater_or_equal', '2024-04-01 00:00:00')),
      ['a', 'c'],
    ],
    [
      'relation groups, whose fields repeat the path',
      'tasks',
      and({
        ...and({
          ...and(rule('account.owner.country_id', 'equal', 99)),
          relation: { name: 'owner', table: 'users' },
        }),
        relation: { name: 'account', table: 'accounts' },
      }),
      ['task 3'],
    ],
  ])('%s', async (_, path, query, uuids) => {
    const { body } = await call(listOf(path, { query }));
    // Compares order as well as content, so a list that comes back unsorted fails too.
    expect(body.data.map((row: { uuid: string }) => row.uuid)).toEqual(uuids);
  });

  // Each of these must fail before rows are sent. "constructor" is a good probe because plain
  // objects inherit a property of that name: a lookup that does not ask for own keys would find it
  // and go on. The fourth case names a relation that exists, but with a table that is not its own.
  it.each<[string, object]>([
    ['an unknown column', { query: and(rule('constructor', 'equal', 1)) }],
    ['an unknown operator', { query: and(rule('name', 'constructor', 1)) }],
    ['an unknown relation', { query: and(rule('constructor.name', 'equal', 1)) }],
    ['another table than the relation has', { query: and({ ...and(), relation: { name: 'owner', table: 'tasks' } }) }],
    ['a query without rules', { query: { condition: 'AND' } }],
    ['an unknown include', { include: ['friend'] }],
    ['an unknown field', { fields: ['colour'] }],
  ])('refuses %s', async (_, parameters) => {
    expect((await call(listOf('accounts', { ...parameters }))).status).toBe(422);
  });

  it('sends the row that a polymorphic pair of columns names, and none of another model', async () => {
    // Both rows carry the same id and differ in the model alone, so a lookup that ignored the type
    // would find the user twice.
    const pair = (model: string) => ({ attendable_type: modelType(model), attendable_id: 1004 });
    backend.data.load('attendees', [
      { uuid: 'user', ...pair('User') },
      { uuid: 'contact', ...pair('Contact') },
    ]);
    const { data } = (await call(listOf('attendees', { include: ['attendable'] }))).body;
    // A single related row comes wrapped in data; where nothing fits, data is null and the key
    // stays.
    expect(data.map((row: { attendable: { data: unknown } }) => row.attendable.data)).toEqual([
      expect.objectContaining({ fullname: 'Eva Vermeer' }),
      null,
    ]);
  });

  it('sends related rows and chosen fields', async () => {
    // Skips the first row, Ant, and takes Bee, which has both an owner and a parent.
    const [, bee] = (
      await call(listOf('accounts', { fields: ['name'], include: ['owner', 'parent', 'primaryAddress'] }))
    ).body.data;
    // An exact comparison: a column that was not asked for, such as uuid, would make it fail. The
    // included rows come beside the chosen fields without being named there. No address is loaded,
    // so primaryAddress shows the empty form.
    expect(bee).toEqual({
      name: 'Bee',
      owner: { data: expect.objectContaining({ fullname: 'Eva Vermeer' }) },
      parent: { data: expect.objectContaining({ name: 'Ant' }) },
      primaryAddress: { data: null },
    });
  });
});
