/*
 * Stores which account a campaign targets, with a status id from which two methods judge whether
 * its visit activities are open or completed.
 */
import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export enum CampaignTargetStatus {
  OPEN = 6200001,
  EXECUTED = 6200002,
  NOT_INTERESTED = 6200003,
  PLANNED = 6200004,
  COMPLETED = 6200005,
}

export const campaignTargets = syncableTable(
  'campaign_targets',
  {
    campaign_id: integer().notNull(),
    targetable_id: integer().notNull(),
    contact_id: integer(),
    address_id: integer(),
    status_id: integer().notNull(),
    report_id: integer(),
  },
  ['campaign_id', 'targetable_id'],
);

/** An account targeted by a campaign, with the state of its visit activities. */
export class CampaignTarget extends entity(campaignTargets) {
  /**
   * Another name for `targetable_id`, with no column of its own: reading or writing either one
   * reaches the same value.
   */
  get account_id(): number {
    return this.targetable_id;
  }

  set account_id(id: number) {
    this.targetable_id = id;
  }

  hasOpenVisitActivities(): boolean {
    return this.status_id === CampaignTargetStatus.OPEN;
  }

  /** A planned target counts as well. */
  hasCompletedVisitActivities(): boolean {
    // EXECUTED and NOT_INTERESTED give false here and in `hasOpenVisitActivities`, so neither
    // method is the negation of the other.
    return [CampaignTargetStatus.PLANNED, CampaignTargetStatus.COMPLETED].includes(this.status_id);
  }
}
