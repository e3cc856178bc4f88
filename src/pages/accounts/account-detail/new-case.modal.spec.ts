/*
 * Exercises the new case modal as a plain class, without rendering its template. Before each test
 * a device with an empty back end is logged in, local rows are stored, and a modal is started for
 * account 7; afterwards the device is ended. The tests then work on the modal's editor and the
 * fields of its first card, doing by hand what the cards would do on input. Rows have to be stored
 * before the modal is created, so that it finds them when it reads its choices.
 */
import { DOCUMENT, ElementRef, runInInjectionContext, type Injector } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere, localTable } from '../../../../testing/local-rows';
import type { Case } from '../../../database/entities/cases/case';
import type { RecordEditor } from '../../../shared/pages/record-editor';
import type { RecordCard, RecordField } from '../../../shared/pages/record-field';
import { NewCaseModal } from './new-case.modal';

const dismiss = vi.fn();

let device: Device;
let app: Injector;
let editor: RecordEditor<Case>;
let fields: RecordField<Case>[];

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  dismiss.mockReset();
  device = new Device(createBackend({ empty: true }), [
    { provide: DOCUMENT, useValue: new EventTarget() },
    { provide: ElementRef, useValue: { nativeElement: { closest: () => ({ dismiss }) } } },
    { provide: TranslateService, useValue: { instant: (key: string) => key } },
  ]);
  app = await device.logIn('rep.quorvane');
  // The uuid doubles as the value, so the tests can name an item by one word. item(2, 'late',
  // 'delivery') is a second-level symptom under 'delivery'.
  const item = (level: number, uuid: string, parent_stdlist_item_uuid: string | null = null) => ({
    ...{ uuid, value: uuid, parent_stdlist_item_uuid },
    type: `SelectionCaseSymptomLevel${level}`,
  });
  await keepHere(app, 'std_list_items', [
    ...[item(1, 'product'), item(1, 'delivery')],
    ...[item(2, 'colour', 'product'), item(2, 'drying', 'product'), item(2, 'late', 'delivery')],
    item(3, 'cold', 'drying'),
  ]);
  // Only 'shop' may be offered for account 7: 'gone' is deleted, 'unsent' has no id a case could
  // refer to, and 'other' belongs to account 8.
  await keepHere(app, 'addresses', [
    { uuid: 'shop', id: 1, account_id: 7, address: 'Shop' },
    { uuid: 'gone', id: 2, account_id: 7, address: 'Gone', deleted_at: '2024-05-01 10:00:00' },
    { uuid: 'unsent', id: null, account_id: 7, address: 'Unsent' },
    { uuid: 'other', id: 3, account_id: 8, address: 'Other' },
  ]);
  const modal = runInInjectionContext(app, () => new NewCaseModal());
  // No template sets the input here, so a plain function takes its place. This comes before
  // ngOnInit, as Angular too sets inputs first.
  Object.assign(modal, { account: () => ({ id: 7, account_full_name: 'Painter' }) });
  modal.ngOnInit();
  const parts = modal as unknown as { editor: RecordEditor<Case>; cards: RecordCard<Case>[] };
  ({ editor } = parts);
  [{ fields }] = parts.cards;
});
afterEach(() => device.end());

const choices = (name: keyof Case) =>
  fields.find((field) => field.name === name)!.choices!(editor.record()!).map(({ value }) => value);

/** As the cards do. */
function choose(name: keyof Case & string, value: string): void {
  // The value goes in first, so that `also` sees the record with the new choice; what it returns
  // is merged on top. A field without `also` changes nothing more.
  editor.merge({ [name]: value });
  editor.merge(fields.find((field) => field.name === name)!.also?.(editor.record()!) ?? {});
}

it('offers what the case can keep', async () => {
  // The choices are read asynchronously, so the check is repeated until it holds.
  await vi.waitFor(() => expect(choices('address_id')).toEqual([1]));
  expect(choices('contact_id')).toEqual([]);
});

it('takes a symptom away with the one above it, and with no other', async () => {
  await vi.waitFor(() => expect(choices('symptom_level_1_sid')).toEqual(['product', 'delivery']));
  choose('symptom_level_1_sid', 'product');
  expect(choices('symptom_level_2_sid')).toEqual(['colour', 'drying']);
  choose('symptom_level_2_sid', 'drying');
  choose('symptom_level_3_sid', 'cold');
  // Choosing the same symptom again must keep the levels below, since 'drying' still belongs to
  // 'product'.
  choose('symptom_level_1_sid', 'product');
  expect(editor.record()).toMatchObject({ symptom_level_2_sid: 'drying', symptom_level_3_sid: 'cold' });
  // 'cold' hangs under 'drying', so it has to go when 'colour' takes that place.
  choose('symptom_level_2_sid', 'colour');
  expect(editor.record()).toMatchObject({ symptom_level_2_sid: 'colour', symptom_level_3_sid: null });
  // 'colour' belongs to 'product' and so cannot stay under 'delivery'.
  choose('symptom_level_1_sid', 'delivery');
  expect(editor.record()!.symptom_level_2_sid).toBeNull();
});

it('is not saved without a description, typed and erased or not', async () => {
  // An empty text counts as missing, just as one never filled in.
  editor.merge({ summary: 'Leak', description: '' });
  expect(await editor.save()).toBe('incomplete');
  editor.change('description', 'In the store');
  expect(await editor.save()).toBe('saved');
  expect(dismiss).toHaveBeenCalled();
  // The test never sets account_id, so the 7 comes from the modal's account. A single row also
  // shows that the refused save stored nothing.
  expect(await localTable(app, 'cases').find({})).toMatchObject([{ account_id: 7, summary: 'Leak' }]);
});
