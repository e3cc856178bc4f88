/*
 * Runs the page's class without rendering it, on a simulated device with an empty backend, and
 * checks what ends up in the local tables. The pickers and the open specification are replaced by
 * stubs, while the editor, the chosen pre-treatments and the database are real. One test follows
 * unsaved input across a restart of the app, the other a save that must fail and can be repeated.
 */
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { runInInjectionContext, signal, type Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere, localTable } from '../../../../testing/local-rows';
import { PreTreatment } from '../../../database/entities/specifications/pre-treatment';
import { Specification } from '../../../database/entities/specifications/specification';
import type { SpecificationSurface } from '../../../database/entities/specifications/specification-surface';
import type { RecordEditor } from '../../../shared/pages/record-editor';
import { PickerService } from '../../../shared/pickers/picker.service';
import { UnsavedInputService } from '../../../shared/pages/unsaved-input.service';
import { ChoiceService } from '../../../shared/ui/choice.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { OpenSpecification } from '../open-specification';
import type { ChosenPreTreatments } from './chosen-pre-treatments';
import { SurfaceDetailPage } from './surface-detail.page';

const CLEAN = new PreTreatment({ id: 1, code: 'V2', name: 'Clean' });
/**
 * The answer of the stubbed picker, whichever modal is opened. Option 8 is looked for in the
 * filters table at the end of the first test.
 */
const picked = { system: { id: 3, name: 'Gloss' }, filterOptions: [8] };
let device: Device;

// Each test gets a device of its own, so no rows or unsaved input pass from one to the next.
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const specification = signal(new Specification({ uuid: 'hall', id: 7, version: 2 }));
  // Never locked, so changes to stored rows are not refused here.
  const open = { specification, isContentLocked: () => false, mayChangeContent: async () => true };
  device = new Device(createBackend({ empty: true }), [
    { provide: OpenSpecification, useValue: open },
    { provide: PickerService, useValue: { open: async () => picked } },
    { provide: NavController, useValue: { navigateBack: vi.fn() } },
    { provide: TranslateService, useValue: { instant: (key: string) => key } },
    ...[ChoiceService, ConfirmService].map((provide) => ({ provide, useValue: {} })),
  ]);
});
afterEach(() => device.end());

/**
 * The cast opens up members which the page does not make public. The default address is that of a
 * stored surface; a test for a new one passes its own.
 */
async function openSurface(app: Injector, address: object = { surfaceUuid: () => 'surface' }) {
  const page = runInInjectionContext(app, () => new SurfaceDetailPage()) as unknown as {
    editor: RecordEditor<SpecificationSurface>;
    preTreatments: ChosenPreTreatments;
    buildingPart: { value(): unknown };
    pickSystem(): Promise<object>;
  };
  // There is no router or template to set the inputs, so plain functions take their place.
  Object.assign(page, address);
  // The building part is read asynchronously; without this wait a test would act on a page that is
  // not ready.
  await vi.waitFor(() => expect(page.buildingPart.value()).toBeTruthy());
  return page;
}

it('brings back what was chosen for a stored surface when the system has ended the app', async () => {
  const app = await device.logIn('specifier.quorvane');
  await keepHere(app, 'pre_treatments', [{ ...CLEAN }]);
  await keepHere(app, 'specification_building_part', [{ uuid: 'part', id: 1, specification_id: 7 }]);
  await keepHere(app, 'specification_surfaces', [{ uuid: 'surface', id: 1, name: 'Gate', painting_system_id: 2, specification_building_part_uuid: 'part' }]); // prettier-ignore
  const page = await openSurface(app);
  // The surface is stored but this row is new, so it exists only in memory until the surface is
  // saved.
  await page.preTreatments.choose(CLEAN);
  await page.pickSystem();
  // Has to be finished before the restart, as only what was put aside by then can come back.
  await app.get(UnsavedInputService).putAside();

  const again = await device.restart();
  // A new page from the injector of the restarted app: nothing in memory is left of the first one.
  const { editor, preTreatments } = await openSurface(again);
  await vi.waitFor(() => expect(preTreatments.rows()).toMatchObject([{ name: 'Clean' }]));
  expect(await editor.save()).toBe('saved');
  // Read only after saving, so the rows found were written by the restarted app from the restored
  // input.
  const stored = async (table: string) => localTable(again, table).find({ specification_surface_uuid: 'surface' });
  expect(await stored('specification_surface_pre_treatment')).toMatchObject([{ pre_treatment_id: 1, name: 'Clean' }]);
  expect(await stored('specification_surface_filters')).toMatchObject([{ painting_system_filter_option_id: 8 }]);
});

it('stores no surface whose building part was removed while it was written', async () => {
  const app = await device.logIn('specifier.quorvane');
  await keepHere(app, 'specification_building_part', [{ uuid: 'part', id: 1, specification_id: 7 }]);
  const address = { surfaceUuid: () => 'new', specificationBuildingPartUuid: () => 'part' };
  // The part still exists when the page opens, as `openSurface` waits for it.
  const { editor } = await openSurface(app, address);
  editor.merge({ name: 'Gate', painting_system_id: 2 });
  // Removed behind the editor's back, between typing and saving.
  await localTable(app, 'specification_building_part').remove(['part']);
  expect(await editor.save()).not.toBe('saved');
  // The refused save must leave no surface behind and must not cost the user what was typed.
  expect([editor.record()!.name, await localTable(app, 'specification_surfaces').find({})]).toEqual(['Gate', []]);
  // With the same part back, the same editor has to succeed: the first refusal may not block later
  // saves.
  await keepHere(app, 'specification_building_part', [{ uuid: 'part', id: 1, specification_id: 7 }]);
  expect(await editor.save()).toBe('saved');
});
