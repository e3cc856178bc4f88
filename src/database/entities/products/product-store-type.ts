/*
 * Declares the rows that pair a product with a store type, both ids required.
 */
import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const productStoreTypes = syncableTable('product_store_types', {
  product_id: integer().notNull(),
  store_type_id: integer().notNull(),
});

export class ProductStoreType extends entity(productStoreTypes) {}
