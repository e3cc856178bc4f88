import { integer, real, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const directOrderProducts = syncableTable(
  'direct_order_products',
  {
    /** Null until the back end knows the order. */
    direct_order_id: integer(),
    direct_order_uuid: text(),
    product_id: integer().notNull(),
    quantity: integer().notNull(),
    /** Of one unit, before discounts. */
    price: real().default(0),
    pricing_rule_discount_percentage: real().default(0),
    user_discount_percentage: real().default(0),
    /** The discount that is applied. */
    total_discount_percentage: real().default(0),
    product_color_id: integer(),
    total_price: real().default(0),
    /** 1 on a line that a sales promo gives as a benefit. */
    is_benefit: integer().notNull().default(0),
  },
  ['direct_order_uuid'],
);

/** One line of a direct order. */
export class DirectOrderProduct extends entity(directOrderProducts) {}
