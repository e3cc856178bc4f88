import { getTableName } from 'drizzle-orm';
import { DatabaseError } from './database-error';
import type { EntityClass } from './entity';
import { Account } from './entities/accounts/account';

/** Every table of a user's database. */
export const ENTITY_CLASSES: readonly EntityClass[] = [Account];

const byTable = new Map(ENTITY_CLASSES.map((type) => [getTableName(type.table), type]));

export function entityClassOf(table: string): EntityClass {
  const type = byTable.get(table);
  if (!type) throw new DatabaseError('bad-input', `There is no table "${table}"`);
  return type;
}
