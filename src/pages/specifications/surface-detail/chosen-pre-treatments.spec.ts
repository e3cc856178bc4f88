/*
 * Tests how pre-treatments are chosen, rewritten and removed for a surface, on one device and on
 * two that share a back end. The first tests tell rows that are stored already, which change at
 * once, from new ones, which are held until their surface is saved. The later ones let two devices
 * choose the same pre-treatment and check that synchronising leaves the same rows everywhere. Each
 * test starts with an empty back end, a fresh device and one stored row.
 */
import { runInInjectionContext, type Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import { record } from '../../../../testing/records';
import { PreTreatment } from '../../../database/entities/specifications/pre-treatment';
import type { Specification } from '../../../database/entities/specifications/specification';
import { SpecificationSurfacePreTreatmentService } from '../../../services/specifications/specification-surface-pre-treatment.service';
import { SurfaceSavingService } from '../../../services/specifications/surface-saving.service';
import { OpenSpecification } from '../open-specification';
import { ChosenPreTreatments } from './chosen-pre-treatments';

const TABLE = 'specification_surface_pre_treatment';
const [CLEAN, STRIP] = [
  { id: 1, code: 'V2', name: 'Clean', description: '<p>With water</p>' },
  { id: 2, code: 'V10', name: 'Strip', description: null },
].map((values) => new PreTreatment(values));
let backend: Backend;
let device: Device;
let app: Injector;
let isFree: boolean;
let chosen: ChosenPreTreatments;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  isFree = true;
  const open = { provide: OpenSpecification, useValue: { mayChangeContent: async () => isFree } };
  backend = createBackend({ empty: true });
  device = new Device(backend, [open]);
  app = await device.logIn('specifier.quorvane');
  await keepHere(
    app,
    'pre_treatments',
    [CLEAN, STRIP].map((each) => ({ ...each })),
  );
  // The one stored row, made from CLEAN. Tests recognise it by its uuid 'stored'.
  await keepHere(app, TABLE, [{ id: 1, uuid: 'stored', specification_surface_uuid: 'surface', pre_treatment_id: 1, name: 'Clean' }]); // prettier-ignore
  chosen = runInInjectionContext(app, () => new ChosenPreTreatments(() => 'surface'));
  // The rows are read asynchronously after the object is made. A test that started earlier would
  // find an empty list.
  await vi.waitFor(() => expect(names()).toEqual(['Clean']));
});
afterEach(() => device.end());

const names = () => chosen.rows().map(({ name }) => name);
/**
 * Lists the deleted rows too, each with a flag, so a test can tell a row marked as deleted from
 * one that is gone.
 */
const stored = async () => {
  const rows = await app.get(SpecificationSurfacePreTreatmentService).findLocalP({});
  return rows.map(({ uuid, deleted_at, name }) => [uuid, !!deleted_at, name]);
};

// Removing only marks the row, which is why choosing the same pre-treatment again can revive it:
// same uuid, and the name 'Clean twice' instead of 'Clean' from the catalogue.
it('removes a stored one at once, and brings back its row with the texts that it had', async () => {
  await chosen.rewrite([{ uuid: 'stored', name: 'Clean twice', description: '' }]);
  await chosen.remove(chosen.rows()[0]);
  expect([names(), await stored()]).toEqual([[], [['stored', true, 'Clean twice']]]);
  // Two choices at the same time, as with a double tap, must end in one row.
  await Promise.all([chosen.choose(CLEAN), chosen.choose(CLEAN)]);
  expect([names(), await stored()]).toEqual([['Clean twice'], [['stored', false, 'Clean twice']]]);
});

// Choosing twice gives one new row here too. Rewriting it succeeds, yet the store still holds just
// the 'Clean' row, both before and after the removal.
it('stores nothing of a new one, which waits for its surface', async () => {
  await Promise.all([chosen.choose(STRIP), chosen.choose(STRIP)]);
  // The stored row comes first and the new one second.
  const [, { uuid }] = chosen.rows();
  expect(await chosen.rewrite([{ uuid, name: 'Burn off', description: null }])).toBe(true);
  expect([names(), chosen.added().length]).toEqual([['Clean', 'Burn off'], 1]); // prettier-ignore
  await chosen.remove(chosen.rows()[1]);
  expect([names(), await stored()]).toEqual([['Clean'], [['stored', false, 'Clean']]]);
});

// The row is taken out of the local store altogether, not marked as deleted. Rewriting must then
// answer false and must not create it again from what is still on screen.
it('stores nothing anew that was removed meanwhile', async () => {
  await app.get(SpecificationSurfacePreTreatmentService).getRepository().remove(['stored']);
  expect(await chosen.rewrite([{ uuid: 'stored', name: 'Clean twice' }])).toBe(false);
  expect(await stored()).toEqual([]);
});

// The lock is set after the rows were read, so both methods have to ask for it when they are
// called.
it('leaves stored ones alone once the specification is locked', async () => {
  isFree = false;
  await chosen.remove(chosen.rows()[0]);
  expect(await chosen.rewrite([{ uuid: 'stored', name: 'Clean twice', description: '' }])).toBe(false);
  expect(await stored()).toEqual([['stored', false, 'Clean']]);
});

// Each device makes a row of its own for the same surface and pre-treatment. The tests settle when
// these become one row and when both have to stay.
describe('a pre-treatment that two devices choose for one surface', () => {
  const GATE = '7b0c3a52-8f0e-4d5b-9c1a-2f6d3e4b5a69';
  let other: Device;
  let both: { on: Injector; chosen: ChosenPreTreatments; rows: SpecificationSurfacePreTreatmentService }[];

  // Both devices start with the same surface, which the back end knows, and the same catalogue
  // item. The first device comes first in `both`, a position on which the tests rely.
  beforeEach(async () => {
    const gate = backend.data.insert('specification_surfaces', record('specification_surfaces', { uuid: GATE }));
    other = new Device(backend, [{ provide: OpenSpecification, useValue: { mayChangeContent: async () => true } }]);
    both = [];
    for (const on of [app, await other.logIn('specifier.quorvane')]) {
      await keepHere(on, 'specification_surfaces', [{ ...gate }]);
      await keepHere(on, 'pre_treatments', [{ ...CLEAN }]);
      const chosen = runInInjectionContext(on, () => new ChosenPreTreatments(() => GATE));
      both.push({ on, chosen, rows: on.get(SpecificationSurfacePreTreatmentService) });
    }
  });
  afterEach(() => other.end());

  // Lays the given text over what the catalogue supplied, so an empty object rewrites the row with
  // its own values and leaves it as it was chosen.
  const choose = async ({ chosen }: (typeof both)[0], text: object) => {
    await chosen.choose(CLEAN);
    const [{ uuid, name, description }] = chosen.added();
    await chosen.rewrite([{ uuid, name, description, ...text }]);
  };
  // Hands over the new rows together with the surface, which is the moment when they are stored.
  const save = ({ on, chosen }: (typeof both)[0]) =>
    on.get(SurfaceSavingService).save({ version: 2 } as Specification, { surface: { uuid: GATE }, preTreatments: chosen.added() }); // prettier-ignore
  const texts = (rows: readonly object[]) => rows.map((row) => `${Reflect.get(row, 'name')}: ${Reflect.get(row, 'description')}`).sort(); // prettier-ignore
  const here = async ({ rows }: (typeof both)[0]) => texts(await rows.getSpecificationSurfacePreTreatments([GATE]));

  // Texts are merged field by field. A name from one device and a description from the other fit
  // into one row, 'Rinse: Twice'. Two different names for the same field cannot both be kept in
  // one row, so two rows remain.
  describe.each([
    { by: 'neither', first: {}, second: {}, expected: ['Clean: <p>With water</p>'] },
    { by: 'the first', first: { name: 'Rinse' }, second: {}, expected: ['Rinse: <p>With water</p>'] },
    { by: 'each elsewhere', first: { name: 'Rinse' }, second: { description: 'Twice' }, expected: ['Rinse: Twice'] },
    {
      by: 'both in the same place',
      first: { name: 'Rinse' },
      second: { name: 'Scrub' },
      expected: ['Rinse: <p>With water</p>', 'Scrub: <p>With water</p>'],
    },
  ])('and that is written by $by', ({ first, second, expected }) => {
    it.each(['before', 'after'])(
      'stands there once, and no text is lost: read %s the second one is saved',
      async (order) => {
        // The tablet chooses first but is saved last, so its choice is made without knowing the
        // phone's row.
        const [phone, tablet] = both;
        await choose(tablet, second);
        await choose(phone, first);
        await save(phone);
        // From here on the back end has the phone's row, while the tablet has not read it yet.
        await phone.rows.pushAll();
        backend.clock.move(60);
        // With 'before', the tablet knows the phone's row when it saves. With 'after', it has
        // stored its own row by then, and the two meet only during the synchronisation. Both ways
        // must give the same result.
        if (order === 'before') await tablet.rows.synchronizeP();
        await save(tablet);
        await tablet.rows.synchronizeP();
        // The phone reads last, as it can learn only now what the tablet's save made of the row.
        await phone.rows.synchronizeP();
        // Both devices and the back end must agree, and afterwards no row may be left waiting to
        // be sent.
        expect([await here(phone), await here(tablet), texts(backend.data.rows(TABLE))]).toEqual([expected, expected, expected]); // prettier-ignore
        expect([await phone.rows.unsentUuids(), await tablet.rows.unsentUuids()]).toEqual([[], []]);
      },
    );
  });
});
