import {
  createEnvironmentInjector,
  runInInjectionContext,
  type EnvironmentInjector,
  type Injector,
} from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import { UtilityService } from '../../../core/utility.service';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { SpecificationSurfaceService } from '../../../services/specifications/specification-surface.service';
import { OpenSpecification } from '../open-specification';
import { SurfaceWarranties } from './surface-warranties';

const [presentI18nToast, send] = [vi.fn(), vi.fn()];
let device: Device;
let app: Injector;
let screen: EnvironmentInjector;
let warranties: SurfaceWarranties;

beforeEach(async () => {
  vi.resetAllMocks();
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }), [
    { provide: SavedRecordsService, useValue: { send } },
    { provide: UtilityService, useValue: { endNotices: vi.fn(), presentI18nToast } },
  ]);
  app = await device.logIn('specifier.quorvane');
  await keepHere(app, 'building_parts', [{ id: 1, name: 'Doors', weight: 1 }]);
  await keepHere(app, 'specification_building_part', [{ uuid: 'doors', specification_id: 7, building_part_id: 1 }]);
  await keepHere(app, 'painting_systems', [{ id: 1, warranty: 5 }, { id: 2, warranty: null }]); // prettier-ignore
  const surfaces = [[1, null], [1, 0], [1, 3], [2, null], [9, null]]; // prettier-ignore
  await keepHere(app, 'specification_surfaces', surfaces.map(([painting_system_id, warranty], id) => ({
    ...{ id, uuid: `surface-${id}`, created_at: `2024-05-01 10:00:0${id}` },
    ...{ specification_building_part_uuid: 'doors', painting_system_id, warranty },
  }))); // prettier-ignore
  const open = {
    provide: OpenSpecification,
    useValue: { specification: () => ({ id: 7 }), takeRequestBack: async () => true },
  };
  screen = createEnvironmentInjector([open], app as EnvironmentInjector);
  warranties = runInInjectionContext(screen, () => new SurfaceWarranties());
  await vi.waitFor(() => expect(shown()).toHaveLength(surfaces.length));
});
afterEach(async () => {
  screen.destroy();
  await device.end();
});

const shown = () => warranties.stored.value()?.parts.flatMap(({ surfaces }) => surfaces) ?? [];
const stored = async () => {
  const surfaces = await app.get(SpecificationSurfaceService).findLocalP({});
  return surfaces.sort((a, b) => a.id! - b.id!).map(({ warranty }) => warranty);
};

it('proposes what the painting system gives, and stores nothing by itself', async () => {
  expect(shown().map((surface) => warranties.years(surface))).toEqual([5, 0, 3, 0, 0]);
  expect(await stored()).toEqual([null, 0, 3, null, null]);
});

it.each<[string, number, boolean | number, number, boolean]>([
  ['switched on', 1, true, 5, false],
  ['switched on without a proposal', 4, true, 1, true],
  ['switched off', 2, false, 0, false],
  ['longer than the painting system gives', 0, 8, 8, true],
  ['of no year', 2, 0, 0, false],
])('saves and sends a warranty %s', async (_, place, change, years, isWarned) => {
  const surface = shown()[place];
  if (typeof change === 'boolean') await warranties.switch(surface, change);
  else await warranties.set(surface, change);
  expect(send.mock.calls).toEqual([[{ table: 'specification_surfaces', uuid: surface.uuid }, 'at once']]);
  expect([(await stored())[place], warranties.years(shown()[place])]).toEqual([years, years]);
  expect(presentI18nToast).toHaveBeenCalledTimes(isWarned ? 1 : 0);
});
