import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import type { Specification } from '../../database/entities/specifications/specification';
import { SpecificationSurfacePreTreatment } from '../../database/entities/specifications/specification-surface-pre-treatment';
import { SpecificationSurfaceFilterService } from './specification-surface-filter.service';
import { SpecificationSurfacePreTreatmentService } from './specification-surface-pre-treatment.service';
import { SpecificationSurfaceService } from './specification-surface.service';
import { SpecificationService } from './specification.service';
import { SurfaceSavingService } from './surface-saving.service';

const SURFACE = { uuid: 'surface', specification_building_part_uuid: 'part', name: 'Front', painting_system_id: 1 };
const SCHEME = '{"2030":"A","2035":"C","2040":"H"}';
let device: Device;
let app: Injector;
let specification: Specification;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('specifier.quorvane');
  await keepHere(app, 'painting_systems', [{ id: 1 }, { id: 2, maintenance_check: 3 }]);
  await keepHere(app, 'specifications', [
    { uuid: 'specification', id: 7, name: 'Tower', maintenance_start_year: 2030, maintenance_number_of_years: 10 },
  ]);
  specification = (await app.get(SpecificationService).findOneLocalP({ uuid: 'specification' }))!;
});
afterEach(() => device.end());

const save = (surface: object, more: { preTreatments?: SpecificationSurfacePreTreatment[]; filterOptions?: number[] } = {}) =>
  app.get(SurfaceSavingService).save(specification, { surface: { uuid: 'surface', ...surface }, preTreatments: [], ...more }); // prettier-ignore
const stored = async () => (await app.get(SpecificationSurfaceService).findOneLocalP({ uuid: 'surface' }))!;
const options = async () => {
  const rows = await app.get(SpecificationSurfaceFilterService).findLocalP({ deleted_at: null });
  return rows.map((row) => [row.specification_surface_uuid, row.painting_system_filter_option_id]);
};

it('stores a surface with what was chosen for it, and gives its specification a version', async () => {
  // Typed into the general data, but not saved by anybody.
  specification.name = 'Tower, north side';
  const treatment = new SpecificationSurfacePreTreatment({ uuid: 'wash', pre_treatment_id: 3, name: 'Wash twice' });
  expect(await save(SURFACE, { preTreatments: [treatment], filterOptions: [1, 4] })).toBe(true);
  expect(await stored()).toMatchObject({ name: 'Front', maintenance_years: SCHEME });
  const treatments = await app.get(SpecificationSurfacePreTreatmentService).findLocalP();
  expect(treatments).toMatchObject([{ uuid: 'wash', specification_surface_uuid: 'surface', name: 'Wash twice' }]);
  expect(await options()).toEqual([['surface', 1], ['surface', 4]]); // prettier-ignore
  const after = await app.get(SpecificationService).findOneLocalP({ uuid: 'specification' });
  expect(after).toMatchObject({ name: 'Tower', version: 2 });

  await save({}, { filterOptions: [4, 5] });
  expect(await options()).toEqual([['surface', 4], ['surface', 5]]); // prettier-ignore
  await save({ comments: 'Dry' });
  expect(await options()).toHaveLength(2);
});

it('never makes a surface of the few changes to one that is gone', async () => {
  await expect(save({ comments: 'Dry' })).rejects.toThrow('removed');
  expect(await stored()).toBeNull();
});

it('derives a scheme only for a new painting system', async () => {
  await save({ ...SURFACE, alternative_painting_system_id: 1 });
  const byHand = { maintenance_years: '{"2031":"I/M"}', alternative_maintenance_years: '{"2032":"I/M"}' };
  await save(byHand);
  expect(await save({ comments: 'Dry', painting_system_id: 1 })).toBe(false);
  expect(await stored()).toMatchObject({ comments: 'Dry', ...byHand });
  await save({ alternative_painting_system_id: 2 });
  expect(await stored()).toMatchObject({
    maintenance_years: byHand.maintenance_years,
    alternative_maintenance_years: '{"2030":"A","2033":"C","2040":"H"}',
  });
});
