import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const accountRelationships = syncableTable(
  'account_relationships',
  {
    name: text(),
    account_id: integer().notNull(),
    rel_account_id: integer().notNull(),
    relationship_type_id: integer().notNull(),
  },
  ['account_id'],
);

/** A typed link from the account `account_id` to the account `rel_account_id`. */
export class AccountRelationship extends entity(accountRelationships) {}
