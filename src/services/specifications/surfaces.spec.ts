import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import type { Specification } from '../../database/entities/specifications/specification';
import { SpecificationSurface } from '../../database/entities/specifications/specification-surface';
import { maintenanceScheme } from './maintenance-scheme';
import { PaintingSystemFilterOptionService } from './painting-system-filter-option.service';
import { PaintingSystemSectionService } from './painting-system-section.service';
import { PaintingSystemService } from './painting-system.service';
import { PreTreatmentService } from './pre-treatment.service';
import { SpecificationSurfacePhotoService } from './specification-surface-photo.service';
import { SpecificationSurfacePreTreatmentService } from './specification-surface-pre-treatment.service';
import { SpecificationSurfaceService } from './specification-surface.service';

const DELETED = { deleted_at: '2024-05-01 10:00:00' };
const PHOTO = 220042;
let backend: Backend;
let devices: Device[];
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  devices = [];
  app = await logIn();
});
afterEach(() => Promise.all(devices.map((device) => device.end())));

function logIn(): Promise<Injector> {
  const device = new Device(backend);
  devices.push(device);
  return device.logIn('specifier.quorvane');
}

it.each([
  [2030, 12, [0, 5, 10], { 2030: 'A', 2035: 'C', 2040: 'H', 2042: ' ' }],
  [2030, 10, [2, 4, 6], { 2032: 'A', 2036: 'C', 2038: 'H', 2042: 'C' }],
  [2030, 20, [0, 12, 5], { 2030: 'A', 2035: 'H', 2042: 'C', 2047: 'H', 2050: ' ' }],
  [2030, 20, [0, 5, 5], { 2030: 'A', 2035: 'C', 2040: 'C', 2045: 'C', 2050: 'C' }],
  [null, 0, [null, 0, null], { 2024: 'A', 2029: 'C', 2034: 'H', 2039: 'C', 2044: 'H' }],
])('plans the upkeep from %s on for %s years by the intervals %j', (start, years, intervals, scheme) => {
  const [maintenance_base, maintenance_check, maintenance_repaint] = intervals;
  const specification = { maintenance_start_year: start, maintenance_number_of_years: years };
  const system = { maintenance_base, maintenance_check, maintenance_repaint };
  expect(JSON.parse(maintenanceScheme(specification, system, 2024))).toEqual(scheme);
});

it('derives the schemes of systems that the catalogue has or had, and leaves the others', async () => {
  await keepHere(app, 'painting_systems', [{ id: 1, maintenance_check: 3, ...DELETED }]);
  const surface = new SpecificationSurface({
    ...{ painting_system_id: 1, maintenance_years: '{}' },
    ...{ alternative_painting_system_id: 2, alternative_maintenance_years: '{"2030":"A"}' },
  });
  const specification = { maintenance_start_year: 2030, maintenance_number_of_years: 3 } as Specification;
  await app.get(SpecificationSurfaceService).createMaintenanceScheme(specification, surface);
  expect(surface.maintenance_years).toBe('{"2030":"A","2033":"C"}');
  expect(surface.alternative_maintenance_years).toBe('{"2030":"A"}');
});

it('lists the building parts of a specification with their surfaces, pre-treatments and photos', async () => {
  await keepHere(app, 'building_parts', [{ id: 1, name: 'Doors', weight: 2 }, { id: 2, name: 'Frames', weight: 1 }]); // prettier-ignore
  await keepHere(app, 'specification_building_part', [1, 2].map((id) => ({ uuid: `part-${id}`, id, specification_id: 7, building_part_id: id }))); // prettier-ignore
  const surface = (id: number, part: number) => ({ uuid: `surface-${id}`, id, specification_building_part_uuid: `part-${part}` }); // prettier-ignore
  await keepHere(app, 'specification_surfaces', [surface(1, 1), surface(2, 1), { ...surface(3, 1), ...DELETED }]);
  await keepHere(app, 'pre_treatments', [
    { id: 1, code: 'V10' },
    { id: 2, code: 'V2' },
    { id: 3, code: 'V3', ...DELETED },
  ]);
  const treatment = (pre_treatment_id: number, weight: number | null) => ({ id: pre_treatment_id, pre_treatment_id, weight, specification_surface_uuid: 'surface-1' }); // prettier-ignore
  await keepHere(app, 'specification_surface_pre_treatment', [treatment(1, null), treatment(2, 0), treatment(3, 0)]);
  await keepHere(
    app,
    'attachments',
    [1, 2].map((id) => ({ id, type_id: PHOTO, related_model_uuid: 'surface-1' })),
  );

  const surfaces = app.get(SpecificationSurfaceService);
  const parts = await surfaces.getSpecificationBuildingPartSurfaces(7);
  const found = parts.map((part) => [part.building_part_name, part.surfaces.map(({ uuid }) => uuid)]);
  expect(found).toEqual([['Frames', []], ['Doors', ['surface-1', 'surface-2']]]); // prettier-ignore
  const treatments = app.get(SpecificationSurfacePreTreatmentService);
  const [first, second] = await treatments.attachSpecificationSurfacesPreTreatments(parts[1].surfaces);
  expect(first.preTreatments!.map((each) => each.pre_treatment_code)).toEqual(['V2', 'V3', 'V10']);
  expect(second.preTreatments).toEqual([]);
  const counts = await app
    .get(SpecificationSurfacePhotoService)
    .countSpecificationSurfacePhotos(['surface-1', 'surface-2']);
  expect([...counts]).toEqual([['surface-1', 2]]);
});

it('brings the order and captions of photos that were changed elsewhere, but over no change from here', async () => {
  await keepHere(app, 'specification_surfaces', [{ uuid: 'surface', id: 1 }]);
  backend.data.insert('specification_surfaces', record('specification_surfaces', { uuid: 'surface' }));
  const photo = (caption: string, weight: number) => ({ meta: [{ caption }, { weight }] });
  const [first, second] = [photo('First', 1), photo('Second', 2)].map((values) =>
    backend.data.insert('attachments', { type_id: PHOTO, related_model_uuid: 'surface', ...values }),
  );
  const photos = app.get(SpecificationSurfacePhotoService);
  const captions = async () => (await photos.getSpecificationSurfacePhotos('surface')).map(({ metadata }) => metadata[0].caption); // prettier-ignore
  await photos.synchronizeP();
  expect(await captions()).toEqual(['First', 'Second']);

  backend.clock.move(60);
  backend.data.change('attachments', first.uuid, photo('Was first', 3));
  await photos.synchronizeP();
  expect(await captions()).toEqual(['Second', 'Was first']);

  await photos.upsertLocalP({ uuid: second.uuid, meta: JSON.stringify([{ caption: 'Mine' }, { weight: 4 }]) });
  await photos.synchronizeP();
  expect(await captions()).toEqual(['Was first', 'Mine']);
  expect(backend.data.row('attachments', second.uuid)!['meta']).toEqual([{ caption: 'Mine' }, { weight: 4 }]);
});

it('lets photos go that another device has drawn on or deleted', async () => {
  await keepHere(app, 'specification_surfaces', [{ uuid: 'surface', id: 1 }]);
  backend.data.insert('specification_surfaces', record('specification_surfaces', { uuid: 'surface' }));
  const add = () => backend.data.insert('attachments', { type_id: PHOTO, related_model_uuid: 'surface' });
  const [plain, deleted, kept] = [add(), add(), add()];
  const photos = app.get(SpecificationSurfacePhotoService);
  const here = async () => (await photos.getSpecificationSurfacePhotos('surface')).map(({ uuid }) => uuid).sort();
  await photos.synchronizeP();

  backend.clock.move(60);
  backend.data.remove('attachments', plain.uuid);
  const drawn = add();
  await photos.synchronizeP();
  expect(await here()).toEqual([deleted.uuid, kept.uuid, drawn.uuid].sort());

  backend.data.remove('attachments', deleted.uuid);
  expect(await photos.fileOf(deleted)).toBeNull();
  expect(await here()).toEqual([kept.uuid, drawn.uuid].sort());

  // Its new caption comes too late.
  await photos.upsertLocalP({ uuid: kept.uuid, meta: JSON.stringify([{ caption: 'Crack' }]) });
  backend.data.remove('attachments', kept.uuid);
  const drawnLater = add();
  expect(await photos.push(kept.uuid)).toBe('removed');
  expect(await here()).toEqual([drawn.uuid, drawnLater.uuid].sort());
});

it('keeps an unfinished surface for each building part', async () => {
  const surfaces = app.get(SpecificationSurfaceService);
  const [doors, frames] = ['doors', 'frames'].map((part) => ({ specification_building_part_uuid: part }));
  await surfaces.storeTemporarySurface(new SpecificationSurface({ ...doors, name: 'Front', preTreatments: [{ name: 'Wash' }] })); // prettier-ignore
  expect(await surfaces.getTemporarySurface(doors)).toMatchObject({ name: 'Front', preTreatments: [{ name: 'Wash' }] });
  expect(await surfaces.getTemporarySurface(frames)).toBeNull();
  await surfaces.removeTemporarySurface(doors);
  expect(await surfaces.getTemporarySurface(doors)).toBeNull();
});

it('offers for a building part what the catalogue links to it', async () => {
  await keepHere(app, 'painting_systems', [
    { id: 1, name: 'Second', active: 1, sort_order: 2 },
    { id: 2, name: 'First', active: 1, sort_order: 1 },
    { id: 3, name: 'Inactive', active: 0 },
    { id: 4, name: 'Not linked', active: 1 },
  ]);
  await keepHere(app, 'building_part_painting_system', [1, 2, 3].map((id) => ({ id, building_part_id: 5, painting_system_id: id }))); // prettier-ignore
  await keepHere(app, 'pre_treatments', [{ id: 1, code: 'V10', active: 1 }, { id: 2, code: 'V2', active: 1 }, { id: 3, active: 0 }]); // prettier-ignore
  await keepHere(app, 'building_part_pre_treatment', [1, 2, 3].map((id) => ({ id, building_part_id: 5, pre_treatment_id: id }))); // prettier-ignore
  expect((await app.get(PaintingSystemService).getPaintingSystems(5)).map(({ name }) => name)).toEqual(['First', 'Second']); // prettier-ignore
  expect((await app.get(PreTreatmentService).getPreTreatments(5)).map(({ code }) => code)).toEqual(['V2', 'V10']);
  expect(await app.get(PreTreatmentService).getPreTreatments(6)).toEqual([]);

  await keepHere(app, 'painting_system_filters', [{ id: 1, name: 'Gloss' }]);
  await keepHere(app, 'painting_system_filter_options', [1, 2].map((id) => ({ id, name: `Option ${id}`, painting_system_filter_id: 1 }))); // prettier-ignore
  await keepHere(app, 'paint_sys_paint_sys_filter_opt', [1, 2].map((id) => ({ id, painting_system_id: 2, painting_system_filter_option_id: id }))); // prettier-ignore
  const options = app.get(PaintingSystemFilterOptionService);
  const groups = await options.getPSFilterOptionsGroupedByFilterGroup();
  expect([...groups].map(([name, own]) => [name, own.map(({ id }) => id)])).toEqual([['Gloss', [1, 2]]]);
  expect([...(await options.getOptionsOfPaintingSystems([1, 2]))]).toEqual([[2, [1, 2]]]);

  await keepHere(app, 'sections', [{ id: 1, code: 'A' }]);
  await keepHere(app, 'paintspec_products', [{ id: 1, name: 'Primer' }]);
  await keepHere(app, 'painting_system_section', [{ id: 1, painting_system_id: 2, section_id: 1, paintspec_product_id: 1 }]); // prettier-ignore
  const lines = await app.get(PaintingSystemSectionService).getPaintingSystemSections(2);
  expect(lines).toMatchObject([{ section_code: 'A', paintspec_product_name: 'Primer' }]);
});
