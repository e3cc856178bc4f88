import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const accountTeamMembers = syncableTable('account_teammembers', {
  account_id: integer().notNull(),
  user_id: integer().notNull(),
  access_id: integer().notNull(),
});

/** The user `user_id` belongs to the team of the account `account_id`. */
export class AccountTeamMember extends entity(accountTeamMembers) {}
