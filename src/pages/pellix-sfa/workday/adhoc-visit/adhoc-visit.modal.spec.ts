/*
 * Checks AdhocVisitModal by what a save leaves in the local tables. Each test has open() log a
 * user in and build the modal without rendering it, then picks accounts, merges typed values and
 * saves through the modal's own form. Which user logs in decides whether only a whole day or also
 * times, people and a subject can be planned. Every test gets a fresh device with an empty
 * backend, which is ended afterwards.
 */
import { DOCUMENT, ElementRef, runInInjectionContext } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { localTable } from '../../../../../testing/local-rows';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { VisitStatus } from '../../../../database/entities/visits/visit';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { AuthService } from '../../../../session/auth.service';
import type { EditedCopy } from '../../../../shared/pages/edited-copy';
import type { RecordCard } from '../../../../shared/pages/record-field';
import type { PickerService } from '../../../../shared/pickers/picker.service';
import { AdhocVisitModal } from './adhoc-visit.modal';

/**
 * The short and the full name differ, so an expected subject of "Paint Shop" proves that the full
 * one was used.
 */
const STORE = {
  uuid: 'store',
  id: 7,
  account_name: 'Paint',
  account_full_name: 'Paint Shop',
  primary_address: 'Road 1',
};

let device: Device;
/**
 * Made once for all tests, hence the reset before each of them; otherwise calls of one test would
 * count in the next.
 */
const send = vi.fn();

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  send.mockReset();
  // The modal is not created by a template, so ElementRef has to be provided by hand; its
  // closest() finds no surrounding element. Translations come back as their keys.
  device = new Device(createBackend({ empty: true }), [
    { provide: DOCUMENT, useValue: new EventTarget() },
    { provide: ElementRef, useValue: { nativeElement: { closest: () => null } } },
    { provide: TranslateService, useValue: { instant: (key: string) => key } },
    { provide: SavedRecordsService, useValue: { send } },
  ]);
});
afterEach(async () => {
  // The time zone is set on the class and not on the device, so it would outlast the test if it
  // were not put back.
  DateTimeHelper.setDefaultTimezone(null);
  vi.restoreAllMocks();
  await device.end();
});

async function open(user: string) {
  const app = await device.logIn(user);
  await app.get(AuthService).loadCurrentUser();
  DateTimeHelper.setDefaultTimezone('Europe/Budapest');
  const modal = runInInjectionContext(app, () => new AdhocVisitModal());
  // A required input throws when it is read before a value is bound, and no template binds one
  // here. The callbacks of the form look up this.day when they are called, so they find this
  // function.
  Object.assign(modal, { day: () => '2024-05-13' });
  const { form, cards } = modal as unknown as { form: EditedCopy<object>; cards: RecordCard<object>[] };
  const pick = async (account: object) => {
    const pickers = { open: async () => account } as unknown as PickerService;
    // The second field of the first card is the account. Its pick returns only the values that
    // change, which are then merged into the form.
    form.merge((await cards[0].fields[1].pick!(pickers, form.record()))!);
  };
  const rows = async (table: string) => (await localTable(app, table).find({})) as unknown as Record<string, unknown>[];
  return { form, pick, rows };
}

it('plans a whole day for who may say no more, and nothing without an account', async () => {
  const { form, pick, rows } = await open('telesales.sfa');
  // Nothing has been picked yet, and the account is required, so this save must leave the table
  // empty.
  await form.save();
  expect(await rows('visits')).toEqual([]);
  await pick(STORE);
  await form.save();
  const [visit] = await rows('visits');
  expect(visit).toMatchObject({ account_id: 7, status_id: VisitStatus.PLANNED, sort_order: 100, location: 'Road 1' });
  // Noon in Budapest is 10:00 UTC in May. A whole day is stored with the same start and end.
  const noon = '2024-05-13 10:00:00';
  const event = { subject: 'Paint Shop', body: '', start: noon, end: noon, is_all_day_event: 1 };
  expect(await rows('calendar_events')).toMatchObject([event]);
  expect(send).toHaveBeenCalledWith({ table: 'visits', uuid: visit['uuid'] }, 'at once');
});

it('keeps times, people and a typed subject; another account has other people', async () => {
  const { form, pick, rows } = await open('rep.sfa');
  await pick({ ...STORE, account_full_name: 'Other' });
  form.merge({ contacts: [{ id: 1 }] });
  // The subject is still "Other", the full name of the account picked before, so it counts as not
  // typed and is replaced. The contact of the other account goes as well.
  await pick(STORE);
  expect(form.record()).toMatchObject({ subject: 'Paint Shop', contacts: [] });
  form.merge({ subject: 'Colours', start: '9:00', end: '10:00' });
  // "Colours" differs from the name of the account and stays. This pick has to come before the
  // people are merged, because every pick empties them.
  await pick(STORE);
  form.merge({ users: [{ id: 5 }], contacts: [{ id: 6 }], activity_type_ids: '[360001]' });
  await form.save();
  // "9:00" is local time, two hours ahead of UTC in May, and so is stored as 07:00.
  const event = { subject: 'Colours', start: '2024-05-13 07:00:00', end: '2024-05-13 08:00:00', is_all_day_event: 0 };
  expect(await rows('calendar_events')).toMatchObject([event]);
  expect((await rows('attendees')).map((row) => row['attendable_id'])).toEqual([5, 6]);
  expect(JSON.parse(String((await rows('visits'))[0]['activity_type_ids']))).toEqual([360001]);
});
