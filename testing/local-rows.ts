import type { Injector } from '@angular/core';
import { DatabaseService } from '../src/database/database.service';
import { LocalTable } from '../src/database/local-table';
import { entityClassOf } from '../src/database/tables';
import { record } from './records';

export const SENT = {
  created_at: '2024-05-01 10:00:00',
  updated_at: '2024-05-01 10:00:00',
  synced_at: '2024-05-01 10:00:00',
};

export const localTable = (app: Injector, name: string) =>
  new LocalTable(app.get(DatabaseService), entityClassOf(name), name);

/** Puts rows on the device that the back end has as well. */
export async function keepHere(app: Injector, table: string, rows: Record<string, unknown>[]): Promise<void> {
  const records = rows.map((row, i) => record(table, { uuid: `${table}-${row['id'] ?? i}`, ...SENT, ...row }));
  await localTable(app, table).save(records);
}
