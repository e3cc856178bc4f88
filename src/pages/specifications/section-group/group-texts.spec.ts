import { runInInjectionContext, signal, type Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import type { Section } from '../../../database/entities/specifications/section';
import type { Specification } from '../../../database/entities/specifications/specification';
import { SpecificationSectionService } from '../../../services/specifications/specification-section.service';
import { recordEditor } from '../../../shared/pages/record-editor';
import { OpenSpecification } from '../open-specification';
import { GroupTexts } from './group-texts';

let device: Device;
let app: Injector;
let texts: GroupTexts;
let sections: SpecificationSectionService;
let isFree: boolean;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  isFree = true;
  const open = { isRead: () => true, specification: signal({ id: 7 }), mayChangeContent: async () => isFree };
  device = new Device(createBackend({ empty: true }), [{ provide: OpenSpecification, useValue: open }]);
  app = await device.logIn('specifier.quorvane');
  sections = app.get(SpecificationSectionService);
  await keepHere(app, 'sections', [{ id: 1 }]);
  await keepHere(
    app,
    'specification_section',
    ['Wash', 'Sand', 'Fill'].map((name, i) => {
      return { uuid: name, specification_id: 7, section_id: 1, section_group_id: 1, name, weight: 10 * i };
    }),
  );
  texts = runInInjectionContext(app, () => new GroupTexts(() => 1));
  await vi.waitFor(() => expect(names()).toEqual(['Wash', 'Sand', 'Fill']));
});
afterEach(() => device.end());

const names = () => texts.rows().map(({ name }) => name);
const stored = async () =>
  (await sections.getSelectedSections({ specificationId: 7 })).map(({ name, weight }) => [name, weight]);

it('saves what was typed and moved, whatever was written meanwhile, and stores nothing anew that was deleted', async () => {
  texts.edit();
  texts.change('Wash', { name: 'Wash twice' });
  texts.reorder([...texts.rows()].reverse());
  await sections.upsertLocalP({ uuid: 'Wash', description: 'With ammonia' });
  await sections.deleteLocalP((await sections.findOneLocalP({ uuid: 'Sand' }))!);
  await texts.stored.reload();
  expect([names(), texts.isChanged()]).toEqual([['Fill', 'Wash twice'], true]);

  await texts.save();
  expect(await stored()).toEqual([['Fill', 1], ['Wash twice', 2]]); // prettier-ignore
  expect(await sections.findOneLocalP({ uuid: 'Wash' })).toMatchObject({ description: 'With ammonia' });
  expect([texts.isEditing(), texts.isChanged()]).toEqual([false, false]);
});

it('keeps what was typed once the office has the specification', async () => {
  texts.edit();
  texts.change('Wash', { name: 'Wash twice' });
  isFree = false;
  await texts.save();
  expect([(await stored())[0], names()[0], texts.isEditing()]).toEqual([['Wash', 0], 'Wash twice', true]);
});

it('keeps what is typed into a section that gets another uuid when it is sent', async () => {
  const hall = { id: 7, uuid: '7b0c3a52-8f0e-4d5b-9c1a-2f6d3e4b5a69' } as Specification;
  const choose = () =>
    sections.choose(hall, [{ id: 1, name: 'Rinse', section_group_id: 1, sort_order: 50 } as Section]);
  const [removed] = await choose();
  await sections.push(removed.uuid);
  await sections.deleteP(removed);
  await sections.push(removed.uuid);
  const [{ uuid }] = await choose();
  await texts.stored.reload();
  texts.edit();
  texts.change(uuid, { name: 'Rinse twice' });
  texts.reorder([...texts.rows()].reverse());
  const editor = runInInjectionContext(app, () => recordEditor({ service: sections, alwaysEdited: true }));
  await editor.load(uuid);
  editor.change('description', 'With water');

  // The back end never takes the uuid of a deleted row again.
  await sections.push(uuid);
  expect(await sections.findOneLocalP({ uuid })).toBeNull();
  expect(await editor.save()).toBe('saved');
  await texts.save();
  expect((await stored())[0]).toEqual(['Rinse twice', 1]);
  expect(await sections.findOneLocalP({ name: 'Rinse twice' })).toMatchObject({ description: 'With water' });
});
