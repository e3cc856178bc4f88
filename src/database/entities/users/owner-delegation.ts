import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const ownerDelegations = syncableTable('owner_delegations', {
  subject: text(),
  source_user_id: integer().notNull(),
  target_user_id: integer().notNull(),
  start_date: text(),
  end_date: text(),
  notes: text(),
  all_accounts: integer(),
});

/**
 * From `start_date` to `end_date` the accounts of one user are delegated to another: all of them, or those that
 * `account_owner_delegation` lists.
 */
export class OwnerDelegation extends entity(ownerDelegations) {}
