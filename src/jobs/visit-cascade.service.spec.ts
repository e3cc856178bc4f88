/*
 * Pushes visits through VisitCascade from an app on a simulated device to an in-process back end,
 * and compares three things: the rows here, the rows there, and the order of the changing
 * requests. A visit travels with its calendar event as its time and with its attendees, so the
 * tests break that path at different points through faults, refusals, rows removed on the other
 * side and edits made during a request. Most of them start from sentVisit, which empties the
 * request list, so that the list shows what the test itself caused.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { FaultKind } from '../../dev-server/faults';
import { Device } from '../../testing/device';
import { localTable } from '../../testing/local-rows';
import { clock } from '../core/clock';
import { UtilityService } from '../core/utility.service';
import { QueueJob } from '../database/entities/system/queue-job';
import { modelType } from '../services/system/model-type';
import { VisitService } from '../services/visits/visit.service';
import { CalendarEventService } from '../services/visits/calendar-event.service';
import { VisitAttendeeService } from '../services/visits/visit-attendee.service';
import { SingleEntitySyncService } from './single-entity-sync.service';
import { VisitCascade } from './visit-cascade.service';

const USER = 1004;
const MORNING = { start: '2024-05-06 08:00:00', end: '2024-05-06 09:00:00' };

let backend: Backend;
let device: Device;
let app: Injector;
/** What the app asked for, as method and path. */
let requests: string[];
/** Happens before the back end answers the next change. */
let meanwhile: (() => Promise<unknown>) | undefined;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  // A second that passes would date the rows anew.
  vi.spyOn(clock, 'now').mockReturnValue(Date.now());
  // The back end reads the same frozen clock as the app, so dates set on either side agree.
  backend = createBackend({ empty: true, now: () => clock.now() });
  requests = [];
  meanwhile = undefined;
  device = new Device({
    ...backend,
    // Reads pass through unrecorded; the expected lists in the tests therefore name changes alone,
    // such as "POST attendees".
    fetch: async (request) => {
      if (request.method !== 'GET') {
        requests.push(`${request.method} ${new URL(request.url).pathname.split('/api/api/')[1]}`);
        const edit = meanwhile;
        // Cleared before the edit runs, so that it happens once, even if the edit or a later step
        // sends another change.
        meanwhile = undefined;
        await edit?.();
      }
      // By now the edit is saved here, but the request was built before it and does not contain
      // it.
      return backend.fetch(request);
    },
  });
  app = await device.logIn('rep.quorvane');
  // Drops whatever logging in has sent, so each test counts from zero.
  requests = [];
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.end();
});

/**
 * A function, because every test gets a new app and a stored service would belong to an earlier
 * one.
 */
const cascade = () => app.get(VisitCascade);
/**
 * Ties an attendee to the visit by uuid, without the id that the back end gives out, so it also
 * works before the visit was ever sent.
 */
const ofVisit = { targetable_type: modelType('Visit'), targetable_uuid: 'v' };
const person = (attendable_id: number) => ({ attendable_type: modelType('User'), attendable_id });

/**
 * Saves the visit, its time and one attendee on the device without sending anything. The fixed
 * uuids v, e and a are what the tests look rows up by.
 */
async function newVisit(): Promise<void> {
  await app.get(VisitService).saveWholeVisits([
    {
      visit: { uuid: 'v', owner_id: USER, status_id: 350001, activity_type_ids: [3, 7] },
      calendarEvent: { uuid: 'e', owner_id: USER, subject: 'Talk', ...MORNING },
      attendees: [{ uuid: 'a', attendee_type_id: 2700001, ...person(USER) }],
    },
  ]);
}

/**
 * Gives a visit that both sides know. Requests are emptied afterwards, so its own two posts do not
 * show up in the expectations.
 */
async function sentVisit(): Promise<void> {
  await newVisit();
  await cascade().push('v');
  requests = [];
}

/**
 * A row that does not exist is null here but undefined there, and the expectations tell the two
 * apart.
 */
const here = (table: string, uuid: string) => localTable(app, table).findOne({ uuid });
const there = (table: string, uuid: string) => backend.data.row(table, uuid);

it('sends a new visit with its time in one request, then its attendees', async () => {
  await newVisit();
  expect(await cascade().unsentUuids()).toEqual(['v']);
  expect(await cascade().push('v')).toBe('sent');
  expect(requests).toEqual(['POST mobile-app/visits/upsert', 'POST attendees']);
  expect(there('visits', 'v')).toMatchObject({ activity_type_ids: [3, 7] });
  // The back end assigns this id. After the push the local time and attendee must point to it, as
  // eventable_id and targetable_id.
  const { id } = there('visits', 'v')!;
  expect(await here('calendar_events', 'e')).toMatchObject({ eventable_id: id, original_start: MORNING.start });
  expect(await here('attendees', 'a')).toMatchObject({ targetable_id: id, id: there('attendees', 'a')!.id });
  expect(await cascade().unsentUuids()).toEqual([]);
  expect(await cascade().push('v')).toBe('nothing to send');
  // Still the two requests of the first push: a push with nothing to send makes no change.
  expect(requests).toHaveLength(2);
});

it.each(['visits', 'calendar_events'])('an edit of %s made while both are sent leaves next', async (table) => {
  await newVisit();
  const [uuid, column] = table === 'visits' ? ['v', 'location'] : ['e', 'subject'];
  // Lands between the building of the request and its answer. If the answer marked the row as sent
  // or overwrote it, the edit would be lost.
  meanwhile = () => localTable(app, table).save([{ uuid, [column]: 'Meanwhile' }]);
  await app.get(VisitService).push('v');
  expect(there(table, uuid)![column]).not.toBe('Meanwhile');
  // An edit of the time is reported under the uuid of its visit too, which is why both cases
  // expect v.
  expect(await cascade().unsentUuids()).toEqual(['v']);
  await app.get(VisitService).push('v');
  expect(there(table, uuid)![column]).toBe('Meanwhile');
  expect(await app.get(CalendarEventService).unsentUuids()).toEqual([]);
});

it.each<FaultKind>(['answer-lost', 'not-processed', 'html', 'cut-off', 'error-record', 503])(
  'after "%s" at each request in turn everything is there once',
  async (kind) => {
    await newVisit();
    // The first round fails at the visit and the second at the attendees, so the push has to pick
    // up from each half-finished state. After either failure the visit must still count as unsent.
    for (const match of ['POST mobile-app/visits/upsert', 'POST attendees']) {
      backend.faults.add({ kind, match, times: 1 });
      await expect(cascade().push('v')).rejects.toThrow();
      expect(await cascade().unsentUuids()).toEqual(['v']);
    }
    await cascade().push('v');
    expect(await cascade().unsentUuids()).toEqual([]);
    // The back end began empty, so a second row in a table would mean that a repeated push had
    // created a duplicate.
    for (const table of ['visits', 'calendar_events', 'attendees']) expect(backend.data.rows(table)).toHaveLength(1);
    // An attendee that had arrived was not posted again.
    const posts = kind === 'answer-lost' || kind === 'cut-off' ? 1 : 2;
    // The first round stops before any attendee is posted. With 503 there are two posts, the
    // failed one and that of the last push; with "answer-lost" the failed one had already stored
    // the row, which leaves one.
    expect(requests.filter((request) => request === 'POST attendees')).toHaveLength(posts);
  },
);

it('sends a visit and its time one by one where the back end fails at both together', async () => {
  backend.faults.add({ kind: 500, match: 'visits/upsert' });
  await newVisit();
  await cascade().push('v');
  // Once the joint request fails, the time goes before the visit and the attendees come last. The
  // patches address rows by uuid and create them, as the back end has neither yet.
  expect(requests).toEqual(['POST mobile-app/visits/upsert', 'PATCH calendar-events/e', 'PATCH visits/v', 'POST attendees']); // prettier-ignore
  expect([there('visits', 'v'), there('calendar_events', 'e')]).toMatchObject([{ status_id: 350001 }, MORNING]);
  expect(await cascade().unsentUuids()).toEqual([]);
});

// A changed time takes its visit along after it, while a changed visit leaves its unchanged time
// out.
it.each([
  { changed: ['visits'], sent: ['PATCH visits/v'] },
  { changed: ['calendar_events'], sent: ['PATCH calendar-events/e', 'PATCH visits/v'] },
  { changed: ['visits', 'calendar_events'], sent: ['PATCH calendar-events/e', 'PATCH visits/v'] },
])('keeps the notes of another device in a visit that cannot be read first: $changed', async ({ changed, sent }) => {
  await sentVisit();
  const theirs = { visits: { visit_notes: 'Theirs' }, calendar_events: { body: 'Theirs' } };
  // Changes the back end's rows directly, as another device would, in columns that this device
  // does not edit.
  backend.data.change('visits', 'v', theirs.visits);
  backend.data.change('calendar_events', 'e', theirs.calendar_events);
  for (const table of changed) {
    await localTable(app, table).save([{ uuid: table === 'visits' ? 'v' : 'e', location: 'Breda' }]);
  }
  // With reads failing, the app cannot fetch the other device's notes and merge them before it
  // sends.
  backend.faults.add({ kind: 500, match: 'GET' });
  await cascade().push('v');
  expect(requests).toEqual(sent);
  // Breda is expected just where this device wrote it. For a changed visit alone, the time keeps a
  // location of null.
  const mine = (table: string) => ({ location: changed.includes(table) ? 'Breda' : null });
  expect(there('visits', 'v')).toMatchObject({ ...theirs.visits, ...mine('visits') });
  expect(there('calendar_events', 'e')).toMatchObject({ ...theirs.calendar_events, ...mine('calendar_events') });
  expect(await cascade().unsentUuids()).toEqual([]);
});

// With "answer-lost" the back end has stored the visit although the push failed here. Dropping the
// deletion as that of a visit never sent would leave it alive there.
it('a deletion whose visit may have arrived is sent', async () => {
  await newVisit();
  backend.faults.add({ kind: 'answer-lost', match: 'POST', times: 1 });
  await expect(cascade().push('v')).rejects.toThrow();
  await app.get(VisitService).deleteP((await app.get(VisitService).findOneLocalP({ uuid: 'v' }))!);
  expect(await cascade().push('v')).toBe('removed');
  expect(there('visits', 'v')!.deleted_at).toBeTruthy();
  // Once the deletion has arrived, the visit, its time and its attendee are all gone from the
  // device.
  for (const [table, uuid] of [['visits', 'v'], ['calendar_events', 'e'], ['attendees', 'a']]) expect(await here(table, uuid)).toBeNull(); // prettier-ignore
});

it('a refused time keeps its visit here as it was before, but not who takes part', async () => {
  await sentVisit();
  await localTable(app, 'calendar_events').save([{ uuid: 'e', subject: 'Refused' }]);
  await app.get(VisitAttendeeService).upsertLocal({ uuid: 'b', ...ofVisit, ...person(5) });
  // Taken after the edits and before the push, so the comparison below shows that a refusal
  // neither undoes them nor alters the rows.
  const [visit, event] = [await here('visits', 'v'), await here('calendar_events', 'e')];
  backend.refused.add('e');
  await expect(cascade().push('v')).rejects.toMatchObject({ status: 422 });
  expect([await here('visits', 'v'), await here('calendar_events', 'e')]).toEqual([visit, event]);
  // The attendee reached the back end although the push as a whole was rejected.
  expect(there('attendees', 'b')).toBeDefined();
  // Nor does the time leave alone.
  await localTable(app, 'visits').save([{ uuid: 'v', location: 'Breda' }]);
  // The refused edit still waits, but it is not listed as a time of its own, since it leaves with
  // its visit. Pushing the time directly meets the same refusal, and the visit's new location
  // stays behind as well.
  expect(await app.get(CalendarEventService).unsentUuids()).toEqual([]);
  await expect(app.get(CalendarEventService).push('e')).rejects.toMatchObject({ status: 422 });
  expect(there('visits', 'v')).toMatchObject({ location: null });
});

it('a visit without a live time leaves alone, and the deletion of its time after it', async () => {
  await sentVisit();
  await app.get(CalendarEventService).deleteP([(await app.get(CalendarEventService).findOneLocalP({ uuid: 'e' }))!]);
  await localTable(app, 'visits').save([{ uuid: 'v', location: 'Breda' }]);
  await cascade().push('v');
  // The visit goes first, and the removal of its time must not delete it: deleted_at stays null
  // there.
  expect(requests).toEqual(['PATCH visits/v', 'DELETE calendar-events/e']);
  expect(there('visits', 'v')).toMatchObject({ location: 'Breda', deleted_at: null });
  expect(await cascade().unsentUuids()).toEqual([]);
});

it('a time that is gone there goes here, and the visit leaves without it', async () => {
  await sentVisit();
  // Removes the time on the back end without the device knowing, so the push has to find that out
  // itself.
  backend.data.remove('calendar_events', 'e');
  await localTable(app, 'visits').save([{ uuid: 'v', location: 'Breda' }]);
  expect(await cascade().push('v')).toBe('sent');
  expect([there('visits', 'v')!['location'], await here('calendar_events', 'e')]).toEqual(['Breda', null]);
});

it('a visit that is gone there goes here with its parts', async () => {
  await sentVisit();
  backend.data.remove('visits', 'v');
  await localTable(app, 'calendar_events').save([{ uuid: 'e', subject: 'Late' }]);
  // The waiting edit of the subject does not bring the visit back; it goes together with the rows.
  expect(await cascade().push('v')).toBe('removed');
  expect([await here('visits', 'v'), await here('calendar_events', 'e')]).toEqual([null, null]);
});

it('deletes the attendees first: without the visit nothing would lead to them', async () => {
  await sentVisit();
  const attendees = app.get(VisitAttendeeService);
  await attendees.deleteP(await attendees.getVisitAttendeesP({ visit: { uuid: 'v' } }));
  await app.get(VisitService).deleteP((await app.get(VisitService).findOneLocalP({ uuid: 'v' }))!);
  backend.faults.add({ kind: 500, match: 'DELETE attendees', times: 1 });
  await expect(cascade().push('v')).rejects.toMatchObject({ status: 500 });
  await cascade().push('v');
  // The failed deletion of the attendee stops the first push before the visit. The second push
  // repeats it and then deletes the visit, which makes three requests.
  expect(requests).toEqual(['DELETE attendees/a', 'DELETE attendees/a', 'DELETE visits/v']);
});

it('lets no time end before it starts', async () => {
  await sentVisit();
  // Moves the start to 7 May and leaves the end at 09:00 on 6 May. The push raises the end to the
  // new start, both in what it sends and in the row here.
  await localTable(app, 'calendar_events').save([{ uuid: 'e', start: '2024-05-07 08:00:00' }]);
  await app.get(CalendarEventService).push('e');
  expect(requests).toEqual(['PATCH calendar-events/e']);
  expect(there('calendar_events', 'e')).toMatchObject({ end: '2024-05-07 08:00:00' });
  expect(await here('calendar_events', 'e')).toMatchObject({ end: '2024-05-07 08:00:00' });
});

it('sends nobody who takes part in a visit that another device has removed, and says so', async () => {
  await sentVisit();
  await app.get(VisitAttendeeService).upsertLocalP({ uuid: 'b', ...ofVisit, ...person(1005) });
  backend.data.remove('visits', 'v');
  // Watches the message to the user, since the new attendee is dropped along with the visit and
  // would otherwise disappear unnoticed.
  const notice = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
  await app.get(SingleEntitySyncService).singleEntitySync({ table: 'visits', uuid: 'v' }, new QueueJob());
  expect([there('attendees', 'b'), await here('visits', 'v'), await here('attendees', 'b')]).toEqual([undefined, null, null]); // prettier-ignore
  const records = expect.stringContaining('– Talk') as string;
  // One notice in total, which stays on screen and names the lost record by the subject of its
  // time, Talk.
  expect(notice.mock.calls).toMatchObject([[{ stays: true, parameters: { records } }]]);
});

it('sends the edit of one visit while nobody can tell whether another one, with new attendees, is still there', async () => {
  await sentVisit();
  // Activity types are given as JSON text here, whereas newVisit passes an array; the back end
  // ends up with an array either way.
  await app.get(VisitService).upsertLocalP({ uuid: 'w', owner_id: USER, status_id: 350001, activity_type_ids: '[3]' });
  await cascade().push('w');
  await app.get(VisitAttendeeService).upsertLocalP({ uuid: 'b', ...ofVisit, ...person(1005) });
  await app.get(VisitService).upsertLocalP({ uuid: 'w', activity_type_ids: '[7]' });
  // Reading visits fails from here on, so whether v still exists cannot be settled. That must hold
  // up neither w nor its edit from [3] to [7].
  backend.faults.add({ kind: 500, match: 'GET visits' });
  await app.get(SingleEntitySyncService).singleEntitySync({ table: 'visits', uuid: 'w' }, new QueueJob());
  expect(there('visits', 'w')!['activity_type_ids']).toEqual([7]);
});
