/*
 * Runs the record editor with real services over a database in memory, so that each test can
 * compare three things: what the form shows, what counts as changed, and what the row holds. Most
 * tests load the user "ann", begin to edit, type, and then let something come between, such as a
 * write from elsewhere, a second save, another record or a restart. The shared editor is made anew
 * before each test. Tests that need other options or a second screen make further editors on the
 * same injector, which therefore share its rows and the input that was put aside.
 */
import { runInInjectionContext, signal, type Injector } from '@angular/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { MemoryConnection } from '../../../testing/memory-connection';
import { platformProviders } from '../../../testing/platform';
import { CustomToastService } from '../../core/custom-toast.service';
import { UtilityService } from '../../core/utility.service';
import { DatabaseService } from '../../database/database.service';
import type { User } from '../../database/entities/users/user';
import type { Visit } from '../../database/entities/visits/visit';
import { SpecificationSectionService } from '../../services/specifications/specification-section.service';
import { UserService } from '../../services/users/user.service';
import { CalendarEventService } from '../../services/visits/calendar-event.service';
import { LIVE_EVENT } from '../../services/visits/visit-joins';
import { VisitService } from '../../services/visits/visit.service';
import { recordEditor, type RecordEditor } from './record-editor';
import { UnsavedInputService } from './unsaved-input.service';

/**
 * The full name has a middle initial that the first and last name do not give. If it were derived
 * again without need, "Ann B. Lee" would turn into "Ann Lee" and show it. There is no city, so a
 * city in the row comes from a test.
 */
const ann = {
  ...{ uuid: 'ann', id: 7, username: 'ann', firstname: 'Ann', lastname: 'Lee', fullname: 'Ann B. Lee' },
  ...{
    email: 'ann@example',
    country_id: 152,
    business_area: 'DECO',
    synced_at: '2026-01-01 00:00:00',
    updated_at: '2026-01-01 00:00:00',
  },
};

let connection: MemoryConnection;
let injector: Injector;
let users: UserService;
let editor: RecordEditor<User>;
/**
 * The messages of the toasts, in the order in which the user gets them.
 */
let told: string[];

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  connection = await MemoryConnection.open();
  injector = createInjector([...platformProviders(), { provide: DatabaseService, useValue: connection }]);
  users = injector.get(UserService);
  await users.upsertLocalP(ann);
  told = [];
  injector.get(CustomToastService).activeToasts$.subscribe(({ message }) => told.push(message));
  editor = runInInjectionContext(injector, () =>
    recordEditor({
      service: users,
      required: ['firstname', 'country_id'],
      // The empty answer leaves the stored full name alone when neither part of it was changed.
      derive: ({ firstname, lastname }, changed) =>
        changed.has('firstname') || changed.has('lastname') ? { fullname: `${firstname} ${lastname}` } : {},
    }),
  );
});

/**
 * For proving that something did not happen: waitFor would succeed at the first look, before a
 * late effect could arrive.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 20));
const stored = async () => (await users.findOneLocalP({ uuid: 'ann' }))!;

it('joins a long text with what was stored meanwhile in another place of it, and shows both versions of the same words', async () => {
  const sections = injector.get(SpecificationSectionService);
  const write = (description: string) => sections.upsertLocalP({ uuid: 'wash', specification_id: 1, section_id: 1, description }); // prettier-ignore
  await write('<p>Teh door</p><p>Dry</p>');
  const text = runInInjectionContext(injector, () => recordEditor({ service: sections, alwaysEdited: true }));
  await text.load('wash');
  // The user replaces "Dry" by "Rinse", and the next write makes "Wipe" of the same word. Both
  // cannot stand in one place, so the field counts as overtaken.
  text.change('description', '<p>Teh door</p><p>Rinse</p>');
  await write('<p>Teh door</p><p>Wipe</p>');
  await vi.waitFor(() => expect([...text.overtaken()]).toEqual(['description']));
  // Now "Dry" is back and only the first paragraph differs from the text at the start. The two
  // changes lie in different places, so the conflict ends and the save can hold both.
  await write('<p>The door</p><p>Dry</p>');
  await vi.waitFor(() => expect([...text.overtaken()]).toEqual([]));
  expect(await text.save()).toBe('saved');
  expect((await sections.findOneLocalP({}))!.description).toBe('<p>The door</p><p>Rinse</p>');

  // After the save the joined text is the new starting point, so only the word "it" counts as
  // typed.
  text.change('description', '<p>The door</p><p>Rinse it</p>');
  // The screen hears of it a moment later.
  await write('<p>The red door</p><p>Rinse</p>');
  // No waiting before this save: "red" is in the result only if the save itself looks at what is
  // stored now.
  expect(await text.save()).toBe('saved');
  expect((await sections.findOneLocalP({}))!.description).toBe('<p>The red door</p><p>Rinse it</p>');
});

it('writes the edited fields alone, and keeps them through a refresh that renews the others', async () => {
  await editor.load('ann');
  // Before edit() a change is ignored, without an error.
  editor.change('city', 'Not in edit mode');
  expect(editor.isChanged()).toBe(false);

  editor.edit();
  editor.change('city', 'Gent');
  // An erased text and a null both end as null in the row.
  editor.change('phoneno1', '');
  editor.change('business_area', null);
  // City is edited and position is not, so the refresh may replace only the position on the
  // screen.
  await users.upsertLocalP({ uuid: 'ann', city: 'Utrecht', position: 'Manager' });
  await vi.waitFor(() => expect(editor.record()!.position).toBe('Manager'));
  expect(editor.record()!.city).toBe('Gent');

  // Written behind the screen's back: a save of the whole record would undo it.
  await users.updateLocal('ann', { province: 'Limburg' });
  expect(await editor.save()).toBe('saved');
  expect(await stored()).toMatchObject({
    ...{
      city: 'Gent',
      position: 'Manager',
      province: 'Limburg',
      phoneno1: null,
      business_area: null,
      fullname: 'Ann B. Lee',
    },
  });
  expect((await stored()).needsSync()).toBe(true);
  // The province was not on the screen before. After the save the form shows the row as it now is.
  expect([editor.isEditing(), editor.isChanged(), editor.record()!.province]).toEqual([false, false, 'Limburg']);

  editor.edit();
  editor.change('lastname', 'Vermeer');
  editor.cancel();
  expect(editor.record()!.lastname).toBe('Lee');
});

it('tells which edits stand over a value that was stored meanwhile, also when the app has ended in between', async () => {
  await editor.load('ann');
  editor.edit();
  editor.change('city', 'Gent');
  // The same value is stored below, so position does not count as overtaken although its row
  // changed. Province changes too, but was not edited.
  editor.change('position', 'Painter');
  expect([...editor.overtaken()]).toEqual([]);
  // Keeps the input as when the system ends the app. The editor made next plays the app after its
  // restart, while the first one stays open.
  await injector.get(UnsavedInputService).putAside();
  await users.upsertLocalP({ uuid: 'ann', city: 'Utrecht', position: 'Painter', province: 'Limburg' });

  const again = runInInjectionContext(injector, () => recordEditor({ service: users }));
  await again.load('ann');
  await vi.waitFor(() => expect(again.isEditing()).toBe(true));
  for (const form of [editor, again]) {
    // The restored form must still know that there was no city when the edit began. With only
    // "Gent" and "Utrecht" at hand it could not tell that the row had changed.
    await vi.waitFor(() => expect([...form.overtaken()]).toEqual(['city']));
    expect([form.record()!.city, form.storedRecord()!.city]).toEqual(['Gent', 'Utrecht']);
  }

  // What was stored of another record, edited on the same screen before, says nothing about this one.
  await users.upsertLocalP({ ...ann, uuid: 'bob', city: 'Utrecht' });
  const next = runInInjectionContext(injector, () => recordEditor({ service: users }));
  await next.load('bob');
  next.edit();
  next.change('city', 'Breda');
  await next.load('ann');
  await vi.waitFor(() => expect(next.record()!.city).toBe('Gent'));
  expect([...next.overtaken()]).toEqual(['city']);

  // Typing what is stored ends the conflict, as a save would no longer overwrite anything.
  editor.change('city', 'Utrecht');
  expect(editor.overtaken().size).toBe(0);

  // The next edit of a field begins with what was saved.
  again.change('city', 'Breda');
  // "Brussels" is typed while "Breda" is being saved. Afterwards the row holds "Breda", and that
  // must be the new start of the edit: measured against the empty city from before, the form's own
  // save would look like a change by somebody else.
  const saving = again.save();
  again.change('city', 'Brussels');
  await saving;
  expect([again.record()!.city, again.overtaken().size]).toEqual(['Brussels', 0]);
});

it('keeps what is typed while a save runs for the next one', async () => {
  await editor.load('ann');
  editor.edit();
  editor.change('firstname', 'Anna');
  const saving = editor.save();
  // A second tap while the first save runs gives undefined and starts nothing.
  expect(await editor.save()).toBeUndefined();
  editor.change('city', 'Gent');
  await saving;
  // The city came too late for the running save, so it stays as an edit and keeps the edit mode
  // open. The row has the new first name, with the full name derived from it, and no city.
  expect([editor.isEditing(), editor.isChanged(), editor.record()!.city]).toEqual([true, true, 'Gent']);
  expect(await stored()).toMatchObject({ fullname: 'Anna Lee', city: null });
});

it('writes what stood there at the tap on Save, though the check before it takes long', async () => {
  // Each call of the check puts its own resolve function here, so the test decides when that check
  // ends.
  let allow!: (isAllowed: boolean) => void;
  const check = () => new Promise<boolean>((resolve) => (allow = resolve));
  const slow = runInInjectionContext(injector, () => recordEditor({ service: users, required: ['firstname'], check }));
  await slow.load('ann');
  slow.edit();
  slow.change('firstname', 'Anna');
  const saving = slow.save();
  slow.change('firstname', '');
  slow.change('city', 'Gent');
  // Nothing is awaited since the tap on Save, so this works only because save() calls the check
  // before it first waits. Otherwise there would be no function to call yet.
  allow(true);
  expect(await saving).toBe('saved');
  expect(await stored()).toMatchObject({ firstname: 'Anna', city: null });
  // The erased name was typed after the tap. It does not stop the running save, but it is missing
  // for the next one.
  expect([slow.isEditing(), slow.missingFields(), slow.record()!.city]).toEqual([true, ['firstname'], 'Gent']);

  // The next record gets nothing that was typed for this one.
  await users.upsertLocalP({ ...ann, uuid: 'bob', firstname: 'Bob' });
  slow.change('firstname', 'Annie');
  const late = slow.save();
  await slow.load('bob');
  allow(true);
  // The form has moved on to another record while the check ran, so the save ends without a result
  // and bob's row keeps its values.
  expect(await late).toBeUndefined();
  expect(await users.findOneLocalP({ uuid: 'bob' })).toMatchObject({ firstname: 'Bob', city: null });
});

it('brings back what was typed when the system ended the app, until it is saved or given up', async () => {
  const restarted = () => runInInjectionContext(injector, () => recordEditor({ service: users }));
  const putAside = () => injector.get(UnsavedInputService).putAside();
  await editor.load('ann');
  editor.edit();
  editor.change('city', 'Gent');
  await putAside();

  const again = restarted();
  await again.load('ann');
  await vi.waitFor(() => expect([again.isEditing(), again.record()!.city]).toEqual([true, 'Gent']));
  // What is brought back is only input again. The row stays as it was until the user saves.
  expect((await stored()).city).toBeNull();
  expect(await again.save()).toBe('saved');
  again.edit();
  again.change('city', 'Breda');
  await putAside();
  // Giving up must also forget what was put aside, or the next start would offer "Breda" again.
  again.cancel();
  await settled();

  const last = restarted();
  await last.load('ann');
  await settled();
  // The notice came once, at the first restart. The second one had nothing left to restore.
  expect([last.isEditing(), last.record()!.city, told]).toEqual([false, 'Gent', ['records.restored']]);

  // A new record has no key yet.
  editor.create({ ...ann, uuid: undefined });
  editor.change('city', 'Paris');
  await putAside();
  // Called without values, so "Paris" can only come from the input that was put aside.
  last.create();
  await vi.waitFor(() => expect(last.record()!.city).toBe('Paris'));

  // The app may end after the first save, before what was typed is forgotten.
  const later = restarted();
  later.create({ ...ann, uuid: undefined });
  await vi.waitFor(() => expect(later.record()!.city).toBe('Paris'));
  // Both forms hold the same new record, and both save it. One row at the end shows that they
  // share a key, although none was given when the record was created.
  for (const form of [editor, later]) expect(await form.save()).toBe('saved');
  expect(await users.findLocalP({ city: 'Paris' })).toHaveLength(1);
});

it('without a view mode, keeps the controls from the first moment on', async () => {
  const open = runInInjectionContext(injector, () => recordEditor({ service: users, alwaysEdited: true }));
  await open.load('ann');
  // The second round shows that a save does not end the editing: the next change is taken without
  // a call of edit().
  for (const city of ['Gent', 'Breda']) {
    open.change('city', city);
    expect([open.isEditing(), open.isChanged()]).toEqual([true, true]);
    expect(await open.save()).toBe('saved');
    expect([open.isEditing(), open.isChanged(), (await stored()).city]).toEqual([true, false, city]);
  }
  await users.getRepository().remove(['ann']);
  await open.refresh();
  expect(open.state()).toBe('missing');
});

it('without a view mode, keeps further input when the record is locked meanwhile', async () => {
  const [isLocked, isChanged] = [signal(false), signal(false)];
  // Input that the screen keeps itself, with its own flag. The editor can only ask whether it
  // changed and tell it to cancel.
  const input = { isChanged, cancel: () => isChanged.set(false) };
  const open = runInInjectionContext(injector, () =>
    recordEditor({ service: users, alwaysEdited: true, readonly: isLocked, companions: { input, save: vi.fn() } }),
  );
  await open.load('ann');
  isChanged.set(true);
  isLocked.set(true);
  // Locking must not hide unsaved input, or it could be lost without a question. It ends when the
  // user gives it up.
  expect(open.isChanged()).toBe(true);
  open.cancel();
  expect(open.isChanged()).toBe(false);
});

it('stores no number that its column cannot hold as it was typed', async () => {
  await editor.load('ann');
  editor.edit();
  // The first is no whole number. The second is 2 to the power of 53 plus 1, which a JavaScript
  // number cannot hold: it would become 9007199254740992.
  for (const typed of ['2.7', '9007199254740993']) {
    editor.merge({ country_id: typed });
    expect(await editor.save()).toBe('incomplete');
  }
  expect(told.at(-1)).toBe('records.problem');
  expect((await stored()).country_id).toBe(152);

  const ended = vi.spyOn(injector.get(UtilityService), 'endNotices');
  // What has come from elsewhere is not written, and keeps nobody from saving the rest.
  await connection.run([{ sql: "UPDATE users SET region_id = 'north' WHERE uuid = 'ann'" }]);
  await editor.refresh();
  editor.merge({ country_id: 150 });
  expect(await editor.save()).toBe('saved');
  // A call may pass one key or a list of them, so the arguments are flattened before the search.
  expect(ended.mock.calls.flat(2)).toContain('records.problem');
});

it('refuses a required text that was typed and erased', async () => {
  await editor.load('ann');
  editor.edit();
  // Two blanks are not an empty text, yet they must count as missing.
  editor.change('firstname', '  ');
  expect(await editor.save()).toBe('incomplete');
  expect([editor.missingFields(), editor.isEditing()]).toEqual([['firstname'], true]);
  expect((await stored()).firstname).toBe('Ann');

  // The notice goes with its cause.
  const ended = vi.spyOn(injector.get(UtilityService), 'endNotices');
  // Another field does not end the notice, because the first name is still missing.
  editor.change('city', 'Gent');
  expect(ended.mock.calls.flat(2)).not.toContain('records.incomplete');
  editor.change('firstname', 'Anna');
  expect(ended.mock.calls.flat(2)).toContain('records.incomplete');
});

// The row is either gone or still there with a mark. The user must get the same answer in both
// cases.
it.each([
  ['removed', () => users.getRepository().remove(['ann'])],
  ['marked as deleted', () => users.getRepository().markOrRemove(['ann'])],
])('says so when the row was %s meanwhile, and keeps the input', async (_, remove) => {
  await editor.load('ann');
  editor.edit();
  editor.change('city', 'Gent');
  await remove();
  await editor.refresh();
  expect(await editor.save()).toBe('removed');
  await vi.waitFor(() => expect(told).toEqual(['records.removed']));
  expect([editor.isEditing(), editor.record()!.city]).toEqual([true, 'Gent']);
  // A save that inserted its values would have brought the row back. No row with the typed city
  // shows that nothing was written.
  expect(
    await users.countWhereP({ condition: 'AND', rules: [{ property: 'city', operator: '=', value: 'Gent' }] }),
  ).toBe(0);

  // The refresh above left the form open for the sake of the input. Once that is given up, the
  // record is shown as missing.
  editor.cancel();
  await editor.refresh();
  expect(editor.state()).toBe('missing');
});

it('shows the record asked for last, whichever is read first', async () => {
  await users.upsertLocalP({ ...ann, uuid: 'bob', firstname: 'Bob' });
  const read = users.findOneLocalP.bind(users);
  // Only the first read is delayed, so the answer for ann comes after the one for bob, though ann
  // was asked for first.
  vi.spyOn(users, 'findOneLocalP').mockImplementationOnce(async (...query) => {
    await new Promise((resolve) => setTimeout(resolve, 30));
    return read(...query);
  });
  await Promise.all([editor.load('ann'), editor.load('bob')]);
  expect(editor.record()!.firstname).toBe('Bob');

  editor.edit();
  editor.change('city', 'Gent');
  // The save belongs to bob even though the screen changes to ann while it runs. His city goes
  // into his row and does not show up in hers.
  await Promise.all([editor.save(), editor.load('ann')]);
  expect(editor.record()).toMatchObject({ uuid: 'ann', firstname: 'Ann', city: null });
  expect(await users.findOneLocalP({ uuid: 'bob' })).toMatchObject({ city: 'Gent' });
});

it('stores a new record once', async () => {
  const { uuid: _, ...values } = ann;
  // The full name is empty here and "Ann Lee" below, so the names of a new record count as changed
  // when fields are derived.
  editor.create({ ...values, fullname: '' });
  expect(await editor.save()).toBe('saved');
  editor.edit();
  editor.change('city', 'Gent');
  expect(await editor.save()).toBe('saved');
  const all = await users.findLocalP({ city: 'Gent' });
  expect(all.map(({ fullname }) => fullname)).toEqual(['Ann Lee']);
  // Ann and the new record. The second save must have found the row of the first, or there would
  // be three.
  expect(await users.countWhereP()).toBe(2);
});

it('takes "152" over 152 for no change, and nothing that a save would lose', async () => {
  await editor.load('ann');
  editor.edit();
  editor.change('country_id', '152' as never);
  expect(editor.isChanged()).toBe(false);
  // The name of the country is no column of the user. A single change to it throws, while merge()
  // takes it along with the key, as a choice from a list delivers both.
  expect(() => editor.change('country_value' as never, 'Hungary' as never)).toThrow('country_value');
  editor.merge({ country_value: 'Hungary', country_id: 99 });
  expect(await editor.save()).toBe('saved');
  expect(await stored()).toMatchObject({ country_id: 99 });
});

it('stores a status at once and leaves what is typed, also when it fails', async () => {
  await editor.load('ann');
  editor.edit();
  editor.change('city', 'Gent');
  editor.change('position', 'Typed');
  // Only the status is written. It replaces what was typed for the same field, while the city
  // remains an unsaved edit.
  expect(await editor.store({ position: 'Manager' })).toBe(true);
  expect(await stored()).toMatchObject({ position: 'Manager', city: null });
  expect(editor.record()).toMatchObject({ position: 'Manager', city: 'Gent' });

  // A failed write gives false instead of an error. The form shows the former status and is ready
  // for another save.
  vi.spyOn(users, 'updateLocal').mockRejectedValueOnce(new Error('disk'));
  expect(await editor.store({ position: 'Painter' })).toBe(false);
  expect([editor.record()!.position, editor.isEditing(), editor.isSaving()]).toEqual(['Manager', true, false]);

  // With rows of other tables, which mean nothing once the record is gone.
  const write = vi.fn((changes: object) => users.upsertLocalP(changes));
  expect(await editor.store({ position: 'Painter' }, write)).toBe(true);
  expect([(await stored()).position, editor.record()!.city]).toEqual(['Painter', 'Gent']);
  await users.getRepository().remove(['ann']);
  expect(await editor.store({ position: 'Manager' }, write)).toBe(false);
  // The one call is from before the row was removed. Afterwards store() gives false without
  // calling the function, which would have inserted the row again.
  expect(write).toHaveBeenCalledOnce();
});

it('saves a visit with its event by one call, unless the check before it refuses', async () => {
  const visits = injector.get(VisitService);
  const [{ visit: sent, calendarEvent }] = await visits.saveWholeVisits([
    { visit: { status_id: 350001 }, calendarEvent: { subject: 'Display', start: '2026-03-05 08:00:00' } },
  ]);
  // Passes the two parts on to the service and records them, so the test can see exactly what the
  // editor hands over. The joined row arrives under its alias.
  const save = vi.fn((visit: object, { calendar_event }: Record<string, object>) =>
    visits.saveWholeVisits([{ visit, calendarEvent: calendar_event }]),
  );
  let isAllowed = false;
  const visit = runInInjectionContext(injector, () =>
    recordEditor<Visit & { calendar_event_subject?: string }>({
      service: visits as never,
      relations: [LIVE_EVENT],
      // What is required depends on the record as edited: the new status below makes the notes
      // necessary.
      required: ({ status_id }) => (status_id === 350003 ? ['visit_notes'] : []),
      check: () => isAllowed,
      companions: { joined: ['calendar_event'], save },
    }),
  );
  await visit.load(sent.uuid);
  visit.edit();
  visit.change('calendar_event_subject', 'Shelf');
  // The entries are evaluated in order, so the calls are counted after the refused save has ended.
  expect([visit.isChanged(), await visit.save(), save.mock.calls.length]).toEqual([true, 'refused', 0]);
  isAllowed = true;
  visit.change('status_id', 350003);
  expect(await visit.save()).toBe('incomplete');
  visit.change('visit_notes', 'Done');
  expect(await visit.save()).toBe('saved');
  // Only changed columns are handed over, each row with its key. The alias is cut off the name, so
  // calendar_event_subject arrives as subject. The start was not edited and is not sent, but the
  // form still shows it after the save.
  expect(save.mock.calls).toMatchObject([
    [
      { uuid: sent.uuid, status_id: 350003, visit_notes: 'Done' },
      { calendar_event: { uuid: calendarEvent.uuid, subject: 'Shelf' } },
    ],
  ]);
  expect(visit.record()).toMatchObject({
    calendar_event_subject: 'Shelf',
    calendar_event_start: '2026-03-05 08:00:00',
  });

  // What is joined arrives in its own time.
  await injector.get(CalendarEventService).upsertLocalP({ uuid: calendarEvent.uuid, subject: 'Window' });
  // The change was made to the event alone, not to the visit. The form follows it because nothing
  // is being edited any more.
  await vi.waitFor(() => expect(visit.record()!.calendar_event_subject).toBe('Window'));
});
