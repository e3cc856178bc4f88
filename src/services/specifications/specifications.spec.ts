/*
 * Runs the services of specifications and of what hangs on them against a simulated back end, with
 * one or more simulated devices logged in to it. Tests put rows on the back end or straight into a
 * device's tables, let the services write, push and synchronise, and then compare both sides. Lost
 * answers, refusals and a clock moved by hand bring about the situations in which devices
 * disagree. The back end, the list of devices and the first device's services are shared variables
 * that are made anew before each test, so no test builds on another.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import type { ReadyUser } from '../../../dev-server/ready-users';
import { Device } from '../../../testing/device';
import { keepHere, localTable, SENT } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { CustomToastService } from '../../core/custom-toast.service';
import { UtilityService } from '../../core/utility.service';
import { ApprovalStatus, ApprovalStepStatus } from '../../database/entities/approvals/approval';
import type { BuildingPart } from '../../database/entities/specifications/building-part';
import type { Specification } from '../../database/entities/specifications/specification';
import { Files } from '../../platform/files';
import { LateChanges } from '../approvals/late-changes.service';
import { modelType } from '../system/model-type';
import { SpecificationApprovals } from './specification-approvals.service';
import { SpecificationBuildingPartService } from './specification-building-part.service';
import { SPECIFICATION_JOINS } from './specification-joins';
import { SpecificationNen2767ScoreService } from './specification-nen2767-score.service';
import { SpecificationNenScoreCardService } from './specification-nen-score-card.service';
import { SpecificationPhotoService } from './specification-photo.service';
import { SpecificationSectionService } from './specification-section.service';
import { SpecificationSurfaceService } from './specification-surface.service';
import { SpecificationService } from './specification.service';
import { SurfaceSavingService } from './surface-saving.service';

/**
 * The id of the user that `logIn` takes by default. Rows with another owner, such as 1004, belong
 * to a colleague.
 */
const USER = 1018;
const HALL = '7b0c3a52-8f0e-4d5b-9c1a-2f6d3e4b5a69';
/**
 * With these values a row passes the window that SpecificationService asks the back end for. Tests
 * override single values to take a row out of it, for example `is_open: 0`.
 */
const OWN = { owner_id: USER, is_open: 1, version: 2, approval_status_id: ApprovalStatus.OPEN };

let backend: Backend;
let devices: Device[];
let app: Injector;
let specifications: SpecificationService;
let toasts: string[];

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  // The order counts: `logIn` connects a device to `backend` and adds it to `devices`, so both
  // have to be new before it is called.
  backend = createBackend({ empty: true });
  devices = [];
  app = await logIn();
  specifications = app.get(SpecificationService);
  toasts = [];
  // Collects what the user is told. Messages that begin with 'message.info' are left out;
  // 'specifications.message.info.noConnection' begins differently and is collected.
  app
    .get(CustomToastService)
    .activeToasts$.subscribe(({ message }) => message.startsWith('message.info') || toasts.push(message));
});
// Ends the devices that a test has logged in itself as well, since `logIn` lists each of them.
afterEach(() => Promise.all(devices.map((device) => device.end())));

/**
 * Each call makes one more device on the same back end, by default for the same user. The first is
 * that of `app`, so `devices[0]` is the one to take offline.
 */
function logIn(username: ReadyUser = 'specifier.quorvane'): Promise<Injector> {
  const device = new Device(backend);
  devices.push(device);
  return device.logIn(username);
}

/**
 * Writes straight to the back end, so a device knows nothing of the row until it reads or
 * synchronises. The stored row is returned, and tests take its id or uuid from it.
 */
const there = (table: string, values: object) => backend.data.insert(table, record(table, values));
/**
 * Sorted, so that a comparison does not depend on the order in which the table returns its rows.
 */
const uuidsOf = async (table: string) => (await localTable(app, table).find({})).map((row) => Reflect.get(row, 'uuid')).sort(); // prettier-ignore

/** A specification on both sides with something of everything that hangs on it; the photo has a file. */
async function wholeSpecification(values: object = {}): Promise<Specification> {
  const { id, uuid } = there('specifications', { uuid: 'specification', ...OWN, ...values });
  // The specification itself arrives by synchronisation, while its parts are laid straight into
  // the device's tables. A test that needs them on the back end as well has to insert them there.
  await specifications.synchronizeP();
  await app.get(Files).writeText('wall.jpg', 'a wall');
  await keepHere(app, 'specification_building_part', [{ uuid: 'part', id: 1, specification_id: id }]);
  // Surfaces hang on their part by uuid, whereas parts, sections and scores hang on the
  // specification by its number. Both kinds of link have to be followed when the specification
  // goes.
  await keepHere(app, 'specification_surfaces', [{ uuid: 'surface', id: 1, specification_building_part_uuid: 'part' }]);
  const surface = { id: 1, specification_surface_uuid: 'surface' };
  await keepHere(app, 'specification_surface_pre_treatment', [{ uuid: 'pre-treatment', ...surface }]);
  // Saved through the table and not with `keepHere`, so it counts as not sent yet. The test of
  // completed specifications relies on it: this one row is what holds the specification back at
  // first.
  await localTable(app, 'specification_surface_filters').save([{ uuid: 'filter', ...surface }]);
  await keepHere(app, 'specification_section', [{ uuid: 'section', id: 1, specification_id: id }]);
  await keepHere(app, 'specification_nen2767_scores', [{ uuid: 'score', id: 1, specification_id: id }]);
  await keepHere(app, 'specification_nen_score_cards', [{ uuid: 'card', id: 1, specification_nen2767_score_uuid: 'score' }]); // prettier-ignore
  await keepHere(app, 'attachments', [
    { uuid: 'photo', id: 1, related_model_uuid: 'surface', type_id: 220042, file_path: 'wall.jpg' },
    { uuid: 'logo', id: 2, related_model_uuid: uuid, type_id: 220066 },
    { uuid: 'report', id: 3, specification_id: id, type_id: 220040 },
    { uuid: 'other', id: 4, related_model_uuid: 'visit', type_id: 220053 },
  ]);
  // Read back from the device, so that tests get an instance of the class with the values that the
  // device has, including the id from the back end.
  return (await specifications.findOneLocalP({ uuid }))!;
}

/**
 * Attachments are not in this list, because one of them belongs to a visit and has to outlive the
 * specification.
 */
const TABLES = [
  ...['specifications', 'specification_building_part', 'specification_section', 'specification_surfaces'],
  ...['specification_surface_pre_treatment', 'specification_surface_filters', 'specification_nen2767_scores'],
  'specification_nen_score_cards',
];

it("brings the user's own open specifications, and removes what was closed or handed over", async () => {
  // Of these five rows two fit the window. Each of the others breaks exactly one condition: it is
  // closed, has version 1 or belongs to 1004. No version at all is accepted.
  there('specifications', { uuid: 'mine', ...OWN });
  there('specifications', { uuid: 'without version', ...OWN, version: null });
  there('specifications', { uuid: 'closed', ...OWN, is_open: 0 });
  there('specifications', { uuid: 'first version', ...OWN, version: 1 });
  there('specifications', { uuid: 'of a colleague', ...OWN, owner_id: 1004 });
  await specifications.synchronizeP();
  expect(await uuidsOf('specifications')).toEqual(['mine', 'without version']);

  // Both rows now fall outside the window, so an ordinary synchronisation does not get them and
  // leaves what is here as it was. Only the run from the initial date finds that they no longer
  // belong on the device.
  backend.data.change('specifications', 'mine', { owner_id: 1004 });
  backend.data.change('specifications', 'without version', { is_open: 0 });
  await specifications.synchronizeP();
  expect(await uuidsOf('specifications')).toEqual(['mine', 'without version']);
  await specifications.synchronizeFromInitialDate();
  expect(await uuidsOf('specifications')).toEqual([]);
});

// Numbers leave as texts, and null leaves as an empty list, which clears the types. '1 and 2' is
// no list, so `toRemote` drops the field and the back end keeps its value.
it.each([
  [
    [2300001, 2300002],
    ['2300001', '2300002'],
  ],
  [null, []],
  ['1 and 2', ['2300001']],
])('sends the types %j as %j', async (type_ids, sent) => {
  // The value to start from matters: it makes a field that was not sent, which leaves '2300001',
  // different from one that was sent empty.
  there('specifications', { uuid: 'mine', ...OWN, type_ids: ['2300001'] });
  await specifications.synchronizeP();
  await specifications.upsertLocalP({ uuid: 'mine', type_ids });
  await specifications.pushAll();
  expect(backend.data.row('specifications', 'mine')!['type_ids']).toEqual(sent);
  // The row counts as sent even when its types were held back. Otherwise it would wait for ever
  // and be sent with each push.
  expect(await specifications.unsentUuids()).toEqual([]);
});

describe('a specification with all that hangs on it', () => {
  it('leaves the device once it is completed and nothing of it waits to be sent', async () => {
    await wholeSpecification();
    await specifications.upsertLocalP({ uuid: 'specification', is_open: 0 });
    // Sends the specification, but the surface filter still waits, and
    // `deleteClosedSpecifications` skips a specification as long as something of it does.
    await specifications.pushAll();
    await specifications.deleteClosedSpecifications();
    expect(await uuidsOf('specifications')).toEqual(['specification']);

    // Exchanges what is waiting: the filter goes and a changed section takes its place. So the
    // specification is held back by the section alone, and sending that one is enough to release
    // everything.
    await app.get(SpecificationSectionService).upsertLocalP({ uuid: 'section', name: 'Doors' });
    await localTable(app, 'specification_surface_filters').remove(['filter']);
    await specifications.deleteClosedSpecifications();
    expect(await uuidsOf('specifications')).toEqual(['specification']);

    await app.get(SpecificationSectionService).pushAll();
    await specifications.deleteClosedSpecifications();
    // The second argument names the table in the message when the comparison fails.
    for (const table of TABLES) expect(await uuidsOf(table), table).toEqual([]);
    // The photo hangs on the surface, the logo on the specification's uuid and the report on its
    // id, and all three go. 'other' refers to a visit and stays.
    expect(await uuidsOf('attachments')).toEqual(['other']);
    expect(await app.get(Files).exists('wall.jpg')).toBe(false);
  });

  it('loses a building part with its surfaces, first here, then on the back end', async () => {
    await wholeSpecification();
    // Gives the back end the same uuids that the device has, so that the deletions sent later have
    // something to delete there.
    for (const [table, uuid] of [['specification_building_part', 'part'], ['specification_surfaces', 'surface'], ['specification_surface_pre_treatment', 'pre-treatment']]) there(table, { uuid }); // prettier-ignore
    there('attachments', { uuid: 'photo', type_id: 220042 });
    // Another device has sent it since.
    there('specification_surfaces', { uuid: 'unknown here', specification_building_part_uuid: 'part' });
    const parts = app.get(SpecificationBuildingPartService);
    await parts.deleteP((await parts.findOneLocalP({ uuid: 'part' }))!);
    // The filter's row is gone at once. The surfaces are asked for with `deleted_at: null`, as a
    // row that is only marked still has a deletion to send.
    expect(await uuidsOf('specification_surface_filters')).toEqual([]);
    expect(await localTable(app, 'specification_surfaces').find({ deleted_at: null })).toEqual([]);
    // The file outlasts the deletion on the device and goes only after the back end has taken part
    // in it, as the last line of this test shows.
    expect(await app.get(Files).exists('wall.jpg')).toBe(true);

    // Stops the first push at the photo. The building part is still on the back end afterwards,
    // which shows that it goes after what hangs on it: a second push can then finish the work.
    backend.faults.add({ kind: 500, match: 'DELETE attachments', times: 1 });
    await expect(parts.push('part')).rejects.toMatchObject({ status: 500 });
    expect(backend.data.rows('specification_building_part')).toHaveLength(1);
    await parts.push('part');
    for (const table of [
      'specification_building_part',
      'specification_surfaces',
      'specification_surface_pre_treatment',
    ]) {
      // Compares back end and device in one go. The surface that only the back end knew has to be
      // gone as well, though this device could not name it.
      expect([backend.data.rows(table), await uuidsOf(table)], table).toEqual([[], []]);
    }
    expect(backend.data.rows('attachments')).toEqual([]);
    // What hangs on the specification or on a visit is untouched, because only the building part
    // was removed.
    expect(await uuidsOf('attachments')).toEqual(['logo', 'other', 'report']);
    expect(await app.get(Files).exists('wall.jpg')).toBe(false);
  });
});

it('asks for no parts of a specification whose id never arrived: they would be those of others', async () => {
  await localTable(app, 'specifications').save([record('specifications', { uuid: 'mine', ...OWN })]);
  // The back end carries out the request, but its answer does not arrive. So the row exists there,
  // while the device still has no id for it and takes the push as failed.
  backend.faults.add({ kind: 'answer-lost', match: 'PATCH', times: 1 });
  await expect(specifications.push('mine')).rejects.toThrow();
  await specifications.deleteP((await specifications.findOneLocalP({ uuid: 'mine' }))!);
  // Watched only from here, so that the request of the failed push does not count.
  const asked = vi.spyOn(backend, 'fetch');
  await specifications.push('mine');
  // A single DELETE and no query before it: without an id there is no number by which the parts of
  // this specification could be told from others.
  expect(asked.mock.calls.map(([{ method }]) => method)).toEqual(['DELETE']);
  expect(backend.data.rows('specifications')).toEqual([]);
});

// Each line has a service and three changes of different fields: the first is made on the phone,
// the second on the tablet, and the third on the tablet after its answer was lost.
it.each([
  [SpecificationService, { name: 'East' }, { maintenance_start_year: 2030 }, { type_ids: ['2300003'] }],
  [SpecificationSectionService, { name: 'Wash' }, { description: '<p>Rinse.</p>' }, { weight: 7 }],
  [SpecificationSurfaceService, { name: 'Gate' }, { warranty: 4 }, { comments: 'Rusty' }],
  [SpecificationNen2767ScoreService, { conclusion: 'Rot' }, { minor: 3 }, { major: 1 }],
])('keeps what two devices write into one row, also after a lost answer (%o)', async (type, first, second, third) => {
  const both = [app, await logIn()];
  // The cast lets four services pass as one type. Only methods that they have in common may be
  // called on them here.
  const [phone, tablet] = both.map((on) => on.get<SpecificationService>(type as never));
  const table = phone.getTableName();
  // For the other tables the condition is false, and spreading false adds nothing.
  const row = there(table, { uuid: 'row', ...(table === 'specifications' && OWN) });
  // Both devices start with the same row, marked as sent, so only what is written afterwards waits
  // on them.
  for (const on of both) await keepHere(on, table, [{ ...row, ...SENT }]);
  const write = (on: typeof phone, values: object) => on.upsertLocalP({ uuid: 'row', ...values });

  await write(phone, first);
  await phone.push('row');
  backend.clock.move(60);
  await write(tablet, second);
  // The tablet's second change reaches the back end without the tablet knowing. Its next push
  // therefore has to carry the second and the third change, and must not take its own earlier
  // write for a conflict.
  backend.faults.add({ kind: 'answer-lost', match: 'PATCH', times: 1 });
  await expect(tablet.push('row')).rejects.toThrow();
  await write(tablet, third);
  await tablet.push('row');
  expect(backend.data.row(table, 'row')).toMatchObject({ ...first, ...second, ...third });
  // The tablet has never been given the phone's value directly. It must have come from the back
  // end in the course of the pushes.
  expect(await tablet.findOneLocalP({ uuid: 'row' })).toMatchObject({ ...first, ...second });
  expect(await tablet.unsentUuids()).toEqual([]);
});

describe('a surface on phone and tablet', () => {
  let phone: SpecificationSurfaceService;
  let tablet: SpecificationSurfaceService;
  // A function, so that each call reads the row as it is at that moment.
  const surface = () => backend.data.row('specification_surfaces', 'row');
  // Both devices hold the row as already sent. What a test writes is then the only thing that
  // waits.
  beforeEach(async () => {
    const row = there('specification_surfaces', { uuid: 'row' });
    const both = [app, await logIn()];
    for (const on of both) await keepHere(on, 'specification_surfaces', [{ ...row, ...SENT }]);
    [phone, tablet] = both.map((on) => on.get(SpecificationSurfaceService));
  });

  it('keeps what waits on one of them while it reads what the other has written since', async () => {
    await tablet.upsertLocalP({ uuid: 'row', comments: 'Rusty' });
    backend.clock.move(60);
    await phone.upsertLocalP({ uuid: 'row', warranty: 4 });
    await phone.push('row');
    // Reading again must join two states: 'Rusty' is still unsent here and stays, while the
    // warranty of 4 is taken from the back end. Taking over the whole row would lose the comment.
    await tablet.readAgain(['row']);
    expect(await tablet.findOneLocalP({ uuid: 'row' })).toMatchObject({ comments: 'Rusty', warranty: 4 });
    await tablet.push('row');
    expect(surface()).toMatchObject({ comments: 'Rusty', warranty: 4 });
  });

  it('sends only once what was written before a push, though its user writes on meanwhile', async () => {
    const { fetch } = backend;
    // Writes the warranty while the PATCH is on its way, when its contents are already fixed. The
    // finished push may then mark only name and comments as sent, and the warranty has to go on
    // waiting.
    backend.fetch = async (request) => {
      if (request.method === 'PATCH') await phone.upsertLocalP({ uuid: 'row', warranty: 4 });
      return fetch(request);
    };
    await phone.upsertLocalP({ uuid: 'row', name: 'Gate', comments: 'Rusty' });
    await phone.push('row');
    // Put back before the tablet pushes, or its PATCH would make the phone write once more.
    backend.fetch = fetch;
    backend.clock.move(60);
    await tablet.upsertLocalP({ uuid: 'row', name: 'Door' });
    await tablet.push('row');
    // Only the warranty may leave now. If the phone sent its name again, 'Gate' would replace the
    // tablet's later 'Door'.
    await phone.push('row');
    expect(surface()).toMatchObject({ name: 'Door', comments: 'Rusty', warranty: 4 });
  });

  it('sends all of one that was removed and is saved once more', async () => {
    await phone.upsertLocalP({ uuid: 'row', name: 'Gate' });
    await phone.push('row');
    // Kept in memory, as a page that shows the surface would have it. After the deletion this
    // object is the only source of the name here.
    const shown = (await phone.findOneLocalP({ uuid: 'row' }))!;
    await phone.deleteLocalP(shown);
    // Only the comment is new, but the row has to be sent with all its values, not just with the
    // difference to what was sent before the deletion.
    await phone.upsertLocalP(Object.assign(shown, { comments: 'Rusty' }));
    await phone.push('row');
    expect(surface()).toMatchObject({ name: 'Gate', comments: 'Rusty' });
  });
});

describe('before a change, the back end is asked', () => {
  const MESSAGE = 'specifications.message.info';
  // `act` changes the situation once the specification is on the device, `told` lists the messages
  // expected, and `name` is the name that the device should have afterwards.
  it.each([
    { when: 'nothing is newer there', outdated: false, told: [] },
    {
      when: 'offline',
      outdated: true,
      told: [`${MESSAGE}.noConnection`],
      act: () => (devices[0].network.online = false),
    },
    {
      when: 'it fails',
      outdated: true,
      told: [],
      // Any error but a lost connection goes to `handleError`. The change is refused as well, but
      // without one of the messages from `refuse`, so `told` is empty.
      act: () => backend.faults.add({ kind: 500, match: 'specifications' }),
    },
    {
      when: 'a colleague was faster',
      outdated: true,
      told: [`${MESSAGE}.outdatedLocalData`],
      name: 'His name',
      // The clock moves first, because `checkIfOutdated` compares the two dates as texts and asks
      // for a greater one. With equal dates the colleague's name would not count as newer.
      act: () => {
        backend.clock.move(5);
        backend.data.change('specifications', 'specification', { name: 'His name' });
      },
    },
    {
      when: 'it was deleted there',
      outdated: true,
      told: [`${MESSAGE}.specificationNotFound`],
      name: undefined,
      // The back end has no such row, so `checkIfOutdated` first removes it here and then tells
      // that it was not found.
      act: () => backend.data.remove('specifications', 'specification'),
    },
  ])('$when', async ({ outdated, told, act, ...after }) => {
    const specification = await wholeSpecification({ name: 'Town hall' });
    act?.();
    expect(await specifications.checkIfOutdated(specification)).toBe(outdated);
    // Tells a line without `name`, where 'Town hall' stays, from one with `name: undefined`, where
    // the row itself has to be gone. A plain `??` would treat the two alike.
    const name = 'name' in after ? after.name : 'Town hall';
    expect((await specifications.findOneLocalP({ uuid: 'specification' }))?.name).toBe(name);
    // Waited for, because `checkIfOutdated` does not wait for its message to appear before it
    // returns.
    await vi.waitFor(() => expect(toasts).toEqual(told));
  });
});

it('tells of decisions with the reason of the latest rejection, whatever becomes of the others', async () => {
  const waiting = { ...OWN, approval_status_id: ApprovalStatus.IN_APPROVAL };
  // One specification for each outcome, named after it. All of them start in approval and are
  // brought to the device before the back end changes.
  for (const uuid of ['a gone', 'b failing', 'c rejected', 'd approved', 'e waiting']) there('specifications', { uuid, ...waiting }); // prettier-ignore
  await specifications.synchronizeP();
  backend.data.remove('specifications', 'a gone');
  // The uuid stands encoded in the address, so its space has to be written as %20 for the rule to
  // match.
  backend.faults.add({ kind: 500, match: 'b%20failing' });
  const rejected = backend.data.row('specifications', 'c rejected')!;
  // The clock moves before each rejection, which makes 'no photo' the later of the two and the
  // reason that must be shown.
  for (const comment of ['too dear', 'no photo']) {
    backend.clock.move(60);
    there('approvals', {
      approvable_type: modelType('Specification'),
      approvable_id: rejected.id,
      status_id: ApprovalStepStatus.REJECTED,
      comment,
    });
  }
  backend.data.change('specifications', 'c rejected', { approval_status_id: ApprovalStatus.REJECTED });
  backend.data.change('specifications', 'd approved', { approval_status_id: ApprovalStatus.APPROVED });
  const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');

  await app.get(SpecificationApprovals).updateInApprovalSpecifications();
  const states = (await specifications.findLocalP()).map((row) => [row.uuid, row.approval_status_id]);
  // 'a gone' has left the device. 'b failing' keeps its old state because its request failed, and
  // the ones after it are handled all the same.
  expect(Object.fromEntries(states)).toEqual({
    'b failing': ApprovalStatus.IN_APPROVAL,
    'c rejected': ApprovalStatus.REJECTED,
    'd approved': ApprovalStatus.APPROVED,
    'e waiting': ApprovalStatus.IN_APPROVAL,
  });
  // Two messages in all: neither the deleted, the failing nor the waiting one is reported. Only
  // the last piece of each key is compared, so '….specificationApproved' becomes
  // 'specificationApproved'.
  expect(told.mock.calls.map(([{ key, parameters }]) => [key.split('.').at(-1), parameters])).toEqual([
    ['specificationRejected', { id: rejected.id, accountName: null, approvalRejection: 'no photo' }],
    ['specificationApproved', { id: backend.data.row('specifications', 'd approved')!.id }],
  ]);
});

it('reads a specification once with what it refers to, and the newest of two photos', async () => {
  const { id } = await wholeSpecification({ project_id: 7, system_set_id: 2 });
  await keepHere(app, 'projects', [{ id: 7, name: 'Town hall', country_id: 152 }]);
  // Two photos of the same type on one specification. A plain join would return the specification
  // once for each of them.
  await keepHere(app, 'attachments', [
    { id: 8, type_id: 220041, related_model_uuid: 'specification', file_path: 'old.jpg', created_at: '2024-06-01 10:00:00' }, // prettier-ignore
    { id: 9, type_id: 220041, related_model_uuid: 'specification', file_path: 'new.jpg' },
  ]);
  const found = await specifications.findLocalP({ id }, SPECIFICATION_JOINS);
  const joined = { project_name: 'Town hall', photo_file_path: 'new.jpg', customer_logo_uuid: 'logo' };
  // Matching against a list also checks its length, so a second row for 'old.jpg' would fail here.
  // The logo is the one that `wholeSpecification` has added.
  expect(found).toMatchObject([{ uuid: 'specification', ...joined }]);
});

describe('choosing building parts', () => {
  const WOOD = 2310001;
  // Only the two fields that these tests need. Parts 11 and 12 made with it share one base and
  // therefore one score.
  const part = (id: number) => ({ id, base_id: WOOD }) as BuildingPart;

  it('gives parts of one base one score, and takes a removed part back', async () => {
    // The tests here that look for a score after choosing a part give the specification this type.
    const specification = await wholeSpecification({ type_ids: [2300002] });
    const parts = app.get(SpecificationBuildingPartService);
    // All three choices run at the same time, 11 twice. The calls must not each find nothing and
    // add a row: the two for 11 share one choice, and all three share one score.
    const [first, same] = await Promise.all(
      [11, 11, 12].map((id) => parts.selectBuildingPart(specification, part(id))),
    );
    expect(same.uuid).toBe(first.uuid);
    const scores = app.get(SpecificationNen2767ScoreService);
    expect(await scores.findLocalP({ base_id: WOOD })).toMatchObject([
      { specification_id: specification.id, minor: 0 },
    ]);

    await parts.push(first.uuid);
    // The deletion is not pushed before the part is chosen again, so the same row can be taken
    // back with its uuid and without its deletion date.
    await parts.deleteP(first);
    expect(await parts.selectBuildingPart(specification, part(11))).toMatchObject({
      uuid: first.uuid,
      deleted_at: null,
    });
    expect(first.owner_id).toBe(USER);
  });

  it('keeps one that was chosen again, with its surfaces, when its deletion had arrived without an answer', async () => {
    const specification = await wholeSpecification();
    const [parts, surfaces] = [app.get(SpecificationBuildingPartService), app.get(SpecificationSurfaceService)];
    const { uuid } = await parts.selectBuildingPart(specification, part(11));
    await parts.push(uuid);
    await parts.deleteP((await parts.findOneLocalP({ uuid }))!);
    // The back end deletes the part, but the device does not hear of it and still has the deletion
    // waiting when the part is chosen again.
    backend.faults.add({ kind: 'answer-lost', match: 'DELETE', times: 1 });
    await expect(parts.push(uuid)).rejects.toThrow();

    const again = await parts.selectBuildingPart(specification, part(11));
    await surfaces.upsertLocalP({ specification_building_part_uuid: again.uuid, name: 'Front' });
    // The waiting deletion and the new choice meet in this run. The new choice must survive it on
    // both sides, and its surface must not go with the old part.
    await parts.pushAll();
    const chosen = (rows: readonly object[]) => rows.map((row) => Reflect.get(row, 'uuid') as string);
    const own = { specification_id: specification.id, building_part_id: 11 };
    expect(chosen(await parts.findLocalP(own))).toEqual([again.uuid]);
    expect(chosen(backend.data.rows('specification_building_part'))).toContain(again.uuid);
    expect(await surfaces.findLocalP({ specification_building_part_uuid: again.uuid })).toHaveLength(1);
  });

  it('tells whose changed surfaces were lost when another device removed the part and chose it again', async () => {
    const specification = await wholeSpecification();
    await keepHere(app, 'building_parts', [{ id: 11, name: 'Doors' }]);
    const [parts, surfaces] = [app.get(SpecificationBuildingPartService), app.get(SpecificationSurfaceService)];
    const { uuid } = await parts.selectBuildingPart(specification, part(11));
    await parts.push(uuid);
    await surfaces.upsertLocalP({ uuid: 'front', specification_building_part_uuid: uuid, name: 'Front' });
    await surfaces.push('front');
    // Left unsent on purpose: only a change that the back end does not have can be lost, and the
    // message has to name it by this newer name.
    await surfaces.upsertLocalP({ uuid: 'front', name: 'South front' });

    // Does what another device would have done: the surface and its part go, and the same
    // catalogue part is chosen under a new uuid.
    backend.data.remove('specification_surfaces', 'front');
    backend.data.remove('specification_building_part', uuid);
    there('specification_building_part', { uuid: 'again', specification_id: specification.id, building_part_id: 11 });
    const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
    await parts.synchronizeP();
    const records = expect.stringContaining('Doors (South front)') as string;
    // The catalogue's name of the part, then the changed surface in brackets. There is exactly one
    // message, and it stays until the user closes it.
    expect(told.mock.calls).toMatchObject([[{ stays: true, parameters: { records } }]]);
    expect((await parts.findLocalP({ building_part_id: 11 })).map((row) => row.uuid)).toEqual(['again']);
  });

  it('is one choice, with all that hangs on it, when two devices make it before they synchronise', async () => {
    const specification = await wholeSpecification({ uuid: HALL, type_ids: [2300002] });
    const phone = await logIn();
    await phone.get(SpecificationService).synchronizeP();
    const both = [phone, app];
    for (const [place, on] of both.entries()) {
      // Neither device has sent anything yet, so each makes the choice by itself. The phone is
      // place 0 and gets 'Side 0' with warranty 0, `app` gets 'Side 1' with warranty 1.
      const { uuid } = await on.get(SpecificationBuildingPartService).selectBuildingPart(specification, part(11));
      const surface = { specification_building_part_uuid: uuid, name: `Side ${place}`, warranty: place };
      await on.get(SpecificationSurfaceService).upsertLocalP(surface);
    }
    for (const [on, score] of [
      [phone, { minor: 4, conclusion: 'Rot' }],
      [app, { minor: 2, major: 1, conclusion: 'Dirt' }],
    ] as const) {
      // prettier-ignore
      const service = on.get(SpecificationNen2767ScoreService);
      // Choosing the part has already made a score for its base. The device fills in that one
      // instead of adding another.
      const [{ uuid }] = await service.findLocalP({ base_id: WOOD });
      await service.upsertLocalP({ uuid, ...score });
    }
    // Everything leaves before either has heard of the other: from one device by jobs, later from the other in a run.
    await phone.get(SpecificationBuildingPartService).pushAll();
    await phone.get(SpecificationNen2767ScoreService).pushAll();
    await phone.get(SpecificationSurfaceService).pushAll();
    backend.clock.move(60);
    await app.get(SpecificationBuildingPartService).synchronizeP();
    await app.get(SpecificationNen2767ScoreService).synchronizeP();
    await app.get(SpecificationSurfaceService).synchronizeP();
    // Two choices have become one row. In the score the larger numbers remain, minor 4 out of 4
    // and 2 and major 1, and both conclusions stand below each other, beginning with the one sent
    // first.
    expect(backend.data.rows('specification_building_part').filter((row) => row['building_part_id'] === 11)).toHaveLength(1); // prettier-ignore
    expect(backend.data.rows('specification_nen2767_scores')).toMatchObject([
      { minor: 4, major: 1, conclusion: 'Rot\nDirt' },
    ]);
    backend.clock.move(60);
    // A further round for both, as the phone sent its rows first and has not yet heard of the
    // other's. Afterwards the two must show the same.
    for (const on of both) {
      const service = on.get(SpecificationSurfaceService);
      await on.get(SpecificationBuildingPartService).synchronizeP();
      await on.get(SpecificationNen2767ScoreService).synchronizeP();
      await service.synchronizeP();
      const scores = await on.get(SpecificationNen2767ScoreService).findLocalP({ base_id: WOOD });
      expect(scores).toMatchObject([{ minor: 4, major: 1, conclusion: 'Rot\nDirt' }]);
      const [chosen, ...others] = await on.get(SpecificationBuildingPartService).findLocalP({ building_part_id: 11 });
      expect(others).toEqual([]);
      const surfaces = await service.findLocalP({ specification_building_part_uuid: chosen.uuid });
      // Surfaces are not joined like the score: both stay, each with its own warranty, under the
      // one part that is left.
      expect(surfaces.map(({ name, warranty }) => `${name}: ${warranty}`).sort()).toEqual(['Side 0: 0', 'Side 1: 1']);
    }
  });

  it('joins no conclusion with its own earlier text, whose answer was lost', async () => {
    const specification = await wholeSpecification({ uuid: HALL, type_ids: [2300002] });
    await app.get(SpecificationBuildingPartService).selectBuildingPart(specification, part(11));
    const scores = app.get(SpecificationNen2767ScoreService);
    const [{ uuid }] = await scores.findLocalP({ base_id: WOOD });
    await scores.upsertLocalP({ uuid, minor: 4, conclusion: 'Rot in the sill' });
    // The back end now has minor 4 and 'Rot in the sill' from this very device, which believes
    // that nothing has arrived.
    backend.faults.add({ kind: 'answer-lost', match: 'PATCH specification-nen2767-scores', times: 1 });
    await expect(scores.push(uuid)).rejects.toThrow();
    await scores.upsertLocalP({ uuid, minor: 2, conclusion: 'Dirt on the sill' });
    await scores.push(uuid);
    // The later values simply replace the earlier ones. Were the row there taken for another
    // device's, the result would be minor 4 with both texts.
    expect(backend.data.rows('specification_nen2767_scores')).toMatchObject([
      { minor: 2, conclusion: 'Dirt on the sill' },
    ]);
  });

  it('can be made again, with surfaces, after another device has taken it back', async () => {
    const specification = await wholeSpecification({ uuid: HALL });
    const parts = app.get(SpecificationBuildingPartService);
    const saving = app.get(SurfaceSavingService);
    await keepHere(app, 'building_parts', [{ id: 11, name: 'Doors' }]);
    // Six rounds of choosing, sending and removing the same part, so that each choice meets the
    // traces of those before it. The name tells which round a surface is from.
    for (const name of ['Front', 'Back', 'Side', 'Tower', 'Porch', 'Roof']) {
      const { uuid } = await parts.selectBuildingPart(specification, part(11));
      await app.get(SpecificationSurfaceService).upsertLocalP({ specification_building_part_uuid: uuid, name });
      await parts.push(uuid);
      const [chosen, ...others] = await parts.findLocalP({ building_part_id: 11 });
      expect([chosen.needsSync(), others]).toEqual([false, []]);
      // Looked up by the uuid that the part has after the push, which can differ from the one it
      // was chosen with. The surface was stored under the earlier one and has to have moved along.
      const own = { specification_building_part_uuid: chosen.uuid };
      const surfaces = app.get(SpecificationSurfaceService);
      expect(await surfaces.findLocalP(own)).toMatchObject([{ name }]);
      if (name === 'Back') {
        // It was being described while its part was sent.
        expect(await parts.getSpecificationBuildingPartByUuid(uuid)).toMatchObject({ uuid: chosen.uuid });
        // Saved with the uuid from before the push, and still expected under the part as it is
        // now, next to 'Back'.
        const surface = { uuid: 'late', specification_building_part_uuid: uuid };
        await saving.save(specification, { surface, preTreatments: [] });
        expect(await surfaces.findLocalP(own)).toHaveLength(2);
      }
      // A row that is not there gives undefined, which is not null, so this checks both that the
      // part exists and that it is not deleted.
      expect(backend.data.row('specification_building_part', chosen.uuid)?.deleted_at).toBeNull();
      // Ends the round with the part removed on both sides. The next choice cannot simply continue
      // with it.
      await parts.deleteP(chosen);
      await parts.push(chosen.uuid);
    }
  });

  it('is one choice on the other device, too, after it was removed and made again', async () => {
    const specification = await wholeSpecification({ uuid: HALL });
    const phone = await logIn();
    await phone.get(SpecificationService).synchronizeP();
    const [own, other] = [app, phone].map((on) => ({
      parts: on.get(SpecificationBuildingPartService),
      surfaces: on.get(SpecificationSurfaceService),
    }));
    // The office had chosen it, under a uuid of its own.
    const { uuid } = await own.parts.upsertLocalP({ specification_id: specification.id, building_part_id: 11 });
    // A surface of the first choice, known to both devices before that choice is removed. It must
    // not turn up under the choice made later.
    const old = await own.surfaces.upsertLocalP({ specification_building_part_uuid: uuid, name: 'Old' });
    await own.parts.pushAll();
    await own.surfaces.pushAll();
    await other.parts.synchronizeP();
    await other.surfaces.synchronizeP();

    await own.parts.deleteP((await own.parts.findOneLocalP({ uuid }))!);
    await own.parts.push(uuid);
    // Same catalogue part, new choice. The other device still knows only the first one and goes on
    // working with its uuid below.
    await own.parts.selectBuildingPart(specification, part(11));
    await own.parts.pushAll();
    backend.clock.move(60);
    // One inner list for each choice of part 11, so [['Front']] says both that there is a single
    // choice and that 'Front' is its only surface.
    const names = async () => {
      const found = await other.surfaces.getSpecificationBuildingPartSurfaces(specification.id!);
      const chosen = found.filter((each) => each.building_part_id === 11);
      return chosen.map(({ surfaces }) => surfaces.map(({ name }) => name));
    };
    // Of the old ones none is left, also where it was changed.
    await other.surfaces.upsertLocalP({ uuid: old.uuid, name: 'Old, with a door' });
    // One is sent before the other device hears of it, one with its synchronisation.
    await other.surfaces.upsertLocalP({ specification_building_part_uuid: uuid, name: 'Front' });
    await phone.get(LateChanges).giveUp('specification_surfaces');
    expect(await names()).toEqual([['Front']]);
    // This one was begun before.
    const surface = { uuid: crypto.randomUUID(), specification_building_part_uuid: uuid, name: 'Gate' };
    // 'Gate' still names the uuid of the removed part. Saving has to bring it to the choice that
    // has taken its place.
    await phone.get(SurfaceSavingService).save(specification, { surface, preTreatments: [] });
    await other.surfaces.pushAll();
    await other.parts.synchronizeP();
    expect(await names()).toEqual([['Front', 'Gate']]);
    // The back end agrees: 'Old' did not come back with the change that the other device had made
    // to it.
    expect(backend.data.rows('specification_surfaces').map(({ name }) => name)).toEqual(['Front', 'Gate']);
  });

  it('is one choice with the surfaces of both devices after each has made it again', async () => {
    const specification = await wholeSpecification({ uuid: HALL });
    const phone = await logIn();
    await phone.get(SpecificationService).synchronizeP();
    // Within this test `there` is the phone's building part service and hides the helper of the
    // same name that inserts rows on the back end.
    const [parts, there] = [app, phone].map((on) => on.get(SpecificationBuildingPartService));
    const { uuid } = await parts.selectBuildingPart(specification, part(11));
    await parts.push(uuid);
    await parts.deleteP((await parts.findOneLocalP({ uuid }))!);
    await parts.push(uuid);

    // This choice is not sent yet. The phone, which has not heard of the first one, makes and
    // sends its own before `app` synchronises.
    const again = await parts.selectBuildingPart(specification, part(11));
    const surfaces = app.get(SpecificationSurfaceService);
    await surfaces.upsertLocalP({ specification_building_part_uuid: again.uuid, name: 'Front' });
    await there.selectBuildingPart(specification, part(11));
    await there.pushAll();
    await parts.synchronizeP();
    await parts.pushAll();
    const chosen = await parts.findLocalP({ building_part_id: 11 });
    // One row is left, under the uuid that the back end has, and nothing of it waits to be sent.
    // 'Front' was stored under `again.uuid` and must be found under the final one.
    expect(chosen.map((row) => [row.uuid, row.needsSync()])).toEqual([[backend.data.rows('specification_building_part')[0].uuid, false]]); // prettier-ignore
    expect(await surfaces.findLocalP({ specification_building_part_uuid: chosen[0].uuid })).toMatchObject([{ name: 'Front' }]); // prettier-ignore
  });

  it('is not told as deleted where it was taken back here while another device made it again', async () => {
    const specification = await wholeSpecification({ uuid: HALL });
    const phone = await logIn();
    await phone.get(SpecificationService).synchronizeP();
    const [parts, there] = [app, phone].map((on) => on.get(SpecificationBuildingPartService));
    const { uuid } = await parts.selectBuildingPart(specification, part(11));
    await parts.push(uuid);
    // The phone learns of the choice, removes it and makes it again, all of it sent. `app` hears
    // nothing of this until its own push.
    await there.synchronizeP();
    await there.deleteP((await there.findOneLocalP({ uuid }))!);
    await there.push(uuid);
    await there.selectBuildingPart(specification, part(11));
    await there.pushAll();

    await parts.deleteP((await parts.findOneLocalP({ uuid }))!);
    await parts.selectBuildingPart(specification, part(11));
    await parts.push(uuid);
    const [{ uuid: again }] = backend.data.rows('specification_building_part');
    // `app` ends with the phone's new choice. It had removed the old one itself, so a message
    // about a deletion would only confuse its user.
    expect([await parts.findLocalP({ building_part_id: 11 }), toasts]).toMatchObject([[{ uuid: again }], []]);

    // Its first uuid comes once more: surfaces must go to this choice, not to the one that was removed.
    await parts.deleteP((await parts.findOneLocalP({ uuid: again }))!);
    await parts.push(again);
    // The choice gets its first uuid back, which had been replaced by `again` in between.
    // `currentUuid` must therefore return it unchanged and not lead on to the replacement.
    const next = await parts.selectBuildingPart(specification, part(11));
    expect([next.uuid, await parts.currentUuid(next.uuid)]).toEqual([uuid, uuid]);
  });

  it('stays the same for all devices when it is refused once, whatever the reason', async () => {
    const specification = await wholeSpecification({ uuid: HALL });
    const parts = app.get(SpecificationBuildingPartService);
    const { uuid } = await parts.selectBuildingPart(specification, part(11));
    // Refuses the first attempt only. The second has to use the same uuid, because another one
    // would no longer match what other devices make for this choice.
    backend.faults.add({ kind: 404, match: 'PATCH specification-building-parts', times: 1 });
    await expect(parts.push(uuid)).rejects.toMatchObject({ status: 404 });
    await parts.push(uuid);
    expect(await parts.findLocalP({ building_part_id: 11 })).toMatchObject([{ uuid }]);
  });

  it('lists them in the order of the catalogue, also those that it has ended or never had', async () => {
    const { id } = await wholeSpecification();
    await keepHere(app, 'building_parts', [
      { id: 1, name: 'Doors', weight: 2 },
      { id: 2, name: 'Gutters', weight: 1 },
      { id: 3, name: 'Ended', weight: 3, deleted_at: '2024-05-01 10:00:00' },
    ]);
    const parts = app.get(SpecificationBuildingPartService);
    // Part 4 is not in the catalogue, and the part from `wholeSpecification` names none. These two
    // are the dashes at the end, after weights 1, 2 and 3. An ended part keeps its name and place.
    await parts.upsertLocalP([1, 2, 3, 4].map((building_part_id) => ({ specification_id: id, building_part_id })));
    const names = (await parts.getSpecificationBuildingParts(id!)).map((row) => row.building_part_name);
    expect(names).toEqual(['Gutters', 'Doors', 'Ended', '–', '–']);
  });
});

it('makes the cards of a score from the catalogue, and stores none by itself', async () => {
  await wholeSpecification();
  const scores = app.get(SpecificationNen2767ScoreService);
  const cards = app.get(SpecificationNenScoreCardService);
  const score = await scores.upsertLocalP({ specification_id: 1, base_id: 5 });
  await keepHere(app, 'nen2767_score_items', [
    { id: 1, base_id: 5, classification_id: 2400003, weight: 2, description: 'Rot' },
    { id: 2, base_id: 5, classification_id: 2400001, weight: 1, description: 'Dirt' },
    { id: 3, base_id: 6, classification_id: 2400001, weight: 1, description: 'Rust' },
  ]);
  // Items of base 5 only, ordered by weight and numbered from 1: 'Dirt' with weight 1 comes before
  // 'Rot' with weight 2, though its id is higher. 'Rust' belongs to base 6 and is not offered.
  const offered = await cards.getSpecificationNenScoreCards(score);
  const expected = [
    { number: 1, description: 'Dirt', nen2767_score_item_classification_id: 2400001 },
    { number: 2, description: 'Rot', nen2767_score_item_classification_id: 2400003 },
  ];
  expect(offered).toMatchObject(expected);
  // 'card' comes from `wholeSpecification`; the two offered ones exist in memory only until they
  // are saved.
  expect(await uuidsOf('specification_nen_score_cards')).toEqual(['card']);

  await cards.upsertLocalP(offered);
  // The cards were stored before their score had an id from the back end. Once the score is sent,
  // that id has to be on its cards, too.
  await scores.push(score.uuid);
  const stored = await cards.getSpecificationNenScoreCards(score);
  const { id } = backend.data.row('specification_nen2767_scores', score.uuid)!;
  expect(stored).toMatchObject(expected.map((card) => ({ ...card, specification_nen2767_score_id: id })));
});

it('lowers no condition that a question has brought which the catalogue no longer has', async () => {
  await wholeSpecification();
  const minor = { id: 1, base_id: 5, classification_id: 2400001, weight: 1 };
  await keepHere(app, 'nen2767_score_items', [minor]);
  there('specification_nen2767_scores', { uuid: 'wood', specification_id: 1, base_id: 5, minor: 5 });
  // Item 1 is in the catalogue and starts at 2; item 99 is not and starts at 5. The 5 in the score
  // comes from the one that the device cannot look up.
  for (const [item, begin_score] of [
    [1, 2],
    [99, 5],
  ]) {
    there('specification_nen_score_cards', { specification_nen2767_score_uuid: 'wood', nen2767_score_item_id: item, begin_score }); // prettier-ignore
  }
  const scores = app.get(SpecificationNen2767ScoreService);
  await scores.readAgain(['wood']);
  // Changes only the text. A score worked out from the known item alone would come to 2 and lower
  // the 5 that is on the back end.
  await scores.upsertLocalP({ uuid: 'wood', conclusion: 'Dirt' });
  await scores.push('wood');
  expect(backend.data.row('specification_nen2767_scores', 'wood')).toMatchObject({ conclusion: 'Dirt', minor: 5 });
});

it('brings pictures without their files, and a replaced one goes with the whole synchronisation', async () => {
  await wholeSpecification();
  const photos = app.get(SpecificationPhotoService);
  const picture = (values: object) => there('attachments', { type_id: 220041, related_model_uuid: 'specification', ...values }); // prettier-ignore
  const { uuid } = picture({});
  // Hangs on a specification that this device does not have, so it must not be among the photos
  // found below.
  picture({ related_model_uuid: 'unknown' });
  picture({ type_id: 220066 });
  await photos.synchronizeP();
  // The row is here, but no path to a file: the picture's data has not been loaded with it.
  expect(await photos.findLocalP({ type_id: 220041 })).toMatchObject([{ uuid, file_path: null }]);

  backend.data.remove('attachments', uuid);
  const next = picture({}).uuid;
  // The run from the initial date removes the photo that is gone from the back end and brings the
  // one that replaced it.
  await photos.synchronizeFromInitialDate();
  expect(await photos.findLocalP({ type_id: 220041 })).toMatchObject([{ uuid: next }]);
});
