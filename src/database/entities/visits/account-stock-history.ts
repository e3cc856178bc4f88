import { integer, real, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const accountStockHistories = syncableTable(
  'account_stock_histories',
  {
    account_id: integer(),
    campaign_id: integer(),
    display_name: text(),
    product_id: integer(),
    product_price: real().default(0),
    /** The local day "YYYY-MM-DD" on which the stock was taken. */
    stock_date: text(),
    stock_level: real().default(0),
    visit_uuid: text(),
  },
  ['account_id'],
);

/** The stock level and price of one product at one account, recorded during a visit for a campaign. */
export class AccountStockHistory extends entity(accountStockHistories) {}
