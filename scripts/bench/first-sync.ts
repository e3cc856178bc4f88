/*
 * Times the first synchronisation of three services against a plain fetch and insert of the same
 * data. The recording HTTP service notes the requests that the engine makes in a round, and the
 * bare side then repeats them in the same order. Both sides start from empty tables and must end
 * with the same number of rows. The medians of the rounds make the ratio.
 */
import { Injectable, type Injector } from '@angular/core';
import { DatabaseService } from '../../src/database/database.service';
import type { SyncableEntity } from '../../src/database/entity';
import { quoted, type TableInfo } from '../../src/database/table-info';
import { NativeHttp, type HttpAnswer, type HttpRequest } from '../../src/platform/native-http';
import { AuthService, type Credentials } from '../../src/session/auth.service';
import { AccountService } from '../../src/services/accounts/account.service';
import { AddressService } from '../../src/services/accounts/address.service';
import { AccountContactService } from '../../src/services/contacts/account-contact.service';
import type { BaseRemoteModelService } from '../../src/sync/base-remote-model.service';
import { ratio, timed, type Measured } from './budgets';

const ROUNDS = 3;

/** Keeps what was asked, so that the very same requests can be made without the engine. */
@Injectable()
export class RecordingHttp extends NativeHttp {
  requests: HttpRequest[] = [];

  /**
   * The request is noted before it is sent, so the order is that of asking, and one that fails is
   * kept as well.
   */
  override send(request: HttpRequest): Promise<HttpAnswer> {
    this.requests.push(request);
    return super.send(request);
  }
}

/** Reads the accounts of a representative with their contacts and addresses, into empty tables each time. */
export async function measureFirstSync(injector: Injector, credentials: Credentials): Promise<Measured> {
  const database = injector.get(DatabaseService);
  // The cast holds only where the injector provides RecordingHttp for NativeHttp, as the page of
  // the benchmark does.
  const http = injector.get(NativeHttp) as RecordingHttp;
  const services: BaseRemoteModelService<SyncableEntity>[] = [
    injector.get(AccountService),
    injector.get(AccountContactService),
    injector.get(AddressService),
  ];
  const tables = services.map((service) => service.getRepository().info);
  // Deletes the rows but keeps the tables, and does so for all three services in one run.
  const empty = () => database.run(tables.map(({ name }) => ({ sql: `DELETE FROM ${name}` })));
  const count = async () => {
    const counts = await Promise.all(services.map((service) => service.countWhereP()));
    return counts.reduce((sum, rows) => sum + rows);
  };
  await injector.get(AuthService).login(credentials);

  const times = { ours: [] as number[], bare: [] as number[] };
  let rows = 0;
  for (let round = 0; round < ROUNDS; round++) {
    // A new list for each round, so neither the login nor an earlier round is repeated by the bare
    // side.
    http.requests = [];
    // One set is shared by the three services of a round; a new one keeps what a round met out of
    // the next.
    const met = new Set<string>();
    times.ours.push(
      await timed(async () => {
        for (const service of services) await service.synchronizeFirst(met);
      }),
    );
    // Counted before the tables are emptied, as the number that the bare side has to reach.
    rows = await count();
    await empty();
    times.bare.push(await timed(() => fetchAndStore(database, tables, http.requests)));
    // With fewer or more rows the two sides would have done different work and their ratio would
    // mean nothing.
    if ((await count()) !== rows) throw new Error(`Only ${await count()} of ${rows} rows were stored`);
    await empty();
  }
  const measured = ratio(times.ours, times.bare);
  return { ...measured, detail: `${rows} rows; ${measured.detail}` };
}

async function fetchAndStore(database: DatabaseService, tables: TableInfo[], requests: HttpRequest[]): Promise<void> {
  for (const { url, params, headers } of requests) {
    // The slash makes the whole last part of the path count: a table "contacts" would not match a
    // URL that ends in "/account_contacts". Every recorded request must belong to one of the
    // tables.
    const { name, columns } = tables.find((table) => url.endsWith(`/${table.name}`))!;
    const values = columns.map((column) => `value->>'$.${column.name}'`);
    // The arrays turn into comma-separated lists within the text. Columns and values come from the
    // same list, so their order agrees.
    const sql = `INSERT INTO ${name}(${columns.map((column) => quoted(column.name))}) SELECT ${values} FROM jsonb_each(?, '$.data')`;
    // Without no-store the browser's cache could answer, and the bare side would be spared the
    // network.
    const answer = await fetch(`${url}?${new URLSearchParams(params)}`, { headers, cache: 'no-store' });
    // The answer goes in as one text that the database takes apart, so no row becomes an object in
    // JavaScript.
    await database.run([{ sql, values: [await answer.text()] }]);
  }
}
