import { beforeAll, describe, expect, it } from 'vitest';
import { MemoryConnection } from '../../testing/memory-connection';
import { Account } from './entities/accounts/account';
import { Contact } from './entities/contacts/contact';
import { LocalTable } from './local-table';
import type { JoinRelation, WhereGroup, WhereQuery, WhereRule } from './where-query';

const REQUIRED = {
  industry_id: 1,
  status_id: 1,
  approval_status_id: 590001,
  axaptaid: '',
  general_email: '',
  general_phone: '',
  fax: '',
  website: '',
  searchterm: '',
  vat_number: '',
};
const ACCOUNTS = [
  { uuid: 'a', id: 1, name: "Anna's paints", sap_id: '007', type_id: 5, route: null, parent_name: 'b' },
  { uuid: 'b', id: 2, name: 'bruns 100%', sap_id: '', type_id: null, route: 'North', parent_name: 'A' },
  {
    uuid: 'c',
    id: 3,
    name: 'Color',
    sap_id: '7',
    type_id: 5,
    route: 'South',
    parent_name: 'C',
    deleted_at: '2024-01-01 00:00:00',
  },
];
const CONTACTS = [
  { uuid: 'x', first_name: 'Zoe', last_name: 'B', account_id: 1 },
  { uuid: 'y', first_name: 'Ali', last_name: 'A', account_id: 1 },
];
const contacts: JoinRelation[] = [{ table: 'contacts', alias: 'contact', property: 'account_id', joinProperty: 'id' }];

describe('where-queries', () => {
  let accounts: LocalTable<Account>;

  beforeAll(async () => {
    const connection = await MemoryConnection.open();
    accounts = new LocalTable(connection, Account, 'account');
    await accounts.save(ACCOUNTS.map((row) => ({ ...REQUIRED, ...row })));
    await new LocalTable(connection, Contact, 'contact').save(CONTACTS);
  });

  const found = async (query: Partial<WhereQuery>, relations?: JoinRelation[]) =>
    (await accounts.findWhere({ condition: 'AND', rules: [], orderBy: { sort: 'uuid' }, ...query }, relations))
      .map(({ uuid }) => uuid)
      .join('');

  it.each<[string, WhereRule | WhereGroup, string]>([
    ['null with "="', { property: 'deleted_at', operator: '=', value: null }, 'ab'],
    ['null with "is not"', { property: 'type_id', operator: 'is not', value: null }, 'ac'],
    ['null with another operator adds nothing', { property: 'type_id', operator: '>', value: null }, 'abc'],
    ['a missing value with "="', { property: 'type_id', operator: '=' }, ''],
    ['a missing value with "!="', { property: 'type_id', operator: '!=' }, 'ac'],
    ['a quote in what was typed', { property: 'name', operator: 'like', value: "%a's%" }, 'a'],
    ['a list without its empty entries', { property: 'id', operator: 'in', value: [0, null, 2] }, 'b'],
    [
      'a list of texts with an empty one',
      { property: 'sap_id', operator: 'in', type: 'string', value: ['', '7'] },
      'bc',
    ],
    ['a list of numbers for a column of texts', { property: 'sap_id', operator: 'in', value: [7] }, 'c'],
    ['an empty list', { property: 'id', operator: 'in', value: [] }, ''],
    ['an empty "not in" list', { property: 'type_id', operator: 'not in', value: [] }, 'abc'],
    ['a group without conditions', { condition: 'OR', rules: [] }, 'abc'],
    [
      'a nested group',
      {
        condition: 'OR',
        rules: [
          { property: 'account.route', operator: '=', value: 'North' },
          { property: 'id', operator: '>=', value: 3 },
        ],
      },
      'bc',
    ],
  ])('%s', async (_, rule, rows) => {
    expect(await found({ rules: [rule] })).toBe(rows);
  });

  it.each([
    ['MALERBEDARF MÜLLER', 'müller'],
    ['Farby Śnieżka', 'śnieżka'],
    ['farby śnieżka', 'ŚNIEŻKA'],
    ['ÇİÇEK BOYA', 'çiçek'],
    ['İzmir Boya', 'izmir'],
    ['Hauptstrasse 5', 'straße'],
  ])('finds "%s" by "%s"', async (name, text) => {
    await accounts.save([{ ...REQUIRED, sap_id: '', uuid: 'd', name }]);
    expect(await found({ rules: [{ property: 'name', operator: 'like', value: `%${text}%` }] })).toBe('d');
    await accounts.remove(['d']);
  });

  it('puts names in the order of the alphabet, whatever their case and accents', async () => {
    const names = ['Écru', 'zoe', '颜色', 'Żółw', 'eisen', 'Zink', 'Eder', 'łata', 'Leim'];
    await accounts.save(names.map((name, id) => ({ ...REQUIRED, sap_id: '', uuid: `n${id}`, id: 100 + id, name })));
    const rows = await accounts.findWhere({
      condition: 'AND',
      rules: [{ property: 'id', operator: '>=', value: 100 }],
      orderBy: { sort: 'name', caseInsensitive: true },
    });
    const sorted = ['Écru', 'Eder', 'eisen', 'łata', 'Leim', 'Zink', 'zoe', 'Żółw', '颜色'];
    expect(rows.map(({ name }) => name)).toEqual(sorted);
    await accounts.remove(rows.map(({ uuid }) => uuid));
  });

  it('finds nothing by a value that is missing', async () => {
    expect(await accounts.find({ type_id: undefined })).toEqual([]);
  });

  it.each<[string, WhereQuery['orderBy'], string]>([
    ['an own column that a joined table has too', { sort: 'name', caseInsensitive: true }, 'abc'],
    [
      'several columns, each without case',
      { sort: 'type_id, parent_name', caseInsensitive: true, order: 'DESC' },
      'bca',
    ],
    ['a joined column', { sort: 'contact_first_name', order: 'DESC' }, 'abc'],
    ['an expression', { sort: "COALESCE(route, 'Z, id')", order: 'DESC' }, 'acb'],
  ])('sorts by %s', async (_, orderBy, rows) => {
    expect(await found({ orderBy, groupBy: 'id' }, contacts)).toBe(rows);
  });

  it('keeps own values beside joined ones, and counts each row once', async () => {
    const query: WhereQuery = { condition: 'AND', rules: [{ property: 'id', operator: '=', value: 1 }] };
    const rows = await accounts.findWhere({ ...query, limit: 1, offset: 1 }, contacts);
    expect(rows).toEqual([expect.objectContaining({ uuid: 'a', contact_last_name: expect.any(String) })]);
    expect(await accounts.count(query, contacts)).toBe(1);

    const [own] = await accounts.find({ uuid: 'b' }, [
      { table: 'std_list_items', alias: 'status', property: 'id', joinProperty: 'status_id' },
    ]);
    expect(own).toMatchObject({ status_id: 1, status_value: null });
  });

  it.each([
    [{ rules: [{ property: 'nmae', operator: '=', value: 1 }] }, 'has no column "nmae"'],
    [{ rules: [{ property: 'x.name', operator: '=', value: 1 }] }, 'No table is joined as "x"'],
    [{ rules: [{ property: 'id', operator: '= 1 OR 1 =', value: 1 }] }, 'Unknown operator'],
    [{ rules: [{ property: 'id', operator: 'in', value: 1 }] }, 'takes a list'],
    [{ rules: [{ property: 'id', operator: '=', value: { a: 1 } }] }, 'not with {"a":1}'],
    [{ rules: [], condition: 'OR 1=1 --' as never }, 'joined by AND or OR'],
  ])('refuses %j', async (query, message) => {
    await expect(found(query)).rejects.toThrow(message);
  });
});
