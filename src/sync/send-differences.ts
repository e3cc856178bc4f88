import type { SyncableEntity } from '../database/entity';
import { toColumnValue, type ColumnInfo, type TableInfo } from '../database/table-info';
import type { BaseRemoteModelService } from './base-remote-model.service';
import type { RemoteRow } from './remote-api.service';
import { NOT_COMPARED } from './row-markers';

/**
 * Sends a row once more when the back end holds it otherwise than the device, though nothing waits to be sent. The
 * difference counts as an edit made here.
 */
export async function sendDifferences(
  service: BaseRemoteModelService<SyncableEntity>,
  there: RemoteRow,
  notCompared: string[] = [],
): Promise<void> {
  const uuid = there['uuid'] as string;
  const table = service.getRepository();
  const here = await table.findOne({ uuid });
  if (!here || isAsThere(table.info, here, there, (name) => notCompared.includes(name))) return;
  await service.updateLocal(uuid, {});
  await service.push(uuid);
}

/** Whether the back end holds all that a user could have changed in a row as the device does. */
export function isAsThere(
  table: TableInfo,
  here: object,
  there: RemoteRow,
  isLeftOut: (name: string) => boolean,
): boolean {
  const compared = table.columns.filter(
    ({ name }) => name in there && !NOT_COMPARED.includes(name) && !isLeftOut(name),
  );
  return compared.every((column) => isSame(table, column, Reflect.get(here, column.name), there));
}

/** As both would be stored: the back end writes some numbers as text, and some days with a time. */
function isSame(table: TableInfo, column: ColumnInfo, here: unknown, there: RemoteRow): boolean {
  const stored = (value: unknown) => {
    const kept = toColumnValue(table, column, value);
    return typeof kept === 'number' ? kept.toFixed(3) : kept?.replace(/ 00:00:00$/, '');
  };
  return stored(here) === stored(there[column.name]);
}
