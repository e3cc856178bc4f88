import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import type { ReadyUser } from '../../../dev-server/ready-users';
import { Device } from '../../../testing/device';
import { keepHere, localTable, SENT } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { DatabaseService } from '../../database/database.service';
import { CampaignStatus } from '../../database/entities/campaigns/campaign';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { modelType } from '../system/model-type';
import { runsOn } from './campaign-days';
import { CampaignSurveyService } from './campaign-survey.service';
import { CampaignTargetService } from './campaign-target.service';
import { CampaignVisitService } from './campaign-visit.service';
import { CampaignService } from './campaign.service';

let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => undefined));
afterEach(() => device.end());

async function start(username: ReadyUser = 'rep.quorvane'): Promise<void> {
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn(username);
}

const there = (table: string, rows: Record<string, unknown>[]) =>
  backend.data.load(
    table,
    rows.map((row) => record(table, { uuid: `${table}-${row['id']}`, ...SENT, ...row }) as { uuid: string }),
  );
const here = (table: string) => localTable(app, table).find({});

it('are hidden once they are deleted there, but not those that came with an account of another market', async () => {
  await start();
  const { country_id } = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!;
  await keepHere(app, 'campaigns', [{ id: 1, country_id }, { id: 2, country_id: country_id + 1 }]); // prettier-ignore
  there('campaigns', [{ id: 2, country_id: country_id + 1 }]);
  await app.get(CampaignService).synchronizeOneWayP();
  expect(await here('campaigns')).toMatchObject([{ deleted_at: expect.any(String) }, { deleted_at: null }]);
});

it('come with their lists, attachments and visits, also those that came with a target before', async () => {
  await start();
  await keepHere(app, 'accounts', [{ id: 1 }]);
  there('campaigns', [{ id: 1, name: 'Spring', stock_history_product_ids: [8] }]);
  there('products', [{ id: 8 }]);
  const targets = [12, 345].map((targetable_id, i) => ({ id: i + 1, campaign_id: 1, targetable_id }));
  there('campaign_targets', [
    { id: 3, campaign_id: 1, targetable_id: 1, targetable_type: modelType('Account') },
    ...targets,
  ]);
  there('campaign_products', [{ id: 1, campaign_id: 1, product_id: 7 }]);
  there('campaign_visits', [{ id: 1, campaign_id: 1, subject: 'Show the new colours' }]);
  there('attachments', [{ id: 1, title: 'Leaflet', related_model_uuid: 'campaigns-1' }]);

  await app.get(CampaignTargetService).synchronizeOneWayP();
  expect(await here('campaigns')).toMatchObject([{ name: 'Spring', accounts_ids_stringfied: null }]);

  await app.get(CampaignService).synchronizeOneWayP();
  const lists = { products_ids_stringfied: '[7]', stock_history_products_ids_stringfied: '[8]' };
  const [campaign] = await here('campaigns');
  expect(campaign).toMatchObject(lists);
  expect(JSON.parse(Reflect.get(campaign, 'accounts_ids_stringfied')).sort()).toEqual(['*1*', '*12*', '*345*']);
  expect(await here('campaign_visits')).toMatchObject([{ subject: 'Show the new colours' }]);
  const leaflet = { title: 'Leaflet', remote_uuid: 'attachments-1', related_model_uuid: 'campaigns-1' };
  expect(await here('attachments')).toMatchObject([leaflet]);

  // Somebody has opened it.
  await app.get(DatabaseService).run([{ sql: "UPDATE attachments SET file_path = 'leaflet.pdf'" }]);
  backend.data.change('attachments', 'attachments-1', { title: 'Colours' });
  await app.get(CampaignService).synchronizeOneWayP();
  expect(await here('attachments')).toMatchObject([{ title: 'Colours', file_path: 'leaflet.pdf' }]);

  // A target brings the campaign without its lists.
  backend.data.change('campaigns', 'campaigns-1', { name: 'Summer' });
  backend.data.change('campaign_targets', 'campaign_targets-3', { status_id: 6200002 });
  await app.get(CampaignTargetService).synchronizeOneWayP();
  expect(await here('campaigns')).toMatchObject([{ name: 'Summer', ...lists }]);

  // The campaign itself stays as it was.
  there('campaign_products', [{ id: 2, campaign_id: 1, product_id: 9 }]);
  await app.get(CampaignService).synchronizeOneWayP();
  expect(await here('campaigns')).toMatchObject([{ products_ids_stringfied: '[7,9]' }]);
});

it('bring no visits to a user without activities', async () => {
  await start('rep.sfa');
  there('campaigns', [{ id: 1 }]);
  there('campaign_visits', [{ id: 1, campaign_id: 1 }]);
  await app.get(CampaignService).synchronizeOneWayP();
  expect([(await here('campaigns')).length, (await here('campaign_visits')).length]).toEqual([1, 0]);
});

it('link each survey of their visits once, in a first synchronisation too', async () => {
  await start();
  await keepHere(app, 'campaigns', [{ id: 1 }, { id: 2 }]);
  there('surveys', [{ id: 5, title: 'Shelf' }, { id: 6 }]);
  there('survey_questions', [{ id: 50, survey_id: 5 }]);
  there('campaign_visits', [
    { id: 1, campaign_id: 1, survey_ids: [5, 6] },
    { id: 2, campaign_id: 1, survey_ids: [5] },
    { id: 3, campaign_id: 2, survey_ids: [5] },
  ]);
  const visits = app.get(CampaignVisitService);
  for (const read of [() => visits.synchronizeOneWayP(), () => visits.synchronizeFirst(new Set())]) {
    await read();
    await visits.synchronizeFromInitialDate();
    const links = (await here('campaign_surveys')).map((link) => [
      Reflect.get(link, 'campaign_id'),
      Reflect.get(link, 'survey_id'),
    ]);
    expect(links.sort()).toEqual([
      [1, 5],
      [1, 6],
      [2, 5],
    ]);
  }
  expect(await here('survey_questions')).toMatchObject([{ survey_id: 5 }]);
  expect(await app.get(CampaignSurveyService).getSurveysByCampaignId(2)).toMatchObject([{ id: 5, title: 'Shelf' }]);
});

it('are found by account, with what deletion and status leave', async () => {
  await start();
  const deleted_at = '2024-05-02 00:00:00';
  await keepHere(app, 'accounts', [{ id: 1, name: 'Painter' }]);
  await keepHere(app, 'campaigns', [
    { id: 1, name: 'Winter', status_id: CampaignStatus.ACTIVE },
    { id: 2, name: 'Autumn', status_id: CampaignStatus.PLANNED },
    { id: 3, name: 'Gone', status_id: CampaignStatus.ACTIVE, deleted_at },
  ]);
  await keepHere(app, 'campaign_targets', [
    ...[1, 2, 3, 9].map((campaign_id) => ({ id: campaign_id, campaign_id, targetable_id: 1 })),
    { id: 10, campaign_id: 1, targetable_id: 1, deleted_at },
    { id: 11, campaign_id: 1, targetable_id: 2 },
  ]);
  await keepHere(app, 'campaign_visits', [
    { id: 1, campaign_id: 1 },
    { id: 2, campaign_id: 1 },
    { id: 3, campaign_id: 2 },
    { id: 4, campaign_id: 1, deleted_at },
  ]);
  const campaigns = app.get(CampaignService);
  const names = (list: { campaign_name: string }[]) => list.map(({ campaign_name }) => campaign_name);
  expect(names(await campaigns.getCampaignsByAccountId(1))).toEqual(['Autumn', 'Winter']);
  const active = await campaigns.getActiveCampaignsByAccount(1);
  expect(active.map(({ id, visits }) => [id, visits.map((visit) => visit.id)])).toEqual([[1, [1, 2]]]);
  expect(active[0]).toMatchObject({ account_name: 'Painter' });
  expect(await campaigns.getActiveCampaignsByAccount(7)).toEqual([]);
});

it.each([
  ['2024-04-30', 0],
  ['2024-05-01', 2],
  ['2024-05-31', 2],
  ['2024-06-01', 0],
])('on %s %i of them run: first and last day count, whatever time they have', async (day, count) => {
  await start();
  await keepHere(app, 'campaigns', [
    { id: 1, start_date: '2024-05-01', end_date: '2024-05-31' },
    { id: 2, start_date: '2024-05-01 12:00:00', end_date: '2024-05-31 00:00:00' },
    { id: 3, start_date: '2024-05-01', end_date: null },
  ]);
  const campaigns = app.get(CampaignService);
  expect(await campaigns.countWhereP({ condition: 'AND', rules: runsOn(day) })).toBe(count);
});
