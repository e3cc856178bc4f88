/*
 * Measures the database layer in a browser page and hands the figures to whoever calls the global
 * function. The synchronisation comes first, as it empties its tables after each round. Then
 * follow bulk saves into an empty table, pages of a list over 100,000 rows, and single saves into
 * that full table. Bulk saves and pages are each paired with a bare statement on the same
 * database, so the ratio shows what the layers above it cost.
 */
import { provideHttpClient } from '@angular/common/http';
import { provideZonelessChangeDetection } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import { translationProviders } from '../../src/core/translation.providers';
import type { Connection, Statement } from '../../src/database/connection';
import { DatabaseService } from '../../src/database/database.service';
import { Account } from '../../src/database/entities/accounts/account';
import { Address } from '../../src/database/entities/accounts/address';
import { LocalTable } from '../../src/database/local-table';
import { NativeHttp } from '../../src/platform/native-http';
import type { Credentials } from '../../src/session/auth.service';
import { median, ratio, timed, type Figures } from './budgets';
import { measureFirstSync, RecordingHttp } from './first-sync';

const ROWS = 100_000;
const BULK = 10_000;
/**
 * Three of these contain the "an" that the list searches for: Granite, Lantern and Canyon. With
 * two words to a name, 51 of 100 successive names match.
 */
const NAMES = ['Harbour', 'Meadow', 'Granite', 'Copper', 'Willow', 'Summit', 'Lantern', 'Orchard', 'Canyon', 'Beacon'];

/** Runs in the browser, on the app's own services and worker. */
async function measure(credentials: Credentials): Promise<Figures> {
  const { injector } = await createApplication({
    providers: [
      provideZonelessChangeDetection(),
      provideHttpClient(),
      translationProviders(),
      { provide: NativeHttp, useClass: RecordingHttp },
    ],
  });
  const database = injector.get(DatabaseService);
  await database.openDatabase('bench');
  const firstSync = await measureFirstSync(injector, credentials);

  // Keeps what was asked last, so that the very same query can be timed without the layers above it.
  let asked: Statement | undefined;
  const connection: Connection = {
    // Assigns and passes on in one step, so the layers above get their rows as usual. Only the
    // last query is kept.
    rows: (statement) => database.rows((asked = statement)),
    run: (statements) => database.run(statements),
    exclusive: (work) => database.exclusive(work),
  };
  const accounts = new LocalTable(connection, Account, 'accounts');
  const addresses = new LocalTable(connection, Address, 'addresses');
  const empty = () => database.run([{ sql: 'DELETE FROM accounts' }]);

  const bulk = { ours: [] as number[], bare: [] as number[] };
  for (let round = 0; round < 7; round++) {
    const records = Array.from({ length: BULK }, (_, i) => account(i));
    bulk.ours.push(await timed(() => accounts.save(records)));
    // Reads back what the engine has stored, so the bare statement writes the same values in the
    // column order of the table. This must come before the table is emptied.
    const bare = bulkInsert('accounts', await database.rows({ sql: 'SELECT * FROM accounts' }));
    // Both sides insert into an empty table; otherwise the second would meet the ids of the first.
    await empty();
    bulk.bare.push(await timed(() => database.run([bare])));
    await empty();
  }

  for (let from = 0; from < ROWS; from += BULK) {
    const ids = Array.from({ length: BULK }, (_, i) => from + i);
    await accounts.save(ids.map(account));
    // Account and address share their id, one to one. The factor 7 gives the city another name
    // than the account: id 3 lives in "Meadow Granite 21".
    await addresses.save(ids.map((id) => ({ id, account_id: id, type_id: 1, city: nameOf(id * 7), main_address: 1 })));
  }
  const list = { ours: [] as number[], bare: [] as number[] };
  const relation = { table: 'addresses', alias: 'address', property: 'account_id', joinProperty: 'id' };
  // Starts at 1, as the figure is about a next page: the offsets run from 50 to 450.
  for (let page = 1; page <= 9; page++) {
    const nextPage = () =>
      accounts.findWhere(
        {
          condition: 'OR',
          rules: ['name', 'address.city'].map((property) => ({ property, operator: 'like', value: '%an%' })),
          orderBy: { sort: 'name', caseInsensitive: true },
          limit: 50,
          offset: page * 50,
        },
        [relation],
      );
    list.ours.push(await timed(nextPage));
    // Taken right after the timed call, while it is still the statement of this page.
    const query = asked!;
    list.bare.push(await timed(() => database.rows(query)));
  }

  const saves: number[] = [];
  const [record] = await accounts.find({ id: 500 });
  for (let round = 0; round < 50; round++) {
    // The text differs in each round, so there is always a change to write.
    record.remarks = `Visited ${round} times`;
    saves.push(await timed(() => accounts.save([record])));
  }
  await database.closeDatabaseP();
  return {
    bulkSave: ratio(bulk.ours, bulk.bare),
    nextPage: ratio(list.ours, list.bare),
    save: { value: median(saves) },
    firstSync,
  };
}

/** All values of all rows, as one writes it without knowing what they share. */
function bulkInsert(table: string, rows: unknown[][]): Statement {
  // The first row sets the number of columns, so there must be one. Three columns give "value->>0,
  // value->>1, value->>2".
  const values = rows[0].map((_, place) => `value->>${place}`).join(', ');
  return { sql: `INSERT INTO ${table} SELECT ${values} FROM jsonb_each(?)`, values: [JSON.stringify(rows)] };
}

/**
 * The last two digits choose the words and the number keeps names apart: 123 gives "Copper Granite
 * 123".
 */
function nameOf(i: number): string {
  return `${NAMES[i % 10]} ${NAMES[Math.floor(i / 10) % 10]} ${i}`;
}

function account(id: number): object {
  const texts = { sap_id: `${id}`, axaptaid: '', general_email: `info@${id}.example`, general_phone: '', fax: '' };
  const numbers = { industry_id: 1, status_id: 110001, approval_status_id: 1 };
  return { id, name: nameOf(id), website: '', searchterm: nameOf(id), vat_number: '', ...texts, ...numbers };
}

// Functions of a module are not visible from outside. The runner waits for this name before it
// calls it.
Object.assign(globalThis, { measure });
