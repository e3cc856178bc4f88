/*
 * Defines the table that pairs a campaign with a product by id, with room for an indicative
 * promotion price.
 */
import { integer, real } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const campaignProducts = syncableTable('campaign_products', {
  campaign_id: integer().notNull(),
  product_id: integer().notNull(),
  indicative_promotion_price: real(),
});

/** A product of a campaign. */
export class CampaignProduct extends entity(campaignProducts) {}
