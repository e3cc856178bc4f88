import { tableInfo } from '../src/database/table-info';
import { entityClassOf } from '../src/database/tables';

/** A record with something in every column that needs a value, so that a test names only what it is about. */
export function record(table: string, values: object): Record<string, unknown> {
  const needed = tableInfo(entityClassOf(table).table).columns.filter(
    ({ name, notNull, default: value }) => notNull && value === undefined && name !== 'uuid',
  );
  const filled = needed.map(({ name, kind }) => [name, kind === 'text' || kind === 'json' ? '' : 0]);
  return { ...Object.fromEntries(filled), ...values };
}
