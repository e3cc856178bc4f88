import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const distributorStocks = syncableTable(
  'distributor_stocks',
  {
    account_id: integer(),
    product_id: integer(),
    quantity: integer().default(0),
  },
  ['account_id'],
);

/** The stock of one product at one distributor account, received from the back end only. */
export class DistributorStock extends entity(distributorStocks) {}
