import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const campaignBenefits = syncableTable('campaign_benefits', {
  campaign_id: integer().notNull(),
  product_id: integer().notNull(),
});

/** A product that a sales-promo campaign grants as benefit. */
export class CampaignBenefit extends entity(campaignBenefits) {}
