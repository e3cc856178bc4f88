/*
 * Runs the saving service on simulated devices against a development back end and checks the rows
 * that result. Before each test a new back end, a logged-in device, two painting systems and a
 * specification are set up in variables that the helpers share. Most saves go to one surface
 * through a small helper, and other helpers read it and its filter options back. One test adds a
 * second device and pushes from both, to see how their choices come together.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import type { Specification } from '../../database/entities/specifications/specification';
import { SpecificationSurfacePreTreatment } from '../../database/entities/specifications/specification-surface-pre-treatment';
import { SpecificationSurfaceFilterService } from './specification-surface-filter.service';
import { SpecificationSurfacePreTreatmentService } from './specification-surface-pre-treatment.service';
import { SpecificationSurfaceService } from './specification-surface.service';
import { SpecificationService } from './specification.service';
import { SurfaceSavingService } from './surface-saving.service';

/**
 * Complete enough for a new surface: without the building part key, saving one that isn't stored
 * fails.
 */
const SURFACE = { uuid: 'surface', specification_building_part_uuid: 'part', name: 'Front', painting_system_id: 1 };
/**
 * What system 1 yields for the specification below, which starts in 2030 and runs for 10 years,
 * hence 2030 to 2040.
 */
const SCHEME = '{"2030":"A","2035":"C","2040":"H"}';
let backend: Backend;
let device: Device;
let app: Injector;
let specification: Specification;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('specifier.quorvane');
  // Only system 2 has a maintenance check, so the schemes of the two differ in their middle year
  // and can be told apart.
  await keepHere(app, 'painting_systems', [{ id: 1 }, { id: 2, maintenance_check: 3 }]);
  // It has no version, which is what lets the first surface give it one.
  await keepHere(app, 'specifications', [
    { uuid: 'specification', id: 7, name: 'Tower', maintenance_start_year: 2030, maintenance_number_of_years: 10 },
  ]);
  specification = (await app.get(SpecificationService).findOneLocalP({ uuid: 'specification' }))!;
});
afterEach(() => device.end());

/**
 * Without filterOptions in the second argument the key stays missing altogether, which is not the
 * same as an empty list.
 */
const save = (surface: object, more: { preTreatments?: SpecificationSurfacePreTreatment[]; filterOptions?: number[] } = {}) =>
  app.get(SurfaceSavingService).save(specification, { surface: { uuid: 'surface', ...surface }, preTreatments: [], ...more }); // prettier-ignore
const stored = async () => (await app.get(SpecificationSurfaceService).findOneLocalP({ uuid: 'surface' }))!;
/**
 * Rows marked as deleted are left out, so these are the options in force.
 */
const options = async () => {
  const rows = await app.get(SpecificationSurfaceFilterService).findLocalP({ deleted_at: null });
  return rows.map((row) => [row.specification_surface_uuid, row.painting_system_filter_option_id]);
};

it('stores a surface with what was chosen for it, and gives its specification a version', async () => {
  // Typed into the general data, but not saved by anybody.
  specification.name = 'Tower, north side';
  // It names no surface: the link expected below is filled in while saving.
  const treatment = new SpecificationSurfacePreTreatment({ uuid: 'wash', pre_treatment_id: 3, name: 'Wash twice' });
  expect(await save(SURFACE, { preTreatments: [treatment], filterOptions: [1, 4] })).toBe(true);
  expect(await stored()).toMatchObject({ name: 'Front', maintenance_years: SCHEME });
  const treatments = await app.get(SpecificationSurfacePreTreatmentService).findLocalP();
  expect(treatments).toMatchObject([{ uuid: 'wash', specification_surface_uuid: 'surface', name: 'Wash twice' }]);
  expect(await options()).toEqual([['surface', 1], ['surface', 4]]); // prettier-ignore
  const after = await app.get(SpecificationService).findOneLocalP({ uuid: 'specification' });
  // The typed name is not stored, since the record for the specification holds nothing but its
  // uuid and version.
  expect(after).toMatchObject({ name: 'Tower', version: 2 });

  // Option 1 goes, 4 keeps its row and 5 is new.
  await save({}, { filterOptions: [4, 5] });
  expect(await options()).toEqual([['surface', 4], ['surface', 5]]); // prettier-ignore
  await save({ comments: 'Dry' });
  // No options were passed this time, so both from the save before remain.
  expect(await options()).toHaveLength(2);
});

it('keeps the filter options that another device has set, each once, and none that was taken back on either', async () => {
  const uuid = '7b0c3a52-8f0e-4d5b-9c1a-2f6d3e4b5a69';
  // The surface exists on the back end and is copied to both devices, so the saves below can leave
  // out its building part.
  const gate = backend.data.insert('specification_surfaces', record('specification_surfaces', { uuid }));
  const other = new Device(backend);
  const both = [app, await other.logIn('specifier.quorvane')];
  for (const on of both) await keepHere(on, 'specification_surfaces', [{ ...gate }]);
  const [phone, tablet] = both.map((on) => on.get(SpecificationSurfaceFilterService));
  const pick = (on: Injector, filterOptions: number[]) =>
    on.get(SurfaceSavingService).save(specification, { surface: { uuid }, preTreatments: [], filterOptions });
  // Sorted, so that the order in which the rows arrived doesn't matter.
  const there = () => backend.data.rows('specification_surface_filters').map((row) => row['painting_system_filter_option_id']).sort(); // prettier-ignore

  await pick(both[0], [1, 2]);
  await phone.pushAll();
  backend.clock.move(60);
  // From here the tablet knows options 1 and 2 as well, so both devices change the same starting
  // choice.
  await tablet.synchronizeP();
  await pick(both[0], [1, 3]);
  await pick(both[1], [2, 3, 4]);
  for (const on of [phone, tablet]) await on.pushAll();
  // The phone dropped 2 and added 3; the tablet dropped 1 and added 3 and 4. Both removals hold,
  // and 3 is there once although both added it.
  expect(there()).toEqual([3, 4]);

  // The back end never takes the uuid of a deleted row again.
  await pick(both[1], [1, 3, 4]);
  await tablet.pushAll();
  // Option 1 was deleted before, so its return needs a row with another uuid.
  expect(there()).toEqual([1, 3, 4]);
  // Nothing is left waiting on the tablet, so the back end has taken the new row, too.
  expect(await tablet.unsentUuids()).toEqual([]);
  await other.end();
});

it('never makes a surface of the few changes to one that is gone', async () => {
  // The changes name no building part and no such surface is stored, which is the case that save
  // refuses.
  await expect(save({ comments: 'Dry' })).rejects.toThrow('removed');
  expect(await stored()).toBeNull();
});

it('derives a scheme only for a new painting system', async () => {
  // Both systems are new here, so both schemes are derived before they are replaced by hand.
  await save({ ...SURFACE, alternative_painting_system_id: 1 });
  const byHand = { maintenance_years: '{"2031":"I/M"}', alternative_maintenance_years: '{"2032":"I/M"}' };
  await save(byHand);
  // Naming system 1 again is no new pick, so the schemes set by hand survive. The result is false
  // because the surface is already stored.
  expect(await save({ comments: 'Dry', painting_system_id: 1 })).toBe(false);
  expect(await stored()).toMatchObject({ comments: 'Dry', ...byHand });
  // Only the alternative system changes, from 1 to 2. Its scheme is derived anew with the check
  // after 3 years, in 2033, while the main one stays as set by hand.
  await save({ alternative_painting_system_id: 2 });
  expect(await stored()).toMatchObject({
    maintenance_years: byHand.maintenance_years,
    alternative_maintenance_years: '{"2030":"A","2033":"C","2040":"H"}',
  });
});
