import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const userDistributors = syncableTable('user_distributors', {
  user_id: integer(),
  account_id: integer(),
});

/** The user may order through the distributor account `account_id`. */
export class UserDistributor extends entity(userDistributors) {}
