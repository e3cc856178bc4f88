/*
 * Tests the specification that a detail screen has open, with its editor, against a simulated back
 * end and device. Before each test the specification is created in the back end, synchronized to
 * the device, loaded into the editor and given a new name that is not saved yet. The tests then
 * change the stored row, the back end, the network or the address, and look at what a save does
 * with that pending name. Others cover the question before a report, the scores that follow from
 * the types, and the request for approval.
 */
import { createEnvironmentInjector, type EnvironmentInjector, type Injector } from '@angular/core';
import { ActivatedRoute, UrlSegment } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { FakeRouter } from '../../../testing/router';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import type { BuildingPart } from '../../database/entities/specifications/building-part';
import { REQUEST_APPROVAL } from '../../services/approvals/approvables';
import { SpecificationBuildingPartService } from '../../services/specifications/specification-building-part.service';
import { SpecificationNen2767ScoreService } from '../../services/specifications/specification-nen2767-score.service';
import { SpecificationService } from '../../services/specifications/specification.service';
import { LeaveScreenService } from '../../shared/pages/leave-screen.service';
import { ConfirmService } from '../../shared/ui/confirm.service';
import { OpenSpecification } from './open-specification';

const SPECIFIER = 1018;
/**
 * Also the source of the route segments in the setup, so that the route and the address of the
 * router agree.
 */
const ADDRESS = '/specifications/detail/hall';

let backend: Backend;
let device: Device;
let app: Injector;
let screen: EnvironmentInjector;
let open: OpenSpecification;
const navigateBack = vi.fn();
const askEither = vi.fn();

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  const own = { owner_id: SPECIFIER, project_id: 1, is_open: 1, version: 2, approval_status_id: 590001 };
  backend.data.insert('specifications', record('specifications', { uuid: 'hall', name: 'Town hall', ...own }));
  // The question to the user is replaced so that each test can set the answer, and waiting for the
  // screen to be saved ends at once.
  device = new Device(backend, [
    { provide: ConfirmService, useValue: { askEither } },
    { provide: LeaveScreenService, useValue: { whenSaved: async () => undefined } },
  ]);
  app = await device.logIn('specifier.quorvane');
  // Brings the row from the back end to the device. The editor loads it from there.
  await app.get(SpecificationService).synchronizeP();
  app.get(FakeRouter).url = `${ADDRESS}/sections`;
  // One mock serves all the tests, so its calls are cleared before a test counts them.
  navigateBack.mockClear();
  // The leading slash is cut off and each part becomes a route of its own: specifications, detail
  // and hall.
  const segments = ADDRESS.slice(1).split('/').map((path) => ({ url: [new UrlSegment(path, {})] })); // prettier-ignore
  screen = createEnvironmentInjector(
    [
      OpenSpecification,
      { provide: ActivatedRoute, useValue: { snapshot: { pathFromRoot: segments } } },
      { provide: NavController, useValue: { navigateBack } },
    ],
    app as EnvironmentInjector,
  );
  // Taken from the injector of the screen, a child of the app's, so that it gets the route and the
  // navigation given above.
  open = screen.get(OpenSpecification);
  await open.editor.load('hall');
  open.editor.edit();
  open.editor.change('name', 'Old town hall');
});
// The injector of the screen goes first, as it depends on the app that ends with the device.
afterEach(async () => {
  vi.restoreAllMocks();
  screen.destroy();
  await device.end();
});

it('is called by its number as well, of which one without a name has nothing else', async () => {
  const { id } = open.specification()!;
  expect(open.name()).toBe(`Town hall (${id})`);
  // Changes the local row behind the editor, which shows it only after the refresh.
  await app.get(SpecificationService).upsertLocalP({ uuid: 'hall', name: '' });
  await open.editor.refresh();
  expect(open.name()).toBe(String(id));
});

// Offline there is no newer version to compare with. The save is refused, the stored name stays,
// the typed one remains in the editor, and the screen is not left.
it('saves nothing that the back end could not compare, and keeps the input', async () => {
  device.network.online = false;
  expect(await open.editor.save()).toBe('refused');
  expect(open.specification()?.name).toBe('Town hall');
  expect(open.editor.record()?.name).toBe('Old town hall');
  expect(navigateBack).not.toHaveBeenCalled();
});

it("shows a colleague's text beside the user's own when a save is held back, and saves on the second try", async () => {
  // Moves the time on first, so that the colleague's change is later than the copy on this device.
  backend.clock.move(5);
  backend.data.change('specifications', 'hall', { name: 'City hall' });
  expect(await open.editor.save()).toBe('refused');
  expect([...open.editor.overtaken()]).toEqual(['name']);
  // After the refusal the stored side already holds the colleague's name, while the editor keeps
  // the user's.
  expect([open.specification()?.name, open.editor.record()?.name]).toEqual(['City hall', 'Old town hall']);
  // The same input goes through now, because the name it replaces is the one the user has been
  // shown.
  expect(await open.editor.save()).toBe('saved');
});

it('changes nothing that an approval has locked since the user began to type, and all else', async () => {
  const specifications = app.get(SpecificationService);
  // The lock arrives in the local row only, after the name was typed.
  await specifications.upsertLocalP({ uuid: 'hall', approval_status_id: ApprovalStatus.APPROVED });
  open.editor.change('total_paint_value', 500);
  expect(await open.editor.save()).toBe('refused');
  expect([...open.editor.overtaken()]).toEqual(['name']);
  // The refusal covers the whole save. The paint value is not locked, yet it is not written either
  // as long as the name stands in the way.
  expect(await specifications.findOneLocalP({ uuid: 'hall' })).toMatchObject({ name: 'Town hall', total_paint_value: 0 }); // prettier-ignore

  open.editor.change('name', 'Town hall');
  // With the name back at its stored value only the paint value is left to write, and the lock
  // does not stop that.
  expect(await open.editor.save()).toBe('saved');
  expect(await specifications.findOneLocalP({ uuid: 'hall' })).toMatchObject({ total_paint_value: 500 });
});

// The expected values are the result of settleInput, the stored name and whether input is left. An
// answer of true saves, false drops the input, and undefined, where the user decided neither,
// keeps it and reports false so that the report does not go ahead.
it.each([
  ['saved', true, [true, 'Old town hall', false]],
  ['given up', false, [true, 'Town hall', false]],
  ['typed on', undefined, [false, 'Town hall', true]],
])('asks before a report what is typed and not saved: it is %s', async (_, answer, expected) => {
  askEither.mockResolvedValue(answer);
  expect([await open.settleInput(), open.specification()?.name, open.editor.isChanged()]).toEqual(expected);
});

// In both cases the input is dropped, as there is no row left to save it to. The screen is left
// only while the address still lies under that of the specification; from the settings a step back
// would take the user off a screen he opened himself.
it.each([
  ['leaves a specification that was deleted there', `${ADDRESS}/sections`, 1],
  ['stays on the screen that was opened over it', '/settings', 0],
])('%s', async (_, address, times) => {
  app.get(FakeRouter).url = address;
  backend.data.remove('specifications', 'hall');
  expect(await open.editor.save()).toBe('refused');
  expect(open.editor.isChanged()).toBe(false);
  // Gives a navigation that starts just after the save a turn to run before the calls are counted.
  await Promise.resolve();
  expect(navigateBack).toHaveBeenCalledTimes(times);
});

it('is scored from the moment at which its types say so, also where its building parts were chosen before', async () => {
  const [parts, scores] = [app.get(SpecificationBuildingPartService), app.get(SpecificationNen2767ScoreService)];
  // Parts 1 and 2 share base 10 and part 3 has base 20, so three chosen parts lead to two scores.
  const catalogue = [1, 2, 3].map((id) => ({ id, name: `Part ${id}`, base_id: id === 3 ? 20 : 10 }));
  await keepHere(app, 'building_parts', catalogue);
  for (const part of catalogue) await parts.selectBuildingPart(open.specification()!, part as BuildingPart);
  // Choosing parts alone creates no score as long as the types do not ask for it.
  expect(await scores.findLocalP()).toEqual([]);
  // The types are stored as a JSON text that holds a list of ids, not as an array.
  open.editor.change('type_ids', '["2300002"]');
  expect(await open.editor.save()).toBe('saved');
  const bases = async () => (await scores.findLocalP()).map(({ base_id }) => base_id).sort();
  // The scores may appear only after the save has returned, hence the repeated look.
  await vi.waitFor(async () => expect(await bases()).toEqual([10, 20]));
});

// The request is set anew before each step. Asking whether the specification is current leaves it
// at 1, while asking whether the content may change sets it to 0. The first save writes the
// pending name and takes the request back; the second has nothing left to write and leaves it at
// 1.
it('takes the request for approval back before a change, and with nothing else', async () => {
  const request = async () => (await app.get(SpecificationService).findOneLocalP({ uuid: 'hall' }))!.request_approval;
  // Sets the request directly in the local row, past the editor.
  const ask = () => app.get(SpecificationService).upsertLocalP({ uuid: 'hall', ...REQUEST_APPROVAL });
  await ask();
  await open.editor.refresh();
  expect([await open.isCurrent(), await request()]).toEqual([true, 1]);
  expect([await open.mayChangeContent(), await request()]).toEqual([true, 0]);
  await ask();
  expect([await open.editor.save(), await request()]).toEqual(['saved', 0]);
  await ask();
  expect([await open.editor.save(), await request()]).toEqual(['saved', 1]);
});
