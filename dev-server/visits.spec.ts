/*
 * Requests are sent to a back end in memory, and both the answers and the table rows are checked.
 * The visit tests get an empty back end each, so ids start at 1 and fixed uuids can be used again.
 * The survey tests share one that is filled with data, look up fitting rows there and add to it as
 * they go. They cover visits with their events, links to parents that arrive late, approval of
 * positions, and surveys with their photos.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { AddressType } from '../src/database/entities/accounts/address';
import { modelType } from '../src/services/system/model-type';
import { createBackend, type Backend } from './backend';
import { callerOf, listOf, type Call } from './caller';

const slot = { start: '2024-05-06 12:00:00', end: '2024-05-06 13:00:00' };

describe('visits', () => {
  let backend: Backend;
  let call: Call;

  beforeEach(() => {
    backend = createBackend({ empty: true, now: () => Date.UTC(2024, 4, 1) });
    call = callerOf(backend, 'rep.quorvane');
  });

  it('travel with their calendar event, both or neither', async () => {
    // The owner is not sent, so the row falls to the caller, user 1004.
    const visit = { uuid: 'v', status_id: 350001, calendar_event: { uuid: 'e', ...slot } };
    const { data } = (await call('POST mobile-app/visits/upsert', visit)).body;
    expect(data).toMatchObject({ uuid: 'v', id: 1, owner_id: 1004, calendarEvent: { data: { uuid: 'e', id: 1 } } });
    expect(data.calendarEvent.data).toMatchObject({ eventable_id: 1, eventable_uuid: 'v', original_start: slot.start });

    // The event's end is left out on purpose: a change may carry only some of the fields.
    const moved = { ...visit, status_id: 350003, calendar_event: { uuid: 'e', start: '2024-05-07 12:00:00' } };
    const event = () => backend.data.row('calendar_events', 'e');
    // The event is marked rather than the visit, because the visit is prepared first. If each
    // write were made at once, the visit would already have status 350003 when the event is
    // refused.
    backend.refused.add('e');
    expect((await call('POST mobile-app/visits/upsert', moved)).status).toBe(422);
    expect(backend.data.row('visits', 'v')).toMatchObject({ status_id: 350001 });
    backend.refused.clear();
    await call('POST mobile-app/visits/upsert', moved);
    // The start moves but original_start does not: it is set when the event is inserted, and
    // ignored in whatever is sent later.
    expect(event()).toMatchObject({ start: '2024-05-07 12:00:00', original_start: slot.start });

    // The event goes with its visit; its row stays and is only marked as deleted.
    await call('DELETE visits/v');
    expect(event()?.deleted_at).toBeTruthy();
  });

  it('are created from what the form of a new visit holds', async () => {
    backend.data.load('campaign_visits', [{ uuid: 'cv', id: 5, campaign_id: 3 }]);
    // No uuid and no status are sent, so the back end has to supply both. Activity 5 leads to
    // campaign 3.
    const form = { owner_id: 1004, ...slot, location: 'Breda', body: 'Talk', subject: 'Paint', campaign_visit_id: 5 };
    const { data } = (await call('POST visits/upsert?include=attendees.attendable,primaryCampaign', form)).body;
    expect(data).toMatchObject({ status_id: 350001, primary_campaign_id: 3, location: 'Breda' });
    expect(data.calendarEvent.data).toMatchObject({ ...slot, subject: 'Paint', body: 'Talk' });
    expect(data.attendees.data).toMatchObject([{ attendable: { data: { username: 'rep.quorvane' } } }]);

    // The same form with the uuid from the first answer stands for a request that is repeated. One
    // event with the new subject and one attendee must be left, not two of each.
    await call('POST visits/upsert', { ...form, uuid: data.uuid, subject: 'Primer' });
    expect(backend.data.table('calendar_events').rows()).toMatchObject([{ subject: 'Primer' }]);
    expect(backend.data.table('attendees').rows()).toHaveLength(1);
  });

  // Each case gives the child's path, the name of the link, the parent's fields, the parent's
  // path, the child's table and the child's fields. The link's name yields both columns, so
  // visit_plan stands for visit_plan_uuid and visit_plan_id.
  it.each<[string, string, object, string, string, object]>([
    ['visits', 'visit_plan', {}, 'visit-plans', 'visits', { status_id: 350001 }],
    ['attendees', 'targetable', {}, 'visits', 'attendees', { targetable_type: modelType('Visit') }],
    ['survey-answers', 'survey_response', {}, 'survey-responses', 'survey_answers', { survey_question_id: 1 }],
    [
      'direct-order-products',
      'direct_order',
      { account_id: 1, pricelist_id: 1, order_date: '2024-05-01', status_id: 6930001 },
      'direct-orders',
      'direct_order_products',
      { product_id: 1, quantity: 2 },
    ],
  ])('%s get the id of their parent, whichever comes first', async (path, link, parent, parents, table, child) => {
    const idOf = (uuid: string) => backend.data.row(table, uuid)?.[`${link}_id`];
    // At this point no parent with uuid p exists, so the child can only hold the uuid.
    await call(`PATCH ${path}/early`, { ...child, [`${link}_uuid`]: 'p' });
    const { updated_at } = backend.data.row(table, 'early')!;
    // Without a later time, an updated_at that was set anew could not be told from the old one.
    backend.clock.move(60);
    // Another parent goes first, so that p is not simply the first row of its table and a wrong
    // link shows.
    await call(`PATCH ${parents}/other`, parent);
    const { id } = (await call(`PATCH ${parents}/p`, parent)).body.data;
    await call(`PATCH ${path}/late`, { ...child, [`${link}_uuid`]: 'p' });
    expect([idOf('early'), idOf('late')]).toEqual([id, id]);
    // Filling in the id of the parent must not make the child look changed.
    expect(backend.data.row(table, 'early')).toMatchObject({ updated_at });
  });
});

it('a position taken at a customer waits for its approval', async () => {
  const call = callerOf(createBackend({ empty: true }), 'planner.sfa');
  // The status is sent as null to show that it is ignored: for addresses the back end drops it and
  // sets its own according to the type.
  const captured = {
    account_id: 1,
    type_id: AddressType.sfaAppVisit,
    lat: '18.5',
    lon: '73.8',
    approval_status_id: null,
  };
  expect((await call('PATCH addresses/a', captured)).body.data).toMatchObject({ approval_status_id: 590002 });
});

describe('surveys', () => {
  // Made once for the block, so what one test writes is still there in the next.
  const backend = createBackend({ scale: 0.1 });
  const call = callerOf(backend, 'rep.sfa');
  const { data } = backend;

  it('are offered by campaign until the visit has answered them', async () => {
    // The test depends on the filled data holding a complete response that belongs to a campaign.
    const response = data.rows('survey_responses').find((row) => row['campaign_id'] && row['complete'])!;
    const visit = data.table('visits').where('id', response['respondable_id'])[0];
    const { body } = await call(`GET visits/available-surveys/${visit.uuid}?no-owner=`);
    // Surveys come grouped by campaign. They are flattened with the campaign's id on each, since
    // the same survey could be open for one campaign and answered for another.
    const offers = body.data.flatMap((group: { campaign_id: number; surveys: object[] }) =>
      group.surveys.map((survey) => ({ campaign: group.campaign_id, ...survey })),
    );
    const answered = { campaign: response['campaign_id'], survey_id: response['survey_id'] };
    expect(offers).toContainEqual(expect.objectContaining({ ...answered, is_available: false }));
    expect(offers).toContainEqual(expect.objectContaining({ is_available: true }));
    // For an account there is no visit to start from, so one is found through a target of the same
    // campaign.
    const target = data.table('campaign_targets').where('campaign_id', response['campaign_id'])[0];
    const account = data.table('accounts').where('id', target['targetable_id'])[0];
    const atAccount = (await call(`GET accounts/available-surveys/${account.uuid}`)).body.data;
    expect(atAccount.flatMap((group: { surveys: object[] }) => group.surveys)).toContainEqual(
      expect.objectContaining({ is_available: true }),
    );
  });

  it('come once for each visit that was asked for, with its id', async () => {
    const ids = data.rows('visits').filter((row) => row['primary_campaign_id']).slice(0, 3).map(({ id }) => id); // prettier-ignore
    const query = { condition: 'AND', rules: [{ field: 'visits.id', operator: 'in', value: ids }] };
    const { body } = await call(listOf('surveys', { query, fields: 'surveys.*,visits.id' }));
    // Compared as sets, because a visit has a row for each of its surveys and its id may come back
    // several times.
    expect(new Set(body.data.map((row: Record<string, unknown>) => row['visits.id']))).toEqual(new Set(ids));
    expect(body.data[0]).toHaveProperty('title');
    // The total has to count the rows of surveys with visits, not the different surveys.
    expect(body.meta.pagination.total).toBe(body.data.length);
  });

  it('show the photos of their answers to the colleagues of who took them', async () => {
    const form = new FormData();
    form.set('file', new File(['a shelf'], 'photo.png'));
    for (const [name, value] of Object.entries({ attachment_uuid: 'photo', attachment_type_id: '220016' })) {
      form.set(name, value);
    }
    await call('POST surveys/s/attachments', form);
    const photos = async (since: string) =>
      (await callerOf(backend, 'manager.sfa')(`GET survey-answers/attachments/1013?since=${since}`)).body.data;
    // The photo is uploaded already, but no answer names it yet, so it does not show.
    expect(await photos('2016-01-01 00:00:00')).toEqual([]);
    // The answer is a JSON list in a string. It is the uuid in it that ties the photo to the
    // answer, and the null beside it must do no harm.
    await call('PATCH survey-answers/a', {
      survey_response_uuid: 'r',
      survey_question_id: 1,
      answer: '["photo",null]',
    });
    expect(await photos('2016-01-01 00:00:00')).toMatchObject([{ uuid: 'photo', survey_answer_uuid: 'a' }]);
    // A moment in the far future shows that since really narrows the result.
    expect(await photos('2099-01-01 00:00:00')).toEqual([]);
  });
});
