/*
 * Runs the catalogue's synchronisation on a simulated device against a back end in the same
 * process, and compares what the device then holds with what the back end was given. A test puts
 * rows into the back end, synchronises and reads the local tables, while the list of requested
 * URLs tells whether the whole file or only changes were asked for. Back end, device, login and
 * that list are made anew before each test. The last test passes over the service and hands
 * database files straight to the import.
 */
import type { Injector } from '@angular/core';
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere, localTable } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { clock } from '../../core/clock';
import { NoticesService } from '../../core/notices.service';
import { DatabaseService } from '../../database/database.service';
import { SectionGroup } from '../../database/entities/specifications/section-group';
import { KeyValueStore } from '../../platform/key-value-store';
import { BuildingPartService } from './building-part.service';
import { PaintingSystemSectionService } from './painting-system-section.service';
import { ProductCatalogService } from './product-catalog.service';
import { SectionGroupService } from './section-group.service';
import { SectionService } from './section.service';
import { SpecificationBuildingPartService } from './specification-building-part.service';
import { SpecificationSectionService } from './specification-section.service';

/**
 * Has to equal the key that `synchronize()` builds from the user name. Its value is the unix
 * second from which the next run reads changes; null means that the whole catalogue is still to be
 * fetched.
 */
const KEY = 'specifier.quorvane.synchronization.product-catalog.date';
let backend: Backend;
let device: Device;
let app: Injector;
let requests: string[];

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('specifier.quorvane');
  // The original is taken out first, as the wrapper would otherwise call itself. The login is over
  // by now, so its requests are not in the list.
  const { fetch } = backend;
  requests = [];
  backend.fetch = (request) => {
    requests.push(request.url.split('/backends/')[1]);
    return fetch(request);
  };
});
afterEach(async () => {
  // Also gives back the real `clock.now`, which one test fixes to a single moment.
  vi.restoreAllMocks();
  await device.end();
});

/**
 * Writes to the back end only: the device learns of the row by synchronising. The returned row
 * carries the `id` and `uuid` that later changes and links need.
 */
const there = (table: string, values: object) => backend.data.insert(table, record(table, values));
/**
 * Reads without a filter on `deleted_at`, so rows that are merely marked as deleted count too.
 * Sorted, because the query asks for no order.
 */
const names = async (table: string) => (await localTable(app, table).find({})).map((row) => Reflect.get(row, 'name')).sort(); // prettier-ignore
const synchronise = () => app.get(ProductCatalogService).synchronize();

it('gets the whole catalogue once, then what has changed', async () => {
  const [frames] = ['Frames', 'Doors'].map((name) => there('building_parts', { name, code: 'x' }));
  there('paintspec_products', { name: 'Primer' });
  const doors = backend.data.rows('building_parts')[1];
  await synchronise();
  expect([await names('building_parts'), await names('paintspec_products')]).toEqual([['Doors', 'Frames'], ['Primer']]);

  // An hour passes so that the date of the second run differs clearly from the first. Otherwise
  // the last check could pass with the old date.
  backend.clock.move(3600);
  requests = [];
  backend.data.change('building_parts', frames.uuid, { name: 'Window frames' });
  backend.data.remove('building_parts', doors.uuid);
  there('sections', { name: 'Wash' });
  // Fails one table in the middle of the run, and only once, so that the repeated run gets
  // through.
  backend.faults.add({ kind: 500, match: 'changes/sections', times: 1 });
  const before = await app.get(KeyValueStore).get(KEY);
  await expect(synchronise()).rejects.toMatchObject({ status: 500 });
  // The date is stored only after all tables were taken. Had it moved on here, the next run would
  // skip changes that the failed one never received.
  expect(await app.get(KeyValueStore).get(KEY)).toBe(before);
  const begun = Math.floor(backend.clock.now() / 1000);
  await synchronise();
  // Doors is still in the table: specifications can name building parts, so ended ones are marked
  // and not removed. The filter leaves them out.
  const offered = (await localTable(app, 'building_parts').find({ deleted_at: null })).map((row) =>
    Reflect.get(row, 'name'),
  );
  expect([offered, await names('sections')]).toEqual([['Window frames'], ['Wash']]);
  expect(requests.filter((url) => url.includes('export'))).toEqual([]);
  expect(await app.get(KeyValueStore).get<number>(KEY)).toBeGreaterThanOrEqual(begun);
});

it('keeps what the catalogue ends as long as specifications name it, and gets it for a new device', async () => {
  const part = there('building_parts', { name: 'Façades', code: 'GEV', system_set_id: 1 });
  const group = there('section_groups', { name: 'General', active: 1 });
  const section = there('sections', { name: 'Scope', code: 'AL1', active: 1, section_group_id: group.id });
  there('building_part_section', { building_part_id: part.id, section_id: section.id });
  // No building part or specification names this section, only painting system 3. It tests the
  // second half of the query for `sections`.
  const text = there('sections', { name: 'First coat', code: 'SV1' });
  there('painting_system_section', { painting_system_id: 3, section_id: text.id });
  const chosen = { specification_id: 7, section_group_id: group.id };
  /** What the specification shows, and what the catalogue offers. */
  const shown = async (on: Injector) => {
    const groups = on.get(SectionGroupService);
    const sections = await on.get(SpecificationSectionService).getSelectedSections({ specificationId: 7 });
    const offered = await on.get(SectionService).getUniqueSectionsByBuildingPartIds([part.id]);
    return {
      parts: (await on.get(SpecificationBuildingPartService).getSpecificationBuildingParts(7)).map((row) => row.building_part_name),
      groups: (await groups.groupSections(sections, 'weight')).map(({ name, sections: own }) => [name, own[0].section_code]),
      system: (await on.get(PaintingSystemSectionService).getPaintingSystemSections(3)).map((row) => row.section_code),
      offered: [...(await on.get(BuildingPartService).getBuildingParts(1)), ...offered].map(({ name }) => name),
    }; // prettier-ignore
  };
  // Writes the specification's rows straight into the device's database, where the search for
  // missing catalogue rows looks for the ids in use.
  const specify = async (on: Injector) => {
    await keepHere(on, 'specification_building_part', [{ id: 1, specification_id: 7, building_part_id: part.id }]);
    await keepHere(on, 'specification_section', [{ id: 1, section_id: section.id, ...chosen }]);
  };
  await specify(app);
  await synchronise();
  const old = { parts: ['Façades'], groups: [['General', 'AL1']], system: ['SV1'] };
  expect(await shown(app)).toEqual({ ...old, offered: ['Façades', 'Scope'] });

  backend.clock.move(3600);
  backend.data.remove('building_parts', part.uuid);
  for (const { uuid } of [section, text]) backend.data.remove('sections', uuid);
  // The group is switched off rather than removed: a specification must go on showing it in that
  // case as well.
  backend.data.change('section_groups', group.uuid, { active: 0 });
  await synchronise();
  expect(await shown(app)).toEqual({ ...old, offered: [] });

  // A new device reads changes from the start of yesterday by the app's clock. With the app's
  // clock set a week on as well, the removals lie before that, so only the search for missing ids
  // can bring them.
  backend.clock.move(7 * 24 * 3600);
  vi.spyOn(clock, 'now').mockReturnValue(backend.clock.now());
  const tablet = new Device(backend);
  const other = await tablet.logIn('specifier.quorvane');
  await other.get(ProductCatalogService).synchronize();
  // The file already holds the line of painting system 3, so its section is found missing and
  // fetched. Nothing on this device names the building part yet, so it stays away.
  expect(await shown(other)).toMatchObject({ parts: [], system: old.system });
  await specify(other);
  // One that the back end has no more is asked for only once.
  await keepHere(other, 'specification_surfaces', [{ id: 1, painting_system_id: 99 }]);
  await other.get(ProductCatalogService).synchronize();
  expect(await shown(other)).toEqual({ ...old, offered: [] });
  // After the last run only painting system 99 is missing, and the list `[99]` was stored. The
  // same list now comes out again, so no table is read from 1970, which is how a start of 0
  // appears in the URL.
  requests = [];
  await other.get(ProductCatalogService).synchronize();
  expect(requests.filter((url) => url.includes('since=1970'))).toEqual([]);
  // `afterEach` ends only the first device.
  await tablet.end();
});

it.each(['html', 'offline'] as const)('tells of a download that failed (%s), and tries again', async (kind) => {
  there('building_parts', { name: 'Frames', code: 'x' });
  backend.faults.add({ kind, match: 'export/sqlite', times: 1 });
  // Resolves although the download failed: the service reports it and returns before any date is
  // stored, so the next run asks for the file again.
  await synchronise();
  expect([await names('building_parts'), await app.get(KeyValueStore).get(KEY)]).toEqual([[], null]);
  // The service doesn't wait for its error message to appear, so the test has to.
  await vi.waitFor(() => expect(app.get(NoticesService).errors()).toHaveLength(1));
  await synchronise();
  expect(await names('building_parts')).toEqual(['Frames']);
});

it('reads the changes from an earlier date once for each user where a version asks for it', async () => {
  const service = app.get(ProductCatalogService);
  // Fetches the whole file beforehand. Otherwise the first request below would be the export,
  // which has no `since`.
  await synchronise();
  service.migration = { name: 'filters', since: Date.UTC(2020, 0, 1) / 1000 };
  const since = async () => {
    requests = [];
    await synchronise();
    // The recorded URLs are cut to relative paths, and `URL` needs a base to parse them. The first
    // request is for the changes of the first table.
    return new URL(requests[0], 'http://localhost').searchParams.get('since');
  };
  expect(await since()).toBe('2020-01-01T00:00:00.000Z');
  // The migration's name is now stored for this user, so the run starts from the stored date
  // again, less the overlap of 60 seconds.
  expect(await since()).not.toBe('2020-01-01T00:00:00.000Z');
});

it('trusts no database that comes from elsewhere', async () => {
  const sqlite = await sqlite3InitModule();
  const database = app.get(DatabaseService);
  const group = { uuid: 'here', name: 'Here' };
  // This row shows whether a refused file leaves the table as it was.
  await localTable(app, 'section_groups').save([group]);
  const file = (sql: string) => {
    const db = new sqlite.oo1.DB(':memory:');
    db.exec(sql);
    // The bytes have to be copied out before the database is closed.
    const bytes = sqlite.capi.sqlite3_js_db_export(db);
    db.close();
    return bytes;
  };
  const rows = "INSERT INTO section_groups(uuid, name) VALUES ('there', 'There')";
  // 5000 rows of 20 random bytes make at least 100,000 bytes, so that half the file really lacks
  // data. The file also brings a table that nobody asked for, which must not keep it from being
  // accepted.
  const whole = file(`CREATE TABLE section_groups(uuid, name, padding); ${rows}; CREATE TABLE more AS
    WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 5000) SELECT i, randomblob(20) FROM n`);
  const refused = {
    'a login page': new TextEncoder().encode('<!doctype html><title>Log in</title>'.padEnd(2000)),
    'half a file': whole.slice(0, whole.length / 2),
    'a view': file("CREATE VIEW section_groups AS SELECT 'there' AS uuid, 'There' AS name"),
    'another table': file('CREATE TABLE sections(uuid)'),
  };
  for (const [what, bytes] of Object.entries(refused)) {
    await expect(database.takeTables(new Blob([bytes]), [SectionGroup]), what).rejects.toThrow();
    expect(await names('section_groups'), what).toEqual(['Here']);
  }
  await database.takeTables(new Blob([whole]), [SectionGroup]);
  // `Here` is gone, so the import replaces the rows instead of adding to them. The file has no
  // column `active`; its value is filled in on this side.
  expect(await localTable(app, 'section_groups').find({})).toMatchObject([{ uuid: 'there', active: 1 }]);
});
