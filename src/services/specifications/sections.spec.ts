/*
 * Runs the specification services against a back end and devices made for testing, each test with
 * new ones. The first tests put catalogue rows on one device and check what is offered, grouped,
 * listed or marked as a favourite. The later ones let two devices choose the same section before
 * either knows of the other, and then send and read in a fixed order. Some answers are lost on
 * purpose, so that a device must go on without knowing what arrived. Those tests compare the rows
 * on the devices with the rows at the back end.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import type { Section } from '../../database/entities/specifications/section';
import type { Specification } from '../../database/entities/specifications/specification';
import { SectionGroupService } from './section-group.service';
import { SectionService } from './section.service';
import { SpecificationSectionService } from './specification-section.service';
import { SpecificationService } from './specification.service';
import { UserSectionService } from './user-section.service';

const DELETED = { deleted_at: '2024-05-01 10:00:00' };
let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  // Starts without rows, so that the counts and ids expected below come from what each test puts
  // in itself.
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('specifier.quorvane');
});
afterEach(() => device.end());

it('offers each section of the building parts once, under its active group', async () => {
  await keepHere(app, 'sections', [
    { id: 1, code: 'A', name: '- Doors', description: '- <p>Wash</p>', section_group_id: 1, sort_order: 2 },
    { id: 2, code: 'A', name: 'Same code', section_group_id: 1 },
    { id: 3, code: null, name: '-Frames', section_group_id: 1, sort_order: 1 },
    { id: 4, code: '', name: 'No code either', section_group_id: 1 },
    { id: 5, code: 'B', name: 'Inactive', active: 0, section_group_id: 1 },
    { id: 6, code: 'C', name: 'Of another part', section_group_id: 1 },
    { id: 7, code: 'D', name: 'In an inactive group', section_group_id: 2 },
    { id: 8, code: 'E', name: 'First group', section_group_id: 3 },
  ]);
  // Seven sections are each linked to both parts, 14 links in all. A section must still come once,
  // which is why the service asks with IN and does not join the links.
  const links = [1, 2, 3, 4, 5, 7, 8].flatMap((section_id) => [10, 11].map((part) => [section_id, part]));
  // Section 6 hangs on part 12 alone, so asking for parts 10 and 11 must leave it out.
  links.push([6, 12]);
  await keepHere(app, 'building_part_section', links.map(([section_id, building_part_id], id) => ({ id, section_id, building_part_id }))); // prettier-ignore
  await keepHere(app, 'section_groups', [
    { id: 1, name: 'Preparation', sort_order: 2 },
    { id: 2, name: 'Old', active: 0 },
    { id: 3, name: 'General', sort_order: 1 },
  ]);
  const sections = await app.get(SectionService).getUniqueSectionsByBuildingPartIds([10, 11]);
  const groups = await app.get(SectionGroupService).groupSections(sections, 'sort_order');
  // The groups follow their own sort_order, 1 before 2. Within Preparation, a section without a
  // sort_order counts as 0 and comes before 1 and 2. Section 2 is dropped, since section 1 has its
  // code already, while the null and the empty code are both kept. '-Frames' keeps its hyphen,
  // because only a hyphen with a space after it is removed.
  expect(groups.map(({ name, sections: own }) => [name, own.map((section) => section.name)])).toEqual([
    ['General', ['First group']],
    ['Preparation', ['No code either', '-Frames', 'Doors']],
  ]);
  expect(sections.find(({ id }) => id === 1)!.description).toBe('<p>Wash</p>');
  // No parts become the JSON text [], which yields no values, so the query stays valid and finds
  // nothing.
  expect(await app.get(SectionService).getUniqueSectionsByBuildingPartIds([])).toEqual([]);
});

it('gives the comments of a system set as plain texts', async () => {
  // The package has no types.
  const { JSDOM } = await import('jsdom' as string);
  // plainText looks up DOMParser when it is called and not when it is loaded, so it is early
  // enough to set it here.
  vi.stubGlobal('DOMParser', new JSDOM().window.DOMParser);
  await keepHere(app, 'section_groups', [{ id: 1, code: 'RM', system_set_id: 2 }]);
  await keepHere(app, 'sections', [
    {
      id: 1,
      section_group_id: 1,
      system_set_id: 2,
      active: 0,
      description: '<p>Sand &amp; <b>clean</b></p><p>Dry</p>',
    },
    { id: 2, section_group_id: 1, system_set_id: 2, description: 'Gone', ...DELETED },
  ]);
  // Section 1 is inactive and still offered, since comments are filtered by deletion only. Its
  // first closing p tag becomes the line break between the two texts, and trim removes the break
  // after the last.
  expect(await app.get(SectionService).getAvailableComments(2)).toEqual(['Sand & clean\nDry']);
  expect(await app.get(SectionService).getAvailableComments(1)).toEqual([]);
  vi.unstubAllGlobals();
});

it('lists the chosen sections by weight, also those that the catalogue has ended', async () => {
  await keepHere(app, 'sections', [
    { id: 1, code: 'A', active: 0 },
    { id: 2, code: 'B', ...DELETED },
  ]);
  const chosen = app.get(SpecificationSectionService);
  await chosen.upsertLocalP([
    { specification_id: 1, section_id: 1, section_group_id: 1, weight: 3, name: 'Last' },
    { specification_id: 1, section_id: 1, section_group_id: 2, weight: 1, name: 'First' },
    { specification_id: 1, section_id: 2, weight: 2, name: 'Ended' },
    { specification_id: 2, section_id: 1 },
  ]);
  // The weights 1, 2, 3 decide the order, not the order of writing. The codes come from the
  // catalogue rows, also from the inactive and the deleted one.
  const all = await chosen.getSelectedSections({ specificationId: 1 });
  expect(all.map(({ name, section_code, section_id }) => [name, section_code, section_id])).toEqual([
    ['First', 'A', 1],
    ['Ended', 'B', 2],
    ['Last', 'A', 1],
  ]);
  expect(await chosen.getSelectedSections({ specificationId: 1, sectionGroupId: 1 })).toMatchObject([{ name: 'Last' }]);
});

it('marks a favourite, takes the mark back and tells the back end of both', async () => {
  const bookmarks = app.get(UserSectionService);
  const there = () => backend.data.rows('user_section').map(({ uuid }) => uuid);
  const [first] = await bookmarks.toggle({ id: 7 });
  await bookmarks.toggle({ id: 7 });
  // A mark that was never sent leaves no row behind, not even a deleted one. The empty condition
  // matters: without an argument, rows waiting for their deletion to be sent are left out.
  expect(await bookmarks.findLocalP({})).toEqual([]);

  const [{ uuid }] = await bookmarks.toggle({ id: 7 });
  expect(uuid).not.toBe(first.uuid);
  await bookmarks.push(uuid);
  await bookmarks.toggle({ id: 7 });
  expect(await bookmarks.findLocalP()).toEqual([]);
  // This mark had been sent, but its deletion had not, so the same row comes back with its uuid.
  expect((await bookmarks.toggle({ id: 7 }))[0].uuid).toBe(uuid);
  await bookmarks.push(uuid);
  expect([there(), await bookmarks.findLocalP()]).toMatchObject([[uuid], [{ section_id: 7, user_id: 1018 }]]);

  await bookmarks.toggle({ id: 7 });
  await bookmarks.push(uuid);
  expect([there(), await bookmarks.findLocalP({})]).toEqual([[], []]);

  // The deletion arrives, but nobody hears of it.
  const [known] = await bookmarks.toggle({ id: 7 });
  await bookmarks.push(known.uuid);
  await bookmarks.toggle({ id: 7 });
  backend.faults.add({ kind: 'answer-lost', match: 'DELETE', times: 1 });
  // The push fails here although the row is gone at the back end, so the device cannot tell
  // whether the old uuid is used up.
  await expect(bookmarks.push(known.uuid)).rejects.toThrow();
  await bookmarks.toggle({ id: 7 });
  await bookmarks.pushAll();
  // Whichever uuid the new mark has, both sides must end with the same single one.
  expect((await bookmarks.findLocalP({})).map(({ uuid }) => uuid)).toEqual(there());
  expect(there()).toHaveLength(1);
  await bookmarks.toggle({ id: 7 });
  await bookmarks.pushAll();

  // Two devices without a network have marked the same one.
  await keepHere(app, 'user_section', [1, 2].map((id) => ({ id, user_id: 1018, section_id: 7 }))); // prettier-ignore
  expect(await bookmarks.toggle({ id: 7 })).toHaveLength(2);
  // One tap has to take back both rows, or the section would still show as marked.
  expect([...(await bookmarks.findMarked())]).toEqual([]);
});

describe('a section that two devices choose before they synchronise', () => {
  const WASH = { id: 1, name: 'Wash', description: 'With water', section_group_id: 1, sort_order: 5 } as Section;
  let phone: Device;
  let both: SpecificationSectionService[];
  let specification: Specification;

  beforeEach(async () => {
    const hall = { uuid: '7b0c3a52-8f0e-4d5b-9c1a-2f6d3e4b5a69', owner_id: 1018, is_open: 1, version: 2 };
    // Inserted before either device synchronises, so both work on a specification with the same
    // uuid.
    backend.data.insert('specifications', record('specifications', hall));
    phone = new Device(backend);
    both = [];
    // The order counts: both[0] is the phone, both[1] the app of the outer device, the one that is
    // restarted further down.
    for (const on of [await phone.logIn('specifier.quorvane'), app]) {
      await keepHere(on, 'sections', [{ ...WASH }]);
      await on.get(SpecificationService).synchronizeP();
      both.push(on.get(SpecificationSectionService));
    }
    specification = (await app.get(SpecificationService).findOneLocalP({}))!;
  });
  afterEach(() => phone.end());

  const choose = async (on: SpecificationSectionService) => (await on.choose(specification, [WASH]))[0].uuid;
  // Sorted, since the devices and the back end may hold the same rows in a different order.
  const texts = (rows: readonly object[]) => rows.map((row) => `${Reflect.get(row, 'name')}: ${Reflect.get(row, 'description')}`).sort(); // prettier-ignore

  it.each([
    { by: 'neither', written: [{}, {}], texts: ['Wash: With water'] },
    { by: 'the first', written: [{ name: 'Rinse' }, {}], texts: ['Rinse: With water'] },
    { by: 'the second', written: [{}, { name: 'Rinse' }], texts: ['Rinse: With water'] },
    { by: 'each elsewhere', written: [{ name: 'Rinse' }, { description: 'Twice' }], texts: ['Rinse: Twice'] },
    {
      by: 'both in the same place',
      written: [{ name: 'Rinse' }, { name: 'Scrub' }],
      texts: ['Rinse: With water', 'Scrub: With water'],
    },
  ])('stands there once with what was written by $by, and no text is lost', async ({ written, texts: expected }) => {
    // Both choose and write before anything is sent. A name from one and a description from the
    // other can share a row, giving 'Rinse: Twice'. Two different names cannot, so that case
    // expects two rows.
    for (const [place, on] of both.entries()) await on.upsertLocalP({ uuid: await choose(on), ...written[place] });
    await both[0].pushAll();
    backend.clock.move(60);
    // The first answer is lost on its way.
    backend.faults.add({ kind: 'answer-lost', match: 'PATCH specification-sections', times: 1 });
    // The lost answer may make this fail, which is no matter here: the pushAll after it must
    // finish the work without making another row.
    await both[1].synchronizeP().catch(() => undefined);
    await both[1].pushAll();
    expect(texts(await both[1].findLocalP())).toEqual(expected);
    await both[0].synchronizeP();
    expect(texts(await both[0].findLocalP())).toEqual(expected);
    expect(texts(backend.data.rows('specification_section'))).toEqual(expected);
    // Equal texts are not enough: a row still marked as unsent would be sent again in the next
    // round.
    expect(await Promise.all(both.map((on) => on.unsentUuids()))).toEqual([[], []]);
  });

  it.each(['goes on', 'is started again'])(
    'stays one when it is written on after an answer was lost and the app %s',
    async (then) => {
      let sections = both[1];
      const uuid = await choose(sections);
      await sections.upsertLocalP({ uuid, name: 'Rinse' });
      backend.faults.add({ kind: 'answer-lost', match: 'PATCH specification-sections', times: 1 });
      await expect(sections.push(uuid)).rejects.toThrow();
      // What was kept in memory alone is gone after this, and the service must be taken from the
      // new app. The row itself has to be found again on the device.
      if (then === 'is started again') sections = (await device.restart()).get(SpecificationSectionService);
      await sections.upsertLocalP({ uuid, name: 'Rinse well' });
      await sections.pushAll();
      expect(texts(backend.data.rows('specification_section'))).toEqual(['Rinse well: With water']);
      expect(texts(await sections.findLocalP())).toEqual(['Rinse well: With water']);
    },
  );

  it('can be chosen again after the other one has removed it, and twice on purpose', async () => {
    const uuid = await choose(both[0]);
    await both[0].pushAll();
    // After the next push the back end has seen the row's uuid come and go, while the second
    // device knows nothing of either.
    await both[0].deleteP((await both[0].findOneLocalP({ uuid }))!);
    await both[0].pushAll();
    // The first round must get past the removed row. The second shows that choosing is no toggle:
    // it adds another row, so the count goes from 1 to 2.
    for (let copies = 1; copies <= 2; copies++) {
      await choose(both[1]);
      await both[1].pushAll();
      expect(backend.data.rows('specification_section')).toHaveLength(copies);
      expect(await both[1].findLocalP()).toHaveLength(copies);
    }
    expect(await both[1].unsentUuids()).toEqual([]);
  });
});
