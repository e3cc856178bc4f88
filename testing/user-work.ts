/*
 * Works out from the sync steps of a user and edition which services bring rows in and which
 * tables are sent out, and reads rows on both sides: unsent ones on the device, and those of the
 * back end in the device's form.
 */
import type { Backend } from '../dev-server/backend';
import type { RowValues } from '../dev-server/table';
import type { AppName } from '../src/core/app-state.service';
import { DatabaseService } from '../src/database/database.service';
import type { User } from '../src/database/entities/users/user';
import { tableInfo, toColumnValue } from '../src/database/table-info';
import { entityClassOf } from '../src/database/tables';
import { RecordSenders } from '../src/jobs/record-senders.service';
import { SINGLE_ENTITY_SYNC_HANDLERS } from '../src/jobs/senders-by-table';
import { firstModels, fullSteps, isOnlyRead, sendersOf } from '../src/jobs/step-lists/editions';
import { SyncUserService } from '../src/jobs/sync-user.service';
import { MODEL_SERVICES, type ServiceName } from '../src/services/model-services';
import { unsent } from '../src/sync/row-markers';
import type { RunningApp } from './running-app';

/** The services that bring rows to a user. */
export function servicesOf(user: User, edition: AppName): ServiceName[] {
  // Steps that are not strings are dropped, and of the others the first word is the service: 'a b'
  // gives 'a'. A name may occur twice in the result.
  const steps = fullSteps(user, edition).filter((step) => typeof step === 'string');
  return [...steps.map((step) => step.split(' ')[0] as ServiceName), ...firstModels(user, edition).models];
}

/** The services that bring rows to the user, and the tables from which the app sends what he writes. */
export async function workOf(app: RunningApp): Promise<{ services: ServiceName[]; sent: string[]; byJob: string[] }> {
  const { user, edition } = await app.get(SyncUserService).current();
  const sent: string[] = [];
  const tables = Object.values(MODEL_SERVICES).map(({ table }) => table);
  // The set visits a table once even if several services share it, and adds tables known only to
  // the handlers.
  for (const table of new Set([...tables, ...Object.keys(SINGLE_ENTITY_SYNC_HANDLERS)])) {
    if (isOnlyRead(table, user, edition)) continue;
    if (sendersOf(table, user, edition).length || (await app.get(RecordSenders).find(table))) sent.push(table);
  }
  // These tables have no sender among the steps, so they got into the list only through
  // RecordSenders.
  const byJob = sent.filter((table) => !sendersOf(table, user, edition).length);
  return { services: servicesOf(user, edition), sent, byJob };
}

/**
 * The alias must match the name given to unsent, whose condition refers to it.
 */
export const unsentRows = (app: RunningApp, table: string) =>
  app.get(DatabaseService).rows({ sql: `SELECT uuid FROM ${table} AS t WHERE ${unsent('t')}` });

/** Some columns of a row of the back end as the device would hold them. */
export function rowThere(backend: Backend, table: string, uuid: string, names: string[]): RowValues | undefined {
  const row = backend.data.row(table, uuid);
  const info = tableInfo(entityClassOf(table).table);
  // Runs only once the row is known to exist, as the return below stops at a missing one. Each
  // name must be a column that the table info knows.
  const value = (name: string) => toColumnValue(info, info.columns[info.places.get(name)!], row![name]);
  return row && Object.fromEntries(names.map((name) => [name, value(name)]));
}
