/*
 * Tests how rows written on a device reach the back end, and what remains here when a request is
 * refused, gets lost or is overtaken by an edit. Before each test a new back end and a new device
 * with a logged-in user are made, and the services come from the injector of that login. A typical
 * test writes locally, adds a fault or wraps the back end's fetch, pushes, and then compares the
 * local row, the unsent uuids and the back end's rows. The wrapped fetch is where edits are
 * slipped in while a request is travelling.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { FaultKind } from '../../dev-server/faults';
import { Device } from '../../testing/device';
import { keepHere } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { clock } from '../core/clock';
import { LoggerService } from '../core/logger.service';
import { UtilityService } from '../core/utility.service';
import { DatabaseService } from '../database/database.service';
import type { HttpFailure } from '../platform/native-http';
import { isConnectionLost, isRefusal } from '../sync/remote-api.service';
import { storeRows } from '../sync/store-rows';
import { SynchronizationModalService } from '../sync/synchronization-modal.service';
import { AccountContactService } from './contacts/account-contact.service';
import { CalendarEventService } from './visits/calendar-event.service';
import { VisitService } from './visits/visit.service';

let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(async () => {
  // The tests compare whole tables, such as the one contact that must be left, so no sample rows
  // may be there.
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('rep.quorvane');
});
afterEach(async () => {
  // Restored before the device ends, so that its closing work meets the real clock and the real
  // fetch again.
  vi.restoreAllMocks();
  await device.end();
});

/**
 * Turns a rejection into a value: the error when the work fails, undefined when it succeeds. A
 * test can thus compare both outcomes in one expectation.
 */
const failureOf = (work: Promise<unknown>) => work.then(() => undefined, (error: HttpFailure) => error); // prettier-ignore

it('keeps what was deleted while a refused change was under way, also when the clock was put back', async () => {
  let hours = 0;
  const now = clock.now();
  // The base time stands still and only the hours count, so the test decides which change is dated
  // before which: 2 adds 7,200,000 milliseconds, 1 only half of that.
  vi.spyOn(clock, 'now').mockImplementation(() => now + hours * 3_600_000);
  const visits = app.get(VisitService);
  const events = app.get(CalendarEventService);
  const time = { start: '2024-05-06 08:00:00', end: '2024-05-06 09:00:00' };
  const [{ visit, calendarEvent }] = await visits.saveWholeVisits([{ visit: {}, calendarEvent: time }]);
  hours = 2;
  await visits.push(visit.uuid);
  await events.updateLocal(calendarEvent.uuid, { subject: 'New' });

  // The event was edited at hour 2, and the deletion below is dated at hour 1. Whoever goes by
  // dates alone would take the edit for the newer change and lose the deletion.
  hours = 1;
  // Taken before the spy is set, since the mock has to hand the request on to the real fetch and
  // would otherwise call itself.
  const { fetch } = backend;
  backend.faults.add({ kind: 422, match: 'POST' });
  vi.spyOn(backend, 'fetch').mockImplementation(async (request) => {
    // Deletes the visit after its change has left and before the back end has answered, so the 422
    // arrives for a row that is already marked as deleted here.
    if (request.method === 'POST') await visits.deleteP((await visits.findOneLocalP({ uuid: visit.uuid }))!);
    return fetch(request);
  });
  expect(await failureOf(visits.push(visit.uuid))).toMatchObject({ status: 422 });
  // The refusal must not have undone the deletion: the next push carries it out, and nothing of
  // the visit remains at the back end.
  expect(await visits.push(visit.uuid)).toBe('removed');
  expect(backend.data.rows('visits')).toEqual([]);
});

it.each<[FaultKind, string, boolean, number?]>([
  ['proxy', '', false],
  ['proxy', '', false, 403],
  // A gateway that knows nothing of the back end, then the back end itself.
  [404, '', false],
  [404, 'DELETE', true],
  [422, 'DELETE', true],
])('takes a deletion that is answered with %s at "%s" for done: %s', async (kind, match, isDone, status) => {
  const contacts = app.get(AccountContactService);
  // Stored directly with an id, so this device takes the contact for one that was sent before,
  // while the empty back end has never had it.
  await keepHere(app, 'contacts', [{ id: 1, uuid: 'known' }]);
  await contacts.deleteP(await contacts.findOneLocalP({ uuid: 'known' }));
  backend.faults.add({ kind, match, status });
  const failure = await failureOf(contacts.push('known'));
  // A deletion that is done gives no failure, hence [true, false]. Otherwise the failure has to
  // count as a lost connection, hence [false, true], and not as a refusal that would settle the
  // matter.
  expect([!failure, isConnectionLost(failure)]).toEqual([isDone, !isDone]);
  // A row that is only marked as deleted still counts here: 1 means that the deletion is waiting
  // for another try, 0 that the row itself is gone.
  expect(await contacts.getRepository().count(null)).toBe(isDone ? 0 : 1);
});

it('gives a contact back whose deletion is refused, and says so', async () => {
  const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
  const contacts = app.get(AccountContactService);
  const { uuid } = await contacts.upsertLocalP(record('contacts', { first_name: 'Jan', last_name: 'de Wit' }));
  // Sent first, so that the back end has the contact and the deletion needs a request of its own.
  await contacts.push(uuid);
  await contacts.deleteP(await contacts.findOneLocalP({ uuid }));
  backend.faults.add({ kind: 403, match: 'DELETE' });
  await contacts.pushAll();
  expect(await contacts.findOneLocalP({ uuid, deleted_at: null })).toMatchObject({ last_name: 'de Wit' });
  // The refused deletion is dropped and not tried again, so the contact counts as sent once more.
  expect(await contacts.unsentUuids()).toEqual([]);
  const parameters = { records: 'models.contacts – Jan de Wit' };
  // The lengths of the arrays are compared too: there is exactly one message, and it names the
  // contact.
  expect(told.mock.calls).toMatchObject([[{ key: 'synchronization.message.error.deletionRefused', parameters }]]);
  expect(app.get(SynchronizationModalService).state.refusedTables).toEqual([]);
});

it.each([
  { match: '', isRefused: false },
  // The gateway turns down what is in this one, such as a forbidden word: the others must not wait for it.
  { match: 'PATCH', isRefused: true },
])('takes the page of a gateway at "$match" for a refusal: $isRefused', async ({ match, isRefused }) => {
  const contacts = app.get(AccountContactService);
  await contacts.upsertLocalP(record('contacts', { uuid: 'new' }));
  backend.faults.add({ kind: 'proxy', status: 403, match });
  const failure = await failureOf(contacts.push('new'));
  // Exactly one of the two may hold. With the fault on PATCH only, the reading below succeeds, and
  // undefined is no lost connection either.
  expect([isRefusal(failure), isConnectionLost(failure)]).toEqual([isRefused, !isRefused]);
  // What is read decides as well, such as whether a plan can still be submitted.
  expect(isConnectionLost(await failureOf(contacts.findRemoteP()))).toBe(!isRefused);
});

it('deletes no other record than the one it was asked for, whatever its uuid', async () => {
  const account = backend.data.insert('accounts', record('accounts', {}));
  const contacts = app.get(AccountContactService);
  // In a URL, ".." leads one level up. Put into the path as it is, this uuid would make the
  // deletion of a contact point to the account.
  const uuid = `../accounts/${account.uuid}`;
  await keepHere(app, 'contacts', [{ id: 1, uuid }]);
  await contacts.deleteP(await contacts.findOneLocalP({ uuid }));
  await contacts.push(uuid);
  expect(backend.data.rows('accounts')).toHaveLength(1);
});

it('keeps no token of a colleague', async () => {
  const database = app.get(DatabaseService);
  const colleague = { ...record('users', { uuid: 'colleague' }), access_token: 's3cret' };
  await storeRows(database, { table: 'users' }, [colleague]);
  const rows = await database.rows({ sql: "SELECT * FROM users WHERE uuid = 'colleague'" });
  // Makes sure that the colleague was stored at all, as the next expectation says something only
  // about a row that exists.
  expect(rows).toHaveLength(1);
  // A row is an array of its column values, so the token is looked for in whatever columns the
  // table has.
  expect(rows[0]).not.toContain('s3cret');
});

it.each([false, true])('dates a sent row as the back end does, but not over an edit (%s)', async (isEdited) => {
  const contacts = app.get(AccountContactService);
  const { uuid } = await contacts.upsertLocalP(record('contacts', { last_name: 'First' }));
  // Moved between the edit and the push, so that the back end's date differs from the one the row
  // got here.
  backend.clock.move(3600);
  const { fetch } = backend;
  // Only the first request is wrapped; later ones go straight to the back end, so the edit is made
  // once.
  vi.spyOn(backend, 'fetch').mockImplementationOnce(async (request) => {
    if (isEdited) await contacts.updateLocal(uuid, { last_name: 'Second' });
    return fetch(request);
  });
  await contacts.push(uuid);
  const there = String(backend.data.row('contacts', uuid)!.updated_at);
  const here = (await contacts.findOneLocalP({ uuid }))!;
  // Without an edit the row takes over the back end's date and is settled. With one, its date has
  // to be later than the back end's, although that clock was moved, and the row still needs to be
  // sent.
  expect([here.updated_at! === there, here.updated_at! > there, here.needsSync()]).toEqual(
    isEdited ? [false, true, true] : [true, false, false],
  );
});

// Only a duplicate of the contact's own uuid, 'new', shows that the row is already there. The
// fourth case mentions 'new' as well, but in the SQL; its duplicate is an email address, so it
// remains a refusal. The status makes no difference.
it.each([
  { status: 422, message: '1452 Cannot add or update a child row: a foreign key constraint fails', stays: true },
  { status: 500, message: '1452 Cannot add or update a child row: a foreign key constraint fails', stays: true },
  { status: 422, message: "1048 Column 'email' cannot be null", stays: true },
  { status: 500, message: "1062 Duplicate entry 'jan@dewit.nl' for key 'email' (SQL: … values ('new'))", stays: true },
  { status: 422, message: "1062 Duplicate entry 'new'", stays: false },
  { status: 500, message: "1062 Duplicate entry 'new'", stays: false },
])('keeps a new contact that is refused with $status and "$message": $stays', async ({ status, message, stays }) => {
  const { fetch } = backend;
  const refusal = { message: `SQLSTATE[23000]: Integrity constraint violation: ${message}` };
  // Only PATCH, by which the contact is sent, gets the made-up refusal. Other requests reach the
  // back end.
  vi.spyOn(backend, 'fetch').mockImplementation((request) =>
    request.method === 'PATCH' ? Promise.resolve(Response.json(refusal, { status })) : fetch(request),
  );
  const contacts = app.get(AccountContactService);
  await contacts.upsertLocalP(record('contacts', { uuid: 'new', last_name: 'De Wit', account_id: 7 }));
  const failure = await failureOf(contacts.push('new'));
  // Of a refusal the user is told.
  expect([isRefusal(failure), await contacts.unsentUuids()]).toEqual(stays ? [true, ['new']] : [false, []]);
});

it('keeps a record whose deletion was taken back while it travelled, as a new one', async () => {
  const contacts = app.get(AccountContactService);
  const { uuid } = await contacts.upsertLocalP(record('contacts', { last_name: 'Kept' }));
  await contacts.push(uuid);
  await contacts.deleteP(await contacts.findOneLocalP({ uuid }));
  const { fetch } = backend;
  vi.spyOn(backend, 'fetch').mockImplementation(async (request) => {
    // The user takes the deletion back just before the back end carries it out, so the record is
    // wanted here and deleted there.
    if (request.method === 'DELETE') await contacts.upsertLocalP({ uuid, deleted_at: null });
    return fetch(request);
  });
  expect(await contacts.push(uuid)).toBe('sent');
  // Looked up by name, because the record may have got another uuid on its way back.
  const [here] = await contacts.findLocalP({ last_name: 'Kept', deleted_at: null });
  const there = backend.data.rows('contacts').filter((row) => !row.deleted_at);
  // Exactly one record is left undeleted there, with the same uuid and id as here: neither lost
  // nor doubled.
  expect(there).toMatchObject([{ uuid: here.uuid, id: here.id, last_name: 'Kept' }]);
  expect(await contacts.unsentUuids()).toEqual([]);
});

it('leaves a trace of an edit that gave way, without its words', async () => {
  const contacts = app.get(AccountContactService);
  const { uuid } = await contacts.upsertLocalP(record('contacts', { last_name: 'First' }));
  await contacts.push(uuid);
  await contacts.upsertLocalP({ uuid, last_name: 'Mine', job_title: 'Painter' });
  backend.clock.move(3600);
  backend.data.change('contacts', uuid, { last_name: 'Theirs' });
  await contacts.readAgain([uuid]);
  // Only last_name was changed on both sides, so job_title is not listed. The exact comparison
  // also rules out that the text 'Mine' is in the parameters.
  const traces = app.get(LoggerService).getLogger().filter(({ message }) => message === 'An edit gave way'); // prettier-ignore
  expect(traces.map(({ params }) => params)).toEqual([{ table: 'contacts', uuid, columns: ['last_name'] }]);
});

it('notes once what leaves again and again, and a refusal takes back only what its own try has added', async () => {
  const contacts = app.get(AccountContactService);
  const { uuid } = await contacts.upsertLocalP(record('contacts', { last_name: 'First' }));
  await contacts.push(uuid);
  await contacts.upsertLocalP({ uuid, last_name: 'Arrived' });
  backend.clock.move(3600);
  // Reading fails during all four tries, so none of them can find out that way what has arrived.
  backend.faults.add({ kind: 500, match: 'GET' });
  for (const kind of ['answer-lost', 'not-processed', 'not-processed', 422] as const) {
    // Each fault is used up by one PATCH, so every try meets the kind that is meant for it.
    backend.faults.add({ kind, match: 'PATCH', times: 1 });
    await failureOf(contacts.push(uuid));
  }
  const notes = await app.get(DatabaseService).rows({ sql: 'SELECT json_array_length(sent) FROM row_notes' });
  // Four tries with the same text leave one row with one note. The 422 does not remove it, since
  // an earlier try had added it and may have arrived.
  expect(notes).toEqual([[1]]);

  // Nobody else has written what has come from here.
  backend.faults.clear();
  await contacts.upsertLocalP({ uuid, last_name: 'Second' });
  // The back end now answers with 'Arrived'. The note shows that this came from here, so 'Second'
  // does not give way to it.
  await contacts.readAgain([uuid]);
  expect(await contacts.findOneLocalP({ uuid })).toMatchObject({ last_name: 'Second' });
});

it.each([
  { isEdited: false, reads: 'readAgain' },
  { isEdited: true, reads: 'readAgain' },
  { isEdited: false, reads: 'removeRemoteDeletedLocalData' },
] as const)(
  'puts no older answer in the place of what was sent meanwhile (edited again: $isEdited, by $reads)',
  async ({ isEdited, reads }) => {
    const contacts = app.get(AccountContactService);
    const { uuid } = await contacts.upsertLocalP(record('contacts', { last_name: 'First', job_title: 'Painter' }));
    await contacts.push(uuid);
    const { fetch } = backend;
    let isFirst = true;
    vi.spyOn(backend, 'fetch').mockImplementation(async (request) => {
      // The answer is fetched first and returned last, so it still says 'First' when 'Second' has
      // already been sent.
      const answer = await fetch(request);
      if (isFirst) {
        // Has to be set before the push below, which passes through this same mock and would
        // otherwise start the whole detour again.
        isFirst = false;
        // The answer is on its way.
        await contacts.upsertLocalP({ uuid, last_name: 'Second' });
        backend.clock.move(5);
        await contacts.push(uuid);
        if (isEdited) await contacts.upsertLocalP({ uuid, job_title: 'Owner' });
      }
      return answer;
    });
    await contacts[reads]([uuid]);
    expect(await contacts.findOneLocalP({ uuid })).toMatchObject({ last_name: 'Second' });
    // Pushing once more shows that the old answer has not slipped into what is sent: 'Second'
    // stays there, and the job title is 'Owner' only after the second edit.
    await contacts.push(uuid);
    expect(backend.data.row('contacts', uuid)).toMatchObject({
      last_name: 'Second',
      job_title: isEdited ? 'Owner' : 'Painter',
    });
  },
);
