import { signal, type Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import { LoggerService } from '../../../core/logger.service';
import type { Section } from '../../../database/entities/specifications/section';
import { SpecificationSectionService } from '../../../services/specifications/specification-section.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { OpenSpecification } from '../open-specification';
import { SectionChoice } from './section-choice';

const SPECIFICATION = 7;
const HALL = '7b0c3a52-8f0e-4d5b-9c1a-2f6d3e4b5a69';
let device: Device;
let app: Injector;
let choice: SectionChoice;
/** What the user says to each question. */
let answers: Record<string, boolean | undefined>;
let isFree: boolean;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  // The package has no types.
  const { JSDOM } = await import('jsdom' as string);
  vi.stubGlobal('DOMParser', new JSDOM().window.DOMParser);
  [answers, isFree] = [{}, true];
  const ask = async (key: string) => answers[key.split('.').at(-1)!];
  device = new Device(createBackend({ empty: true }), [
    { provide: ConfirmService, useValue: { askFor: ask, askEither: ask } },
    {
      provide: OpenSpecification,
      useValue: { specification: signal({ id: SPECIFICATION, uuid: HALL }), mayChangeContent: async () => isFree },
    },
    { provide: SectionChoice },
  ]);
  app = await device.logIn('specifier.quorvane');
  await keepHere(app, 'specification_building_part', [{ specification_id: SPECIFICATION, building_part_id: 1 }]);
  await keepHere(app, 'section_groups', [
    { id: 1, name: 'Preparation', sort_order: 1 },
    { id: 2, name: 'Painting', sort_order: 2 },
  ]);
  await keepHere(app, 'sections', [
    { id: 1, code: 'A', name: 'Wash', section_group_id: 1, sort_order: 10, related_id: 2 },
    { id: 2, code: 'B', name: 'Prime', section_group_id: 2, sort_order: 20, related_id: 1 },
    { id: 3, code: 'C', name: 'Sand', section_group_id: 1, sort_order: 30, related_id: 99 },
  ]);
  await keepHere(app, 'building_part_section', [1, 2, 3].map((id) => ({ id, section_id: id, building_part_id: 1 }))); // prettier-ignore
  choice = app.get(SectionChoice);
  await vi.waitFor(() => expect([choice.offered.state(), choice.chosen.state()]).toEqual(['ready', 'empty']));
});
afterEach(async () => {
  vi.unstubAllGlobals();
  await device.end();
});

const offered = (name: string): Section =>
  choice.offered.value()!.flatMap((group) => group.sections).find((section) => section.name === name)!; // prettier-ignore
const chosen = () => choice.chosen.value()!.map((group) => [group.name, ...group.sections.map(({ name }) => name)]);

it.each([
  { related: true, result: [['Preparation', 'Wash'], ['Painting', 'Prime']] },
  { related: false, result: [['Preparation', 'Wash']] },
  { related: undefined, result: [] },
])('asks whether a related section comes along: $related', async ({ related, result }) => {
  answers = { addRelatedSection: related };
  await choice.choose(offered('Wash'));
  expect(chosen()).toEqual(result);
}); // prettier-ignore

it('never brings a related section along that is there already', async () => {
  answers = { addRelatedSection: false };
  await choice.choose(offered('Prime'));
  answers = { addRelatedSection: true };
  await choice.choose(offered('Wash'));
  expect(chosen()).toEqual([['Preparation', 'Wash'], ['Painting', 'Prime']]); // prettier-ignore
});

it('adds a section again only on request, and removes all its copies from this specification alone', async () => {
  await choice.choose(offered('Sand'));
  await choice.choose(offered('Sand'));
  expect(chosen()).toEqual([['Preparation', 'Sand']]);
  answers = { duplicateSection: true, deleteSections: true };
  await choice.choose(offered('Sand'));
  expect(chosen()).toEqual([['Preparation', 'Sand', 'Sand']]);

  const sections = app.get(SpecificationSectionService);
  await sections.upsertLocalP({ specification_id: 8, section_id: 3, name: 'Elsewhere' });
  isFree = false;
  await choice.removeAll(offered('Sand'));
  expect(choice.isChosen(offered('Sand'))).toBe(true);
  isFree = true;
  const [{ sections: copies }] = choice.chosen.value()!;
  const logged = vi.spyOn(app.get(LoggerService), 'info');
  await choice.removeAll(offered('Sand'));
  // The log names the copies, which have no id yet.
  expect(logged.mock.calls.map(([, details]) => details)).toMatchObject(
    copies.map(({ uuid }) => ({ target_id: uuid })),
  );
  expect([chosen(), choice.isChosen(offered('Sand'))]).toEqual([[], false]);
  expect(await sections.findLocalP()).toMatchObject([{ name: 'Elsewhere' }]);
});
