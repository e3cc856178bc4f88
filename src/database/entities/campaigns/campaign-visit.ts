/*
 * Defines the table of activities that a campaign lays down; all columns declared here may be
 * null, even the campaign's id.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const campaignVisits = syncableTable('campaign_visits', {
  campaign_id: integer(),
  type_id: integer(),
  subject: text(),
  location: text(),
  description: text(),
  campaign_activity_id: integer(),
});

/** A visit activity that a campaign defines. */
export class CampaignVisit extends entity(campaignVisits) {}
