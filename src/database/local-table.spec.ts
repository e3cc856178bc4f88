/*
 * Takes `LocalTable` through whole round trips: records are saved, changed or removed, then read
 * back and compared. Each test starts with a new connection and a stopped clock, so that times can
 * be checked to the second. Much of it concerns what a later save may touch, which depends on the
 * values a record was read with and on its synchronisation times.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { MemoryConnection } from '../../testing/memory-connection';
import { clock } from '../core/clock';
import { Account } from './entities/accounts/account';
import { VisitCampaign } from './entities/visits/visit-campaign';
import { LocalTable } from './local-table';

/**
 * `values` comes last, so that a test can override any column. A record with a name alone would
 * fail with NOT NULL, as the last test shows.
 */
const account = (values: object = {}) => ({
  name: 'Verf & Wand',
  industry_id: 1,
  status_id: 110001,
  approval_status_id: 590003,
  sap_id: '0004711',
  axaptaid: '',
  general_email: '',
  general_phone: '',
  fax: '',
  website: '',
  searchterm: '',
  vat_number: '',
  ...values,
});

describe('LocalTable', () => {
  let connection: MemoryConnection;
  let table: LocalTable<Account>;

  beforeEach(async () => {
    connection = await MemoryConnection.open();
    table = new LocalTable(connection, Account, 'account');
    // Months count from zero here: this is 10:00 on 1 May.
    vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 1, 10));
  });

  const saved = async (values?: object) => (await table.save([account(values)]))[0];
  const stored = async (uuid: string) => (await table.findOne({ uuid }))!;

  it('gives a new row its uuid, its defaults and its markers', async () => {
    const record = account();
    const [row] = await table.save([record]);
    expect(row).toMatchObject({
      table: 'accounts',
      sap_id: '0004711',
      engagement_target: 0,
      created_at: '2024-05-01 10:00:00',
      updated_at: '2024-05-01 10:00:00',
      synced_at: null,
    });
    expect(row.needsSync()).toBe(true);
    expect(await stored(row.uuid)).toEqual(row);
    expect(record).not.toHaveProperty('uuid');
  });

  it('moves updated_at past synced_at, however the clock was set', async () => {
    // The row is two hours ahead of the stopped clock, so `synced_at` takes its 12:00:00. The edit
    // then gets 12:00:01, because the clock's 10:00:00 would make it look already sent.
    const row = await saved({ updated_at: '2024-05-01 12:00:00', created_at: '2024-05-01 12:00:00' });
    expect(row.synced_at).toBe('2024-05-01 12:00:00');
    row.name = 'Paint Point';
    await table.save([row]);
    expect((await stored(row.uuid)).updated_at).toBe('2024-05-01 12:00:01');
  });

  it('takes a record for new and unsent that is saved after its row was removed', async () => {
    const row = await saved({ id: 7, updated_at: '2024-05-01 12:00:00', created_at: '2024-05-01 12:00:00' });
    await table.remove([row.uuid]);
    row.name = 'Paint Point';
    // `row` still remembers its saved values, but writing the difference alone would lose the
    // rest: the whole record has to be inserted again.
    await table.save([row]);
    const again = await stored(row.uuid);
    expect(again).toMatchObject({ name: 'Paint Point', sap_id: '0004711', synced_at: null });
    expect(again.updated_at! > '2024-05-01 12:00:00').toBe(true);
  });

  it('writes only what the screen changed since it read the record', async () => {
    const { uuid } = await saved({ created_at: '2024-05-01 09:00:00' });
    const onScreen = await stored(uuid);
    const fromServer = { uuid, id: 12, name: 'Renamed', synced_at: '2024-05-01 11:00:00', noRefreshUpdateAt: true };
    await table.save([fromServer]);

    // `onScreen` still holds the old name and no id. Neither differs from what was read, so the
    // route alone is written.
    onScreen.route = 'North';
    await table.save([onScreen]);
    expect(await stored(uuid)).toMatchObject({ id: 12, name: 'Renamed', route: 'North' });

    onScreen.route = 'South';
    await table.save([onScreen]);
    expect(await stored(uuid)).toMatchObject({ name: 'Renamed', route: 'South' });

    // The copy is a new object without remembered values; even so, its nulls must not erase the id
    // and the synchronisation time.
    const copy = JSON.parse(JSON.stringify(onScreen));
    await table.save([{ ...copy, id: null, synced_at: null }]);
    expect(await stored(uuid)).toMatchObject({ id: 12, synced_at: '2024-05-01 11:00:00' });
  });

  it('deletes rows of tables that only the device has', async () => {
    const links = new LocalTable(connection, VisitCampaign, 'link');
    const [first, second] = await links.save([{ visit_id: 1 }, { visit_id: 2 }]);
    await links.markOrRemove([first.id]);
    expect(await links.find({})).toEqual([second]);
  });

  it.each([40, 600])('finds %i matches of a search page by page, in the order of their names', async (matches) => {
    // 7 and 1000 share no factor, so each id from 0 to 999 comes up once, but out of order: 0, 7,
    // 14. Insertion order thus cannot pass for name order.
    const id = (place: number) => (place * 7) % 1000;
    const all = Array.from({ length: 1000 }, (_, i) => ({ id: id(i), parent_id: id(i) < matches ? 1 : 2 }));
    await table.save(all.map((row) => account({ ...row, name: `Store ${String(row.id).padStart(3, '0')}` })));
    const dealer = { table: 'accounts', alias: 'dealer', property: 'id', joinProperty: 'parent_id' };
    // Ids below `matches` have account 1 as dealer, the one name that the pattern fits. 40 matches
    // stay under the limit `FEW` of 500 and are read by their keys; 600 exceed it and are read in
    // sorted order.
    const search = {
      condition: 'AND' as const,
      rules: [{ property: 'dealer.name', operator: 'like', value: '%001%' }],
    };
    const page = { ...search, orderBy: { sort: 'name' }, limit: 2, offset: 30 };
    expect((await table.findWhere(page, [dealer])).map(({ name }) => name)).toEqual(['Store 030', 'Store 031']);
    expect(await table.count(search, [dealer])).toBe(matches);
  });

  it('changes nothing when a value does not fit or a statement fails', async () => {
    const row = await saved();
    await expect(table.save([{ uuid: row.uuid, name: 'A' }, account({ status_id: 'open' })])).rejects.toThrow(
      'Column status_id of accounts takes a whole number, not "open"',
    );
    // The first record is valid by itself, so a name 'A' in the table would show that half of a
    // failed save was kept.
    await expect(table.save([{ uuid: row.uuid, name: 'A' }, { name: 'B' }])).rejects.toThrow('NOT NULL');
    await expect(table.update(row.uuid, { nmae: 'A' })).rejects.toThrow('Table accounts has no column "nmae"');
    expect(await table.find({})).toEqual([row]);
  });
});
