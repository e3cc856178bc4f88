/*
 * Tests what the page of a visit reads: its day, its status and last check, the campaigns of its
 * account and the surveys it may answer. The tests run against a simulated device and an empty
 * back end, with the clock and the time zone fixed so that the local day differs from the UTC day.
 * Rows are put into the local tables with `keepHere`, then the services are asked as the page
 * would ask them. The survey tests swap `backend.fetch` or add a fault to play a back end that
 * answers, fails or is out of reach.
 */
import { runInInjectionContext, type Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere } from '../../../../../testing/local-rows';
import { clock } from '../../../../core/clock';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { CampaignStatus, CampaignType } from '../../../../database/entities/campaigns/campaign';
import { VisitStatus } from '../../../../database/entities/visits/visit';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { SurveyResponseService } from '../../../../services/surveys/survey-response.service';
import { AccountCampaignsService } from './account-campaigns.service';
import { OpenVisitService } from './open-visit.service';
import { isOfToday, mayChangePeople } from './visit-days';
import { visitSurveys } from './visit-surveys';

const { DRAFT, PLANNED, COMPLETED } = VisitStatus;

let backend: Backend;
let device: Device;
/**
 * The injector of the logged-in app; services come from it, and functions that call `inject` run
 * inside it.
 */
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  // In India the 6th has begun two hours ago.
  vi.spyOn(clock, 'now').mockReturnValue(Date.parse('2024-05-05T20:30:00Z'));
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('planner.sfa');
  DateTimeHelper.setDefaultTimezone('Asia/Kolkata');
});
// The default time zone is static state of DateTimeHelper and would reach into later tests if it
// stayed set.
afterEach(async () => {
  vi.restoreAllMocks();
  DateTimeHelper.setDefaultTimezone(null);
  await device.end();
});

// Starts are UTC and days are local: 18:00 on the 5th or 6th is 23:30 of the same day in India,
// while 18:30 is already 0:00 of the next. The expected pair is `isOfToday`, then
// `mayChangePeople`. A planned visit of tomorrow is not of today, yet its people may change; a
// completed one of today keeps its people as they are.
it.each([
  ['today at 23:30', '2024-05-06 18:00:00', PLANNED, [true, true]],
  ['today, the whole day', '2024-05-05 18:30:00', PLANNED, [true, true]],
  ['today and over', '2024-05-05 18:30:00', COMPLETED, [true, false]],
  ['tomorrow at 0:00', '2024-05-06 18:30:00', PLANNED, [false, true]],
  ['yesterday at 23:00', '2024-05-05 17:30:00', PLANNED, [false, false]],
])('a visit of %s begins and takes people along only on its day', (_, calendar_event_start, status_id, expected) => {
  const visit = { calendar_event_start, status_id };
  const today = DateTimeHelper.localSqlDateString();
  expect([isOfToday(visit, today), mayChangePeople(visit, today)]).toEqual(expected);
});

// Visits "a" and "b" are both drafts and differ in the status of their plan, so only "a" may come
// back as planned.
it('opens the draft of an approved plan as planned, with the last check of this visit only', async () => {
  const { APPROVED, IN_APPROVAL } = VisitPlanStatus;
  await keepHere(app, 'visit_plans', [
    { uuid: 'approved', id: 7, approval_status_id: APPROVED },
    { uuid: 'asked', id: 8, approval_status_id: IN_APPROVAL },
  ]);
  // Visit "b" has no `id` yet, so no check can belong to it and its `lastChecked` is expected to
  // be empty.
  await keepHere(app, 'visits', [
    { uuid: 'a', id: 1, status_id: DRAFT, visit_plan_uuid: 'approved', visit_plan_id: 7 },
    { uuid: 'b', status_id: DRAFT, visit_plan_uuid: 'asked', visit_plan_id: 8 },
  ]);
  const check = { account_id: 5, product_cluster_id: 1 };
  // The third check is the latest of all but belongs to no visit. For visit 1 the later of its own
  // two counts, 9:00 and not 8:00.
  await keepHere(app, 'account_product_cluster', [
    { id: 1, ...check, visit_id: 1, checked_at: '2024-05-05T08:00:00.000Z' },
    { id: 2, ...check, visit_id: 1, checked_at: '2024-05-05T09:00:00.000Z' },
    { id: 3, ...check, visit_id: null, checked_at: '2024-05-05T10:00:00.000Z' },
  ]);
  const service = app.get(OpenVisitService);
  expect(await service.read('a')).toMatchObject({ visit: { status_id: PLANNED }, lastChecked: '2024-05-05T09:00:00.000Z' }); // prettier-ignore
  expect(await service.read('b')).toMatchObject({ visit: { status_id: DRAFT }, lastChecked: '' });
  // An unknown uuid gives null, not an error.
  expect(await service.read('gone')).toBeNull();
});

// Two of the six campaigns may remain. "Last day" ends at 0:00 of the 6th and still runs at 2:00,
// because the end date counts as a whole day; "Over" ended on the 5th. "Stopped" is inactive,
// "Count" names a product in its stock history list, where "Endless" has an empty one, and
// "Promotion" has the type of sales promotions.
it('lists the campaigns that run today, up to the end of their last day, with their documents', async () => {
  const { ACTIVE, INACTIVE } = CampaignStatus;
  const running = { status_id: ACTIVE, type_id: 1, start_date: '2024-05-01', end_date: '2024-05-06 00:00:00' };
  await keepHere(app, 'campaigns', [
    { id: 1, name: 'Last day', ...running },
    { id: 2, name: 'Endless', ...running, end_date: null, stock_history_products_ids_stringfied: '[]' },
    { id: 3, name: 'Over', ...running, end_date: '2024-05-05 23:59:59' },
    { id: 4, name: 'Stopped', ...running, status_id: INACTIVE },
    { id: 5, name: 'Count', ...running, stock_history_products_ids_stringfied: '[9]' },
    { id: 6, name: 'Promotion', ...running, type_id: CampaignType.SALES_PROMO },
  ]);
  // All six target account 5, so a campaign that is missing from the result was dropped for its
  // own values and not for its target.
  await keepHere(app, 'campaign_targets', [1, 2, 3, 4, 5, 6].map((id) => ({ id, campaign_id: id, targetable_id: 5 }))); // prettier-ignore
  await keepHere(app, 'attachments', [{ title: 'Colours.pdf', related_model_uuid: 'campaigns-1' }]);
  // The order is part of the expectation: "Endless" comes first although it was stored second. The
  // attachment is found by the table name and the id joined as `campaigns-1`.
  const found = await app.get(AccountCampaignsService).read(5);
  expect(found.map(({ campaign_name, documents }) => [campaign_name, documents.map(({ title }) => title)])).toEqual([
    ['Endless', []],
    ['Last day', ['Colours.pdf']],
  ]);
});

// Survey 1 is offered twice, without a campaign and in campaign 3, so the test can tell whether an
// answer counts for one pair of survey and campaign or for the survey everywhere.
it('counts a survey as done once it is complete here, and keeps the list when the back end is out of reach', async () => {
  const survey = (id: number, is_available = true) => ({ survey_id: id, survey_title: `S${id}`, is_available });
  const answer = [
    { campaign_id: null, campaign_name: '', surveys: [survey(1), survey(2)] },
    { campaign_id: 3, campaign_name: 'Spring', surveys: [survey(1), survey(4, false)] },
  ];
  // Kept to be put back later, so that the second `ask` goes through the back end's own `fetch`
  // while it is offline.
  const { fetch } = backend;
  const surveys = runInInjectionContext(app, () => visitSurveys(() => ({ uuid: 'visit', id: 9 })));
  // Lists what is still to be answered as "survey campaign". A `campaign_id` of null in the answer
  // shows up as 0, and survey 4 is left out as it is not available.
  const left = () => surveys.offered()?.filter((each) => each.isAvailable).map(({ id, campaignId }) => `${id} ${campaignId}`); // prettier-ignore

  backend.fetch = async () => Response.json({ data: answer });
  await surveys.ask();
  expect(left()).toEqual(['1 0', '2 0', '1 3']);
  backend.fetch = fetch;
  backend.faults.add({ kind: 'offline' });
  // This request fails, yet the list from the first answer must survive, since the last
  // expectation still finds its entries.
  await surveys.ask();
  const respond = (survey_id: number, complete: number) =>
    app.get(SurveyResponseService).upsertLocalP({ survey_id, complete, respondable_id: 9, campaign_id: 0 });
  // Complete for campaign 0: "1 0" leaves the list and "1 3" stays. Survey 2 is stored as
  // incomplete and therefore stays as well.
  await respond(1, 1);
  await respond(2, 0);
  await vi.waitFor(() => expect(left()).toEqual(['2 0', '1 3']));
});

// `ask` is called once by hand here. The second request has to come from the network's return
// alone.
it('asks for the surveys again when the network returns, and says meanwhile that they are missing', async () => {
  const offered = [{ campaign_id: 3, campaign_name: 'Spring', surveys: [{ survey_id: 1, survey_title: 'Shelf', is_available: true }] }]; // prettier-ignore
  backend.faults.add({ kind: 'offline' });
  device.network.online = false;
  const surveys = runInInjectionContext(app, () => visitSurveys(() => ({ uuid: 'visit', id: 9 })));
  // Before the first request nothing is known, which is not the same as missing: `isMissing` turns
  // true after an attempt has failed.
  expect([surveys.offered(), surveys.isMissing()]).toEqual([undefined, false]);
  await surveys.ask();
  expect([surveys.offered(), surveys.isMissing()]).toEqual([undefined, true]);

  // The answer has to be in place before the network returns, because going online is what starts
  // the request.
  backend.fetch = async () => Response.json({ data: offered });
  device.network.online = true;
  await vi.waitFor(() => expect(surveys.offered()).toMatchObject([{ id: 1, title: 'Shelf' }]));
  expect(surveys.isMissing()).toBe(false);
});

it('asks for the surveys again by itself when the back end has failed', async () => {
  const surveys = runInInjectionContext(app, () => visitSurveys(() => ({ uuid: 'visit', id: 9 })));
  backend.fetch = async () => new Response(null, { status: 500 });
  // Faked before `ask`, so that the timer of the retry is a fake one. The other timer functions
  // stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await surveys.ask();
  expect(surveys.isMissing()).toBe(true);
  backend.fetch = async () => Response.json({ data: [] });
  // Ten seconds pass at once, which is enough for the retry to fall due. The good answer was set
  // beforehand for it to find.
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  // An empty list is an answer too: nothing is offered, but nothing is missing.
  await vi.waitFor(() => expect([surveys.offered(), surveys.isMissing()]).toEqual([[], false]));
});
