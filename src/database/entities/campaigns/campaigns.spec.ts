/*
 * Checks how a saved campaign turns included id lists into JSON text and keeps them over later
 * saves, and how a target's status answers its two questions. The campaign part goes through a
 * `LocalTable` that is opened anew before each test; the target part needs no database.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { MemoryConnection } from '../../../../testing/memory-connection';
import { LocalTable } from '../../local-table';
import { Campaign } from './campaign';
import { CampaignTarget, CampaignTargetStatus } from './campaign-target';

describe('Campaign', () => {
  let campaigns: LocalTable<Campaign>;
  const campaign = {
    uuid: 'spring',
    name: 'Spring',
    status_id: 5600001,
    type_id: 5700010,
    country_id: 1,
    visibility_id: 1,
    approval_status_id: 590003,
  };

  beforeEach(async () => {
    campaigns = new LocalTable(await MemoryConnection.open(), Campaign, 'campaign');
  });

  it('keeps the id lists that the back end includes, also when nothing else changed', async () => {
    await campaigns.save([{ ...campaign, campaignProductIds: { data: [8, 9] }, targetAccountIds: { data: [1] } }]);
    // Brings lists without the required name and status, so it can only succeed as a change to the
    // row with this `uuid`. The empty list has to end as '[]', not be skipped as missing.
    await campaigns.save([
      { uuid: 'spring', targetAccountIds: { data: [12, 345] }, campaignStockHistoryProductIds: { data: [] } },
    ]);
    // Brings no lists, so the stored ones must survive: products from the first save, accounts
    // from the second, where 12 and 345 replaced 1.
    await campaigns.save([{ ...campaign, name: 'Spring sale' }]);
    expect(await campaigns.findOne({ uuid: 'spring' })).toMatchObject({
      name: 'Spring sale',
      products_ids_stringfied: '[8,9]',
      accounts_ids_stringfied: '["*12*","*345*"]',
      stock_history_products_ids_stringfied: '[]',
    });
  });
});

describe('CampaignTarget', () => {
  it('counts planned visit activities as completed ones', () => {
    const { OPEN, EXECUTED, NOT_INTERESTED, PLANNED, COMPLETED } = CampaignTargetStatus;
    const targets = [OPEN, EXECUTED, NOT_INTERESTED, PLANNED, COMPLETED].map(
      (status_id) => new CampaignTarget({ status_id, account_id: 12 }),
    );
    expect(targets[0].targetable_id).toBe(12);
    expect(targets.map((target) => target.hasOpenVisitActivities())).toEqual([true, false, false, false, false]);
    expect(targets.map((target) => target.hasCompletedVisitActivities())).toEqual([false, false, false, true, true]);
  });
});
