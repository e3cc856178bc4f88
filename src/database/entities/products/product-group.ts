/*
 * Declares product groups and the rows that link products to them. Groups carry a validity period,
 * the links do not.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable, ValidityPeriodEntity, validityTable } from '../../entity';

export const productGroups = validityTable('product_groups', {
  parent_id: integer().notNull(),
  groupid: text().notNull(),
  type_id: integer().notNull(),
  name: text().notNull(),
});

export class ProductGroup extends entity(productGroups, ValidityPeriodEntity) {}

/**
 * A link may have a null product_group_id, but must name its product.
 */
export const productProductGroups = syncableTable('product_product_groups', {
  product_id: integer().notNull(),
  product_group_id: integer(),
});

export class ProductProductGroup extends entity(productProductGroups) {}
