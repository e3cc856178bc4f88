/*
 * Runs `AddAttendeesModal` against local tables on a test device and looks at the rows that a save
 * leaves behind. Before each test the tables get one visit with a whole-day event and two
 * attendees; `open` creates the modal without a template and hands out its form, which the tests
 * change with `merge` and then save. What matters in most checks is what stays untouched.
 */
import { DOCUMENT, ElementRef, runInInjectionContext, type Injector } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { DateTimeHelper } from '../../core/date-time-helper';
import { modelType } from '../../services/system/model-type';
import { AuthService } from '../../session/auth.service';
import type { EditedCopy } from '../pages/edited-copy';
import { AddAttendeesModal } from './add-attendees.modal';
import type { VisitFormValues } from './visit-form.component';

/**
 * Shared by all tests and therefore reset before each one. The modal reaches it through the
 * stubbed `closest` of its host element.
 */
const dismiss = vi.fn();
const ORGANIZER = 2700003;
/**
 * Midnight to midnight in Amsterdam, which is two hours ahead of UTC in May: a whole 2024-05-06,
 * though the UTC start carries the date of the day before.
 */
const ALL_DAY = { start: '2024-05-05 22:00:00', end: '2024-05-06 22:00:00', is_all_day_event: 1 };

let device: Device;
let app: Injector;

beforeEach(async () => {
  dismiss.mockReset();
  device = new Device(createBackend({ empty: true }), [
    { provide: DOCUMENT, useValue: new EventTarget() },
    { provide: ElementRef, useValue: { nativeElement: { closest: () => ({ dismiss }) } } },
  ]);
  app = await device.logIn('planner.sfa');
  // The user's own zone would replace it.
  await firstValueFrom(app.get(AuthService).authenticatedUser$);
  // The expected UTC times below count on this zone.
  DateTimeHelper.setDefaultTimezone('Europe/Amsterdam');
  const ofVisit = { targetable_type: modelType('Visit'), targetable_uuid: 'visit' };
  await keepHere(app, 'visits', [{ uuid: 'visit', account_id: 5, activity_type_ids: [360001] }]);
  await keepHere(app, 'calendar_events', [{ uuid: 'event', eventable_uuid: 'visit', subject: 'Tasting', ...ALL_DAY }]);
  // User 7 and contact 7 share an id on purpose of the checks below: people have to be told apart
  // by kind as well.
  await keepHere(app, 'users', [{ id: 7, fullname: 'Ann' }, { id: 8, fullname: 'Bob' }]); // prettier-ignore
  await keepHere(app, 'contacts', [{ id: 7, account_id: 5, full_name: 'Cas' }]);
  await keepHere(app, 'attendees', [
    { uuid: 'ann', ...ofVisit, attendable_type: modelType('User'), attendable_id: 7, attendee_type_id: ORGANIZER },
    { uuid: 'bob', ...ofVisit, attendable_type: modelType('User'), attendable_id: 8 },
  ]);
});
afterEach(async () => {
  // The zone is set on the class itself and would otherwise reach into later tests.
  DateTimeHelper.setDefaultTimezone(null);
  await device.end();
});

async function open(visitUuid = 'visit'): Promise<EditedCopy<VisitFormValues>> {
  const modal = runInInjectionContext(app, () => new AddAttendeesModal());
  // A required input has no value outside a template, so a plain function takes its place before
  // the modal reads it.
  Object.assign(modal, { visitUuid: () => visitUuid });
  const { form, edited } = modal as unknown as { form: EditedCopy<VisitFormValues>; edited: { state(): string } };
  // Until the read has ended the form holds empty values, and a merge would not start from those
  // of the visit.
  await vi.waitFor(() => expect(edited.state()).not.toBe('loading'));
  return form;
}
const row = (table: string, uuid: string) =>
  localTable(app, table).findOne({ uuid }) as unknown as Promise<Record<string, unknown>>;

it('removes who was removed and adds who was added; everybody else and a whole day stay as they are', async () => {
  const form = await open();
  // A whole day shows empty times in the form, not 00:00.
  expect(form.record()).toMatchObject({ start: '', end: '', users: [{ fullname: 'Ann' }, { fullname: 'Bob' }] });
  // Bob is left out and the contact Cas is new; Ann is named without her role, which has to
  // survive.
  form.merge({ users: [{ id: 7, fullname: 'Ann' }], contacts: [{ id: 7, full_name: 'Cas' }] });
  await form.save();
  expect(dismiss).toHaveBeenCalledWith(true);

  const attendees = (await localTable(app, 'attendees').find({})) as unknown as Record<string, unknown>[];
  // Three and not two: a removed attendee keeps his row and gets a `deleted_at`.
  expect(attendees).toHaveLength(3);
  expect(attendees.find(({ uuid }) => uuid === 'ann')).toMatchObject({ attendee_type_id: ORGANIZER, deleted_at: null });
  expect(attendees.find(({ uuid }) => uuid === 'bob')!['deleted_at']).toBeTruthy();
  const added = { attendable_type: modelType('Contact'), attendable_id: 7, targetable_uuid: 'visit' };
  expect(attendees.find(({ uuid }) => uuid !== 'ann' && uuid !== 'bob')).toMatchObject(added);
  expect(await row('calendar_events', 'event')).toMatchObject({ subject: 'Tasting', ...ALL_DAY });
});

it('writes chosen times on the day of the visit, and nothing that may be newer by now', async () => {
  const form = await open();
  // Written after the form has read its values, so the form still holds 'Tasting'. A save of all
  // fields would undo the colleague's change.
  await localTable(app, 'calendar_events').update('event', { subject: 'Changed by a colleague' });
  // 9:30 on 2024-05-06 in Amsterdam is 07:30 in UTC. Entering times also ends the whole day.
  form.merge({ start: '9:30', end: '10:30', description: 'Bring samples' });
  await form.save();
  expect(await row('calendar_events', 'event')).toMatchObject({
    subject: 'Changed by a colleague',
    body: 'Bring samples',
    start: '2024-05-06 07:30:00',
    end: '2024-05-06 08:30:00',
    is_all_day_event: 0,
  });
});

it('cannot edit a visit without its time', async () => {
  // Neither a visit nor an event has this uuid, so the read gives null and the form stays locked.
  expect((await open('gone')).isReadonly()).toBe(true);
});
