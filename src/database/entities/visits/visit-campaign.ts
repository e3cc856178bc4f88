import { index, integer, sqliteTable } from 'drizzle-orm/sqlite-core';
import { entity, PlainEntity } from '../../entity';

export const visitCampaigns = sqliteTable(
  'visit_campaigns',
  {
    id: integer().primaryKey({ autoIncrement: true }),
    visit_id: integer(),
    campaign_id: integer(),
  },
  (table) => [index('visit_campaigns_visit_id').on(table.visit_id)],
);

/** Links a visit to a campaign; derived on the device and never sent. */
export class VisitCampaign extends entity(visitCampaigns, PlainEntity) {
  declare campaign_name?: string | null;
  declare campaign_uuid?: string | null;
  declare campaign_start_date?: string | null;
  declare campaign_end_date?: string | null;
}
