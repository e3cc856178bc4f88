import { runInInjectionContext, type Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import { PreTreatment } from '../../../database/entities/specifications/pre-treatment';
import { SpecificationSurfacePreTreatmentService } from '../../../services/specifications/specification-surface-pre-treatment.service';
import { OpenSpecification } from '../open-specification';
import { ChosenPreTreatments } from './chosen-pre-treatments';

const TABLE = 'specification_surface_pre_treatment';
const [CLEAN, STRIP] = [
  { id: 1, code: 'V2', name: 'Clean', description: '<p>With water</p>' },
  { id: 2, code: 'V10', name: 'Strip', description: null },
].map((values) => new PreTreatment(values));
let device: Device;
let app: Injector;
let isFree: boolean;
let chosen: ChosenPreTreatments;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  isFree = true;
  const open = { provide: OpenSpecification, useValue: { mayChangeContent: async () => isFree } };
  device = new Device(createBackend({ empty: true }), [open]);
  app = await device.logIn('specifier.quorvane');
  await keepHere(
    app,
    'pre_treatments',
    [CLEAN, STRIP].map((each) => ({ ...each })),
  );
  await keepHere(app, TABLE, [{ id: 1, uuid: 'stored', specification_surface_uuid: 'surface', pre_treatment_id: 1, name: 'Clean' }]); // prettier-ignore
  chosen = runInInjectionContext(app, () => new ChosenPreTreatments(() => 'surface'));
  await vi.waitFor(() => expect(names()).toEqual(['Clean']));
});
afterEach(() => device.end());

const names = () => chosen.rows().map(({ name }) => name);
const stored = async () => {
  const rows = await app.get(SpecificationSurfacePreTreatmentService).findLocalP({});
  return rows.map(({ uuid, deleted_at, name }) => [uuid, !!deleted_at, name]);
};

it('removes a stored one at once, and brings back its row with the texts that it had', async () => {
  await chosen.rewrite([{ uuid: 'stored', name: 'Clean twice', description: '' }]);
  await chosen.remove(chosen.rows()[0]);
  expect([names(), await stored()]).toEqual([[], [['stored', true, 'Clean twice']]]);
  await Promise.all([chosen.choose(CLEAN), chosen.choose(CLEAN)]);
  expect([names(), await stored()]).toEqual([['Clean twice'], [['stored', false, 'Clean twice']]]);
});

it('stores nothing of a new one, which waits for its surface', async () => {
  await Promise.all([chosen.choose(STRIP), chosen.choose(STRIP)]);
  const [, { uuid }] = chosen.rows();
  expect(await chosen.rewrite([{ uuid, name: 'Burn off', description: null }])).toBe(true);
  expect([names(), chosen.added().length]).toEqual([['Clean', 'Burn off'], 1]); // prettier-ignore
  await chosen.remove(chosen.rows()[1]);
  expect([names(), await stored()]).toEqual([['Clean'], [['stored', false, 'Clean']]]);
});

it('leaves stored ones alone once the specification is locked', async () => {
  isFree = false;
  await chosen.remove(chosen.rows()[0]);
  expect(await chosen.rewrite([{ uuid: 'stored', name: 'Clean twice', description: '' }])).toBe(false);
  expect(await stored()).toEqual([['stored', false, 'Clean']]);
});
