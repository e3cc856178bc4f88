/*
 * Defines the price list table on the validity-period variants of table and entity. Status,
 * country, type and currency are required, while a list may go without a division.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, ValidityPeriodEntity, validityTable } from '../../entity';

export enum PricelistStatus {
  /** No new order uses a price list of this status. */
  INACTIVE = 170002,
}

export const pricelists = validityTable('pricelists', {
  name: text().notNull(),
  status_id: integer().notNull(),
  country_id: integer().notNull(),
  type_id: integer().notNull(),
  currency_id: integer().notNull(),
  division_id: integer(),
});

export class Pricelist extends entity(pricelists, ValidityPeriodEntity) {}
