import { integer, sqliteTable } from 'drizzle-orm/sqlite-core';
import { entity, PlainEntity } from '../../entity';

export const visitCampaigns = sqliteTable('visit_campaigns', {
  id: integer().primaryKey({ autoIncrement: true }),
  visit_id: integer(),
  campaign_id: integer(),
});

/** Links a visit to a campaign; derived on the device and never sent. */
export class VisitCampaign extends entity(visitCampaigns, PlainEntity) {}
