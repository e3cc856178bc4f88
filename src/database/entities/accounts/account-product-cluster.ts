import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const accountProductCluster = syncableTable(
  'account_product_cluster',
  {
    product_cluster_id: integer().notNull(),
    account_id: integer().notNull(),
    visit_id: integer(),
    /** ISO 8601 in UTC with milliseconds, unlike other times. */
    checked_at: text(),
    /** 1 or 0; null while the question is open. */
    is_available: integer(),
  },
  ['visit_id'],
);

/** Whether an account had a product cluster when a visit checked it. */
export class AccountProductCluster extends entity(accountProductCluster) {}
