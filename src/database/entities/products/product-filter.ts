/*
 * Declares the product filter tree and the rows that assign products to its filters, with one
 * entity class over each table. A filter names its parent by id within the same table.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, ValidityPeriodEntity, validityTable } from '../../entity';

export const productFilters = validityTable(
  'product_filters',
  {
    name: text().notNull(),
    code: text().notNull(),
    parent_id: integer(),
    country_id: integer().notNull(),
  },
  ['name', 'parent_id'],
);

/** Filters form a tree; a root has no parent, or 0. */
export class ProductFilter extends entity(productFilters, ValidityPeriodEntity) {}

/**
 * These are plain integers with no foreign key declared here.
 */
export const productProductFilters = validityTable('product_product_filters', {
  product_id: integer().notNull(),
  product_filter_id: integer().notNull(),
});

export class ProductProductFilter extends entity(productProductFilters, ValidityPeriodEntity) {}
