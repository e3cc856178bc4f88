/*
 * Runs SchemeEdits on a test device with real local rows and a real record editor, while sending
 * is only recorded. Before each test a specification with three surfaces is stored and loaded, and
 * editing is switched on. The tests then set marks or years, save, and compare the stored texts,
 * the uuids sent and what is left of the edits. The variables below are shared and filled anew
 * each time.
 */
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
import { DateTimeHelper } from '../../../core/date-time-helper';
import { DatabaseService } from '../../../database/database.service';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { SpecificationSurfaceService } from '../../../services/specifications/specification-surface.service';
import { SpecificationService } from '../../../services/specifications/specification.service';
import { recordEditor } from '../../../shared/pages/record-editor';
import { OpenSpecification } from '../open-specification';
import { SchemeEdits } from './scheme-edits';

const send = vi.fn();
let device: Device;
let app: Injector;
let screen: EnvironmentInjector;
let open: { editor: ReturnType<typeof editorOf>; mayChangeContent: () => Promise<boolean> };
let edits: SchemeEdits;

/**
 * A function, because `app` exists only after the login and each test needs an editor of its own.
 * The type of `open` is derived from it as well.
 */
const editorOf = () => recordEditor({ service: app.get(SpecificationService), leaves: 'at once' });

beforeEach(async () => {
  // `send` is shared by all tests; without the reset, `sent()` would also list the records of
  // earlier ones.
  vi.resetAllMocks();
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }), [{ provide: SavedRecordsService, useValue: { send } }]);
  app = await device.logIn('specifier.quorvane');
  // Shows 2024 to 2027, so the mark of 2030 below lies outside the years shown.
  const years = { maintenance_start_year: 2024, maintenance_number_of_years: 3 };
  await keepHere(app, 'specifications', [{ uuid: 'hall', id: 7, project_id: 1, name: 'Town hall', ...years }]);
  await keepHere(app, 'building_parts', [{ id: 1, name: 'Doors' }]);
  await keepHere(app, 'specification_building_part', [{ uuid: 'doors', specification_id: 7, building_part_id: 1 }]);
  // The third text is no scheme, which lets every test on stored texts show that such a text
  // survives a save.
  await keepHere(
    app,
    'specification_surfaces',
    ['{"2024":"A","2030":"H"}', '{"2024":"A"}', 'unreadable'].map((maintenance_years, id) => ({
      ...{ id, uuid: `surface-${id}`, created_at: `2024-05-01 10:00:0${id}` },
      ...{ specification_building_part_uuid: 'doors', maintenance_years },
    })),
  );
  const editor = runInInjectionContext(app, editorOf);
  await editor.load('hall');
  open = { editor, mayChangeContent: async () => true };
  // `Object.assign` returns `open` itself, so a test that later replaces `open.mayChangeContent`
  // also changes what SchemeEdits calls.
  const useValue = Object.assign(open, { specification: editor.storedRecord, isContentLocked: () => false });
  // An injector of its own plays the part of the screen: destroying it ends what SchemeEdits has
  // tied to its DestroyRef, while the app lives on.
  screen = createEnvironmentInjector([{ provide: OpenSpecification, useValue }], app as EnvironmentInjector);
  edits = runInInjectionContext(screen, () => new SchemeEdits());
  // The surfaces are read asynchronously; before that, `surfaces()[1]` would be undefined.
  await vi.waitFor(() => expect(surfaces()).toHaveLength(3));
  edits.edit();
});
afterEach(async () => {
  // The screen goes first, so its live read is not left running on a device that has ended.
  screen.destroy();
  await device.end();
});

const surfaces = () => edits.stored.value()?.flatMap((part) => part.surfaces) ?? [];
/**
 * Reads the rows through the service and not through `edits`, so it shows what was really written.
 * Sorted by id to give the texts a fixed order.
 */
const stored = async () => {
  const rows = await app.get(SpecificationSurfaceService).findLocalP({});
  return rows.sort((a, b) => a.id! - b.id!).map((row) => row.maintenance_years);
};
/**
 * Takes calls with a single record as well as with a list, and joins them into one list of uuids.
 */
const sent = () => send.mock.calls.flatMap(([records]) => [records].flat()).map(({ uuid }) => uuid);

it('saves and sends only the surface whose mark was set', async () => {
  // Place 2 after 2024 is 2026.
  edits.mark(surfaces()[1], 'maintenance_years', 2, 'I/M');
  await edits.save();
  expect(await stored()).toEqual(['{"2024":"A","2030":"H"}', '{"2024":"A","2026":"I/M"}', 'unreadable']);
  expect([sent(), edits.isChanged(), edits.isEditing()]).toEqual([['surface-1'], false, false]);
});

it('saves the years with the schemes that they move, and nothing else that is typed into the specification', async () => {
  // The name is typed into the specification's own form and left unsaved there. Saving the years
  // must neither store it nor lose it.
  open.editor.edit();
  open.editor.change('name', 'Old town hall');
  expect(edits.startYears()).toEqual({ first: 2024, last: 2028 });
  edits.setYears({ start: 2026 });
  // Lets the first write fail once. The stored text must then be the old one and editing must go
  // on, so that the same edits can be saved again.
  vi.spyOn(app.get(DatabaseService), 'run').mockRejectedValueOnce(new Error('No room'));
  await edits.save();
  expect([(await stored())[1], edits.isEditing()]).toEqual(['{"2024":"A"}', true]);

  await edits.save();
  // Both marks move by two years, 2030 to 2032 as well, although it is not shown. The count stays
  // at 3, so no end entry is added.
  expect(await stored()).toEqual(['{"2026":"A","2032":"H"}', '{"2026":"A"}', 'unreadable']);
  const specification = await app.get(SpecificationService).findOneLocalP({ uuid: 'hall' });
  expect(specification).toMatchObject({ name: 'Town hall', maintenance_start_year: 2026, maintenance_number_of_years: 3 }); // prettier-ignore
  expect(sent().sort()).toEqual(['hall', 'surface-0', 'surface-1']);
  // The typed name is still in the form, while the years now come from the stored record.
  expect([open.editor.record()?.name, edits.years()]).toEqual(['Old town hall', { start: 2026, count: 3 }]);
  // A wrong year can be taken back.
  expect(edits.startYears()).toEqual({ first: 2024, last: 2028 });
});

it('goes on with the year in which the schemes were made where the specification has none', async () => {
  // Without a first year the earliest marked year, 2024, takes its place. The last possible start
  // is counted from today instead, hence `thisYear + 4`.
  await open.editor.store({ maintenance_start_year: null });
  const thisYear = Number(DateTimeHelper.localSqlDateString().slice(0, 4));
  expect([edits.storedYears().start, edits.startYears()]).toEqual([2024, { first: 2024, last: thisYear + 4 }]);
  edits.setYears({ count: 4 });
  await edits.save();
  // Four years after 2024 is 2028, which gets the blank end entry. The mark of 2030 stays, as only
  // a smaller count cuts marks off.
  expect(await stored()).toEqual(['{"2024":"A","2028":" ","2030":"H"}', '{"2024":"A","2028":" "}', 'unreadable']);
});

it('keeps what was changed once the office has the specification', async () => {
  edits.mark(surfaces()[1], 'maintenance_years', 2, 'I/M');
  // The refusal comes before anything is written, so the text stays old, nothing is sent and the
  // mark is still pending.
  open.mayChangeContent = async () => false;
  await edits.save();
  expect([(await stored())[1], edits.isChanged(), sent()]).toEqual(['{"2024":"A"}', true, []]);
});
