/*
 * Checks what becomes of rows when something happens between a change and its answer: a mark set
 * again while its removal travels, a record deleted there whose arrival went unnoticed, and a
 * column that the local database did not have before. The tests call the services directly, so a
 * failed push reaches them as a rejection. `meanwhile` lets a test act in the middle of a request,
 * or make it fail before it arrives.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { record } from '../../testing/records';
import { clock } from '../core/clock';
import { CustomToastService } from '../core/custom-toast.service';
import { DatabaseService } from '../database/database.service';
import { AuthService } from '../session/auth.service';
import { SyncDates } from '../sync/sync-dates.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { SynchronizationService } from './synchronization.service';
import { AccountGroupService } from '../services/accounts/account-group.service';
import { AccountContactService } from '../services/contacts/account-contact.service';
import { UserSectionService } from '../services/specifications/user-section.service';

let backend: Backend;
let device: Device;
let app: Injector;
/** Happens before the back end answers the next change. */
let meanwhile: (() => Promise<unknown>) | undefined;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  // The device gets a copy with its own `fetch`; `backend` keeps the real one, to which the
  // wrapper passes requests on.
  device = new Device({
    ...backend,
    fetch: async (request) => {
      const edit = request.method === 'GET' ? undefined : meanwhile;
      // Cleared before it is awaited, so that it runs once, even if it causes another change
      // itself. Requests that only read leave it in place.
      if (edit) meanwhile = undefined;
      await edit?.();
      return backend.fetch(request);
    },
  });
  app = await device.logIn('specifier.quorvane');
});
afterEach(() => {
  vi.restoreAllMocks();
  return device.end();
});

// The first toggle sets the mark, the second removes it, and the third sets it again while the
// request for the removal is on its way.
it('keeps a mark that its user sets again while its removal travels, and sends it anew', async () => {
  const marks = app.get(UserSectionService);
  const section = { id: 7 };
  await marks.toggle(section);
  await marks.pushAll();
  await marks.toggle(section);
  meanwhile = () => marks.toggle(section);
  await marks.pushAll();
  // The removal has left; what was set again leaves with the next job.
  await marks.pushAll();

  const here = await marks.findLocalP();
  expect(here).toHaveLength(1);
  expect(await marks.unsentUuids()).toEqual([]);
  // The same uuid on both sides shows that the mark there is the one set last.
  expect(backend.data.rows('user_section').map(({ uuid }) => uuid)).toEqual([here[0].uuid]);
});

it('says that an edit is lost whose new record had arrived unnoticed and was deleted there', async () => {
  const toasts: (string | undefined)[] = [];
  app.get(CustomToastService).activeToasts$.subscribe(({ key }) => toasts.push(key));
  const contacts = app.get(AccountContactService);
  await contacts.upsertLocalP(record('contacts', { uuid: 'new', last_name: 'De Wit' }));
  backend.faults.add({ kind: 'answer-lost', match: 'PATCH contacts', times: 1 });
  // The back end has stored the contact, but the device sees only a failure and still takes it for
  // unsent.
  await expect(contacts.push('new')).rejects.toMatchObject({ status: -1 });
  backend.data.remove('contacts', 'new');
  await contacts.upsertLocalP({ uuid: 'new', last_name: 'De Witt' });
  // The deletion wins over the edit: the row goes here too, and the user is told by a toast.
  expect(await contacts.push('new')).toBe('removed');
  expect(await contacts.findLocalP()).toEqual([]);
  await vi.waitFor(() => expect(toasts).toEqual(['lateChanges.deleted.records']));
});

it('leaves the values of a new column there as they are, and brings them here', async () => {
  const there = (uuid: string) => backend.data.row('account_groups', uuid)!['purpose'];
  // Uses `groups`, which is declared further down, so it can be called only after the restart.
  const here = async (uuid: string) => (await groups.findOneLocalP({ uuid }))!.purpose;
  // As `meanwhile` this rejects before the request is passed on, so the back end never sees the
  // change.
  const lose = () => Promise.reject(new Error('Lost on its way'));
  for (const uuid of ['edited', 'untouched', 'waiting'])
    backend.data.insert('account_groups', { uuid, purpose: 'Discounts' });
  await app.get(AccountGroupService).synchronizeP();
  // The file of an app that did not know the column yet.
  await app
    .get(DatabaseService)
    .run([
      { sql: 'DROP TRIGGER account_groups_note' },
      { sql: 'ALTER TABLE account_groups DROP COLUMN purpose' },
      { sql: 'PRAGMA user_version = 1' },
    ]);
  // The app now opens a file of the older form and adds the column again, without values. `app`
  // has to be replaced, because the services of the old one belong to the device before its
  // restart.
  app = await device.restart();
  const groups = app.get(AccountGroupService);
  vi.spyOn(clock, 'now').mockImplementation(() => Date.now() + 2000);

  await groups.upsertLocalP({ uuid: 'edited', name: 'Painters' });
  meanwhile = lose;
  // The first try is lost, so the second must still know that the empty `purpose` was not emptied
  // by the user.
  await expect(groups.pushAll()).rejects.toThrow();
  await groups.pushAll();
  // Pushing "edited" has left the value there alone and brought it here. "untouched" was not sent,
  // so its column is still empty.
  expect([there('edited'), await here('edited'), await here('untouched')]).toEqual(['Discounts', 'Discounts', null]);

  // An edit that still waits gets them as well.
  await groups.upsertLocalP({ uuid: 'waiting', name: 'Glaziers' });
  const synchronization = app.get(SynchronizationService);
  await app.get(AuthService).loadCurrentUser();
  await synchronization.setLatestSyncDate();
  const dates = app.get(SyncDates);
  // Both models get the same date, so that the check below shows which of them is set back.
  for (const model of [groups.modelStorageKey, 'tasks']) await dates.write(model, '2024-05-01 10:00:00');
  await synchronization.fillNewColumns({ username: 'specifier.quorvane' });
  expect(await app.get(JobQueueService).isOnQueue('full-sync')).toBe(true);
  // Only the model with the new column starts again from the initial date; tasks need not be read
  // anew.
  expect([await dates.latest(groups.modelStorageKey), await dates.latest('tasks')]).toEqual([
    dates.initial,
    '2024-05-01 10:00:00',
  ]);
  // Reads without sending: "waiting" gets its missing value and yet stays unsent, with its new
  // name still to leave.
  await groups.synchronizeOneWayP();
  expect([await here('untouched'), await here('waiting')]).toEqual(['Discounts', 'Discounts']);
  expect(await groups.unsentUuids()).toEqual(['waiting']);
  await groups.pushAll();
  expect(there('waiting')).toBe('Discounts');

  // From now on an empty value is one that the user has emptied.
  await groups.upsertLocalP({ uuid: 'edited', purpose: null });
  meanwhile = lose;
  await expect(groups.pushAll()).rejects.toThrow();
  await groups.pushAll();
  // The null arrives, although the first try was lost here as well: this time it is a change of
  // the user and must not be replaced by "Discounts".
  expect(there('edited')).toBeNull();
});
