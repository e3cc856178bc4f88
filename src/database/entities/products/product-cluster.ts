/*
 * Defines the table of product clusters, whose name, code and `active` number are all required.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const productClusters = syncableTable('product_clusters', {
  name: text().notNull(),
  code: text().notNull(),
  active: integer().notNull(),
});

export class ProductCluster extends entity(productClusters) {}
