import { integer, sqliteTable, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { entity, PlainEntity } from '../../entity';

export const campaignSurveys = sqliteTable(
  'campaign_surveys',
  {
    id: integer().primaryKey({ autoIncrement: true }),
    campaign_id: integer(),
    survey_id: integer(),
  },
  (table) => [uniqueIndex('campaign_surveys_pair').on(table.campaign_id, table.survey_id)],
);

/** Links a campaign to one of its surveys; derived on the device and never sent. */
export class CampaignSurvey extends entity(campaignSurveys, PlainEntity) {}
