/*
 * Edits the texts of one group on a device and checks what a save leaves stored when the rows
 * change in between. Such changes come through the section service of the same device, through the
 * data of the back end as if from another device, or from inside a call that is still under way.
 * Since rows are read asynchronously, the tests reload `stored` or wait before they compare. The
 * variables below are set anew before each test, with Wash, Sand and Fill as the first rows.
 */
import { runInInjectionContext, signal, type Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import { record } from '../../../../testing/records';
import { VirtualTimers } from '../../../../testing/timers';
import { CustomToastService } from '../../../core/custom-toast.service';
import { Timers } from '../../../core/timers';
import type { Section } from '../../../database/entities/specifications/section';
import type { Specification } from '../../../database/entities/specifications/specification';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { SpecificationSectionService } from '../../../services/specifications/specification-section.service';
import { recordEditor } from '../../../shared/pages/record-editor';
import { UnsavedInputService } from '../../../shared/pages/unsaved-input.service';
import { OpenSpecification } from '../open-specification';
import { GroupTexts } from './group-texts';

let backend: Backend;
let device: Device;
let app: Injector;
let texts: GroupTexts;
let sections: SpecificationSectionService;
/**
 * The answer of `mayChangeContent`, read at each call, so that a test can take the permission away
 * after the user has typed.
 */
let isFree: boolean;
let timers: VirtualTimers;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  isFree = true;
  // Stands in for the page's specification. With `isRead` true and a group id given, `stored` may
  // read at once.
  const open = {
    isRead: () => true,
    isContentLocked: () => false,
    specification: signal({ id: 7 }),
    mayChangeContent: async () => isFree,
  };
  backend = createBackend({ empty: true });
  timers = new VirtualTimers();
  device = new Device(backend, [
    { provide: OpenSpecification, useValue: open },
    { provide: Timers, useValue: timers },
  ]);
  app = await device.logIn('specifier.quorvane');
  sections = app.get(SpecificationSectionService);
  await keepHere(app, 'sections', [{ id: 1 }]);
  await keepHere(
    app,
    'specification_section',
    ['Wash', 'Sand', 'Fill'].map((name, i) => {
      // The weights are 0, 10 and 20, while a save numbers from 1. So a weight tells whether a
      // save has written the row.
      return { uuid: name, specification_id: 7, section_id: 1, section_group_id: 1, name, weight: 10 * i };
    }),
  );
  // The constructor and its fields call `inject`, which works only within an injection context.
  texts = runInInjectionContext(app, () => new GroupTexts(() => 1));
  await vi.waitFor(() => expect(names()).toEqual(['Wash', 'Sand', 'Fill']));
});
afterEach(() => device.end());

/**
 * As the user sees them, with edits and order applied; `stored` below asks the service instead.
 */
const names = () => texts.rows().map(({ name }) => name);
const stored = async () =>
  (await sections.getSelectedSections({ specificationId: 7 })).map(({ name, weight }) => [name, weight]);

it('saves what was typed and moved, whatever was written meanwhile, and stores nothing anew that was deleted', async () => {
  texts.edit();
  texts.change('Wash', { name: 'Wash twice' });
  texts.reorder([...texts.rows()].reverse());
  await sections.upsertLocalP({ uuid: 'Wash', description: 'With ammonia' });
  // Sand stays in the order of the user, [Fill, Sand, Wash]. Only rows that are still stored are
  // shown and saved, so Fill and Wash get the weights 1 and 2, without a gap.
  await sections.deleteLocalP((await sections.findOneLocalP({ uuid: 'Sand' }))!);
  await texts.stored.reload();
  expect([names(), texts.isChanged()]).toEqual([['Fill', 'Wash twice'], true]);

  await texts.save();
  expect(await stored()).toEqual([['Fill', 1], ['Wash twice', 2]]); // prettier-ignore
  expect(await sections.findOneLocalP({ uuid: 'Wash' })).toMatchObject({ description: 'With ammonia' });
  expect([texts.isEditing(), texts.isChanged()]).toEqual([false, false]);
});

it('does not bring back what it has just saved', async () => {
  const told: string[] = [];
  app.get(CustomToastService).activeToasts$.subscribe(({ message }) => told.push(message));
  texts.edit();
  texts.change('Wash', { name: 'Wash twice' });
  await app.get(UnsavedInputService).putAside();
  await texts.save();
  // Real time, not that of `timers`: a second toast or an edit that is restored late would show up
  // by then.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([told, texts.isEditing(), texts.isChanged()]).toEqual([
    ['sections.message.info.sectionsSavedSucceed'],
    false,
    false,
  ]);
});

it('saves nothing again that it has saved, and shows what was stored meanwhile beside what is typed', async () => {
  const overtaken = () => [...texts.editors().get('Wash')!.overtaken()];
  texts.edit();
  texts.change('Wash', { name: 'Wash twice' });
  texts.change('Sand', { description: 'By hand' });
  // Types once more after the rows were written but before the save ends. `settle` then finds
  // another map of edits: it keeps the new name of Wash and drops the description of Sand, which
  // is stored.
  vi.spyOn(app.get(SavedRecordsService), 'send').mockImplementationOnce(async () =>
    texts.change('Wash', { name: 'Wash three times' }),
  );
  await texts.save();
  // The name now counts as begun from "Wash twice", which is what is stored, so nothing is
  // overtaken yet.
  expect([texts.isChanged(), overtaken()]).toEqual([true, []]);

  // Only the name of Wash is still an edit. Its new description is no conflict, and "By machine"
  // must not be overwritten with "By hand", which was saved before.
  await sections.upsertLocalP([
    { uuid: 'Wash', name: 'Rinse', description: 'With ammonia' },
    { uuid: 'Sand', description: 'By machine' },
  ]);
  await texts.stored.reload();
  expect(overtaken()).toEqual(['name']);
  await texts.save();
  expect((await sections.getSelectedSections({ specificationId: 7 })).slice(0, 2)).toMatchObject([
    { name: 'Wash three times', description: 'With ammonia' },
    { name: 'Sand', description: 'By machine' },
  ]);
});

describe('what another device wrote since the texts were read', () => {
  const told: string[] = [];
  const overtaken = () => texts.rows().filter(({ uuid }) => texts.isOvertaken(uuid)).map(({ uuid }) => uuid); // prettier-ignore
  beforeEach(async () => {
    told.length = 0;
    app.get(CustomToastService).activeToasts$.subscribe(({ key }) => told.push(key!));
    const prime = { uuid: 'Prime', specification_id: 7, section_id: 1, section_group_id: 1, name: 'Prime' };
    const row = backend.data.insert('specification_section', record('specification_section', prime));
    // The device gets the very row of the back end, so both sides start out alike.
    await keepHere(app, 'specification_section', [{ ...row, synced_at: row['updated_at'] }]);
    await texts.stored.reload();
    backend.clock.move(60);
    texts.edit();
    texts.change('Prime', { name: 'Prime twice' });
  });

  it('stands beside what is typed in the same place as soon as its user pauses, and is told once', async () => {
    backend.data.change('specification_section', 'Prime', { name: 'Seal' });
    // `change` has asked for a look at the back end. Moving the virtual time on ends the pause of
    // the user without real waiting.
    await timers.advance(1000);
    await vi.waitFor(() => expect(overtaken()).toEqual(['Prime']));
    expect(names()).toContain('Prime twice');
    expect(texts.stored.value()).toContainEqual(expect.objectContaining({ name: 'Seal' }));
    // Where `areThere` reports newer texts, a save stops without storing. Here the user has been
    // told already, so this one goes through and the typed name wins.
    await texts.save();
    await vi.waitFor(() => expect(told).toEqual(['specifications.message.info.outdatedLocalData', 'sections.message.info.sectionsSavedSucceed'])); // prettier-ignore
    expect(await sections.findOneLocalP({ uuid: 'Prime' })).toMatchObject({ name: 'Prime twice' });
  });

  it('is kept in another place of the same text, which nobody has to compare', async () => {
    const [before, typed, there] = ['<p>Teh door</p><p>Dry</p>', '<p>Teh door</p><p>Dry well</p>', '<p>The door</p><p>Dry</p>']; // prettier-ignore
    backend.data.change('specification_section', 'Prime', { description: before });
    // The text has to be on the device before the user types, since `change` notes the stored
    // value as the one that the edit began from. The join compares both sides with it.
    await sections.readAgain(['Prime']);
    await texts.stored.reload();
    texts.change('Prime', { description: typed });
    backend.clock.move(60);
    backend.data.change('specification_section', 'Prime', { description: there });
    await timers.advance(1000);
    await vi.waitFor(() => expect(texts.stored.value()).toContainEqual(expect.objectContaining({ description: there }))); // prettier-ignore
    expect(overtaken()).toEqual([]);
    await texts.save();
    expect(await sections.findOneLocalP({ uuid: 'Prime' })).toMatchObject({
      name: 'Prime twice',
      description: '<p>The door</p><p>Dry well</p>',
    });
    await vi.waitFor(() => expect(told).toEqual(['sections.message.info.sectionsSavedSucceed']));
  });

  it.each([
    {
      when: 'is another text',
      act: () => backend.data.change('specification_section', 'Prime', { description: 'Hot' }),
    },
    {
      when: 'is the own text of before, which is sent just then',
      act: async () => {
        await sections.upsertLocalP({ uuid: 'Prime', name: 'Prime once' });
        await texts.stored.reload();
        const { fetch } = backend;
        backend.fetch = async (request) => {
          // Put back first, since the push below sends requests too. Only one request is held up,
          // until the own name "Prime once" has been sent.
          backend.fetch = fetch;
          const answer = await fetch(request);
          await sections.push('Prime');
          return answer;
        };
      },
    },
    { when: 'is out of reach', act: () => (device.network.online = false) },
    { when: 'is refused', act: () => backend.faults.add({ kind: 500 }) },
    { when: 'does not come', act: () => (backend.fetch = () => new Promise(() => undefined)) },
  ])('holds nothing back where it $when', async ({ act }) => {
    await act();
    // Awaited only after the save, which thus begins while the look at the back end may still be
    // under way.
    const pause = timers.advance(1000);
    await texts.save();
    await pause;
    await vi.waitFor(() => expect(told).toContain('sections.message.info.sectionsSavedSucceed'));
    expect(told).not.toContain('specifications.message.info.outdatedLocalData');
    expect(await sections.findOneLocalP({ uuid: 'Prime' })).toMatchObject({ name: 'Prime twice' });
  });
});

it('keeps what was typed once the office has the specification', async () => {
  texts.edit();
  texts.change('Wash', { name: 'Wash twice' });
  isFree = false;
  await texts.save();
  // The weight is still 0, so nothing was written, and the user can go on editing.
  expect([(await stored())[0], names()[0], texts.isEditing()]).toEqual([['Wash', 0], 'Wash twice', true]);
});

it('keeps what is typed into a section that gets another uuid when it is sent', async () => {
  const hall = { id: 7, uuid: '7b0c3a52-8f0e-4d5b-9c1a-2f6d3e4b5a69' } as Specification;
  const choose = () =>
    sections.choose(hall, [{ id: 1, name: 'Rinse', section_group_id: 1, sort_order: 50 } as Section]);
  const [removed] = await choose();
  // Sent, deleted and sent again, the section leaves a deleted row at the back end. The one chosen
  // next therefore cannot keep its uuid.
  await sections.push(removed.uuid);
  await sections.deleteP(removed);
  await sections.push(removed.uuid);
  const [{ uuid }] = await choose();
  await texts.stored.reload();
  texts.edit();
  texts.change(uuid, { name: 'Rinse twice' });
  // Rinse comes first by this. Were the order not to follow the new uuid, the row would count as
  // added meanwhile and go to the end.
  texts.reorder([...texts.rows()].reverse());
  // A second form on the same row, which has to find it under the new uuid as well.
  const editor = runInInjectionContext(app, () => recordEditor({ service: sections, alwaysEdited: true }));
  await editor.load(uuid);
  editor.change('description', 'With water');

  // The back end never takes the uuid of a deleted row again.
  await sections.push(uuid);
  expect(await sections.findOneLocalP({ uuid })).toBeNull();
  expect(await editor.save()).toBe('saved');
  // Writes only the name and the weight of this row, so the description that the other form has
  // just saved stays.
  await texts.save();
  expect((await stored())[0]).toEqual(['Rinse twice', 1]);
  expect(await sections.findOneLocalP({ name: 'Rinse twice' })).toMatchObject({ description: 'With water' });
});
