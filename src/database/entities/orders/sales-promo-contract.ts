/*
 * Defines two tables: a contract ties an account to a campaign by id, and a link row ties an order
 * to a contract. The link names both sides by `uuid`, not by numeric id.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const salesPromoContracts = syncableTable('sales_promo_contracts', {
  account_id: integer().notNull(),
  campaign_id: integer().notNull(),
  is_complete: integer().default(0),
});

export class SalesPromoContract extends entity(salesPromoContracts) {}

export const salesPromoContractOrders = syncableTable('sales_promo_contract_orders', {
  order_uuid: text().notNull(),
  contract_uuid: text().notNull(),
});

/** A direct order booked under a contract. */
export class SalesPromoContractOrder extends entity(salesPromoContractOrders) {}
