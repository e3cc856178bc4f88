/*
 * Checks which rows openTargets yields, and in which order, from records kept on a test device.
 * The accounts are named after the case they stand for, so the expected table reads as a list of
 * cases. Campaigns, accounts, targets, visits and an event must all be in place before the list is
 * entered.
 */
import { runInInjectionContext } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { CampaignStatus } from '../../database/entities/campaigns/campaign';
import { CampaignTargetStatus } from '../../database/entities/campaigns/campaign-target';
import { VisitStatus } from '../../database/entities/visits/visit';
import { isPlanned, openTargets } from './campaign-targets';

let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }));
});
afterEach(() => device.end());

it('are those of running campaigns, by their start, each with the visits that are still to come', async () => {
  const app = await device.logIn('rep.quorvane');
  const deleted_at = '2024-05-01 00:00:00';
  const { ACTIVE, PLANNED } = CampaignStatus;
  // Summer and Spring pass. Winter is not active and Gone is deleted. Spring has the higher id but
  // the earlier start, so sorting by id would fail the test.
  await keepHere(app, 'campaigns', [
    { id: 1, name: 'Summer', start_date: '2024-06-01', status_id: ACTIVE },
    { id: 2, name: 'Spring', start_date: '2024-03-01', status_id: ACTIVE },
    { id: 3, name: 'Winter', start_date: '2024-12-01', status_id: PLANNED },
    { id: 4, name: 'Gone', start_date: '2024-01-01', status_id: ACTIVE, deleted_at },
  ]);
  // The position decides the id: 'None' is 1, 'Two' is 2 and 'Canceled' is 7. The targets and
  // visits below refer to these numbers.
  const names = ['None', 'Two', 'Completed', 'Deleted', 'Other campaign', 'Done', 'Canceled'];
  await keepHere(app, 'accounts', names.map((name, i) => ({ id: i + 1, name }))); // prettier-ignore
  const target = (campaign_id: number, targetable_id: number, status_id = CampaignTargetStatus.OPEN) => ({
    ...{ id: campaign_id * 10 + targetable_id, campaign_id, targetable_id, status_id },
  });
  // Account 6, 'Done', drops out because its target is completed, whatever its visits.
  await keepHere(app, 'campaign_targets', [
    ...[1, 2, 3, 4, 5, 7].map((account) => target(1, account)),
    target(1, 6, CampaignTargetStatus.COMPLETED),
    ...[2, 3, 4].map((campaign) => target(campaign, 1)),
    // The account is not on this device.
    target(1, 9),
  ]);
  const visit = (id: number, account_id: number, more: object = {}) => ({
    ...{ id, account_id, primary_campaign_id: 1, status_id: VisitStatus.PLANNED, ...more },
  });
  // Account 2 keeps two rows, as its third visit is completed. Account 3 has just a completed
  // visit and vanishes. The visits of 4, 5 and 7 are deleted, for another campaign, or called off;
  // the join skips them, so these accounts stay listed without a visit.
  await keepHere(app, 'visits', [
    visit(1, 2),
    visit(2, 2),
    visit(3, 2, { status_id: VisitStatus.COMPLETED }),
    visit(4, 3, { status_id: VisitStatus.COMPLETED }),
    visit(5, 4, { deleted_at }),
    visit(6, 5, { primary_campaign_id: 2 }),
    visit(7, 7, { status_id: VisitStatus.CANCELED }),
    visit(8, 7, { status_id: VisitStatus.REJECTED }),
  ]);
  await keepHere(app, 'calendar_events', [{ id: 1, eventable_uuid: 'visits-1', subject: 'Set up the display' }]);

  // openTargets calls inject, which needs an injection context outside a class.
  const list = runInInjectionContext(app, openTargets);
  await list.enter();
  const shown = list.rows().map((row) => [row.campaign_name, row.account_name, row.visit_uuid]);
  expect(shown).toEqual([
    ['Spring', 'None', null],
    ['Summer', 'Canceled', null],
    ['Summer', 'Deleted', null],
    ['Summer', 'None', null],
    ['Summer', 'Other campaign', null],
    ['Summer', 'Two', 'visits-1'],
    ['Summer', 'Two', 'visits-2'],
  ]);
  // The last two rows are those of account 2, the ones with a visit. The event belongs to
  // 'visits-1', hence to the row at index 5.
  expect(list.rows().map(isPlanned)).toEqual([false, false, false, false, false, true, true]);
  expect(list.rows()[5].calendar_event_subject).toBe('Set up the display');
});
