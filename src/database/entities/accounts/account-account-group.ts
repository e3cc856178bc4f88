/*
 * Declares the table that links accounts to account groups; both ids are required, the remarks may
 * be null.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const accountAccountGroups = syncableTable('account_account_groups', {
  account_id: integer().notNull(),
  account_group_id: integer().notNull(),
  remarks: text(),
});

export class AccountAccountGroup extends entity(accountAccountGroups) {}
