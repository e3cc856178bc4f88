/*
 * Defines the colors and the table that links products to them by id. Both build on the
 * validity-period variants, so a link is dated apart from the color it points to.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, ValidityPeriodEntity, validityTable } from '../../entity';

export const productColors = validityTable('product_colors', {
  name: text().notNull(),
  country_id: integer(),
});

export class ProductColor extends entity(productColors, ValidityPeriodEntity) {}

export const productProductColors = validityTable(
  'product_product_colors',
  {
    product_id: integer().notNull(),
    product_color_id: integer().notNull(),
  },
  ['product_id'],
);

export class ProductProductColor extends entity(productProductColors, ValidityPeriodEntity) {}
