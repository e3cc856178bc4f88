/*
 * Sends specifications and their parts from a device to a development back end, and compares what
 * both sides hold afterwards. Before each test a new back end gets one open specification, 'mine',
 * which the device then synchronises, so that its later changes are made to a row known on both
 * sides. A test writes rows on the device, sends them through the sender of their table or as a
 * single entity job, and then reads the back end's tables. Refused uuids, faults and a wrapped
 * fetch stand for what can go wrong between the two.
 */
import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { keepHere, localTable } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { UtilityService } from '../core/utility.service';
import { ApprovalStatus } from '../database/entities/approvals/approval';
import type { BuildingPart } from '../database/entities/specifications/building-part';
import { Nen2767DefectSeverity } from '../database/entities/specifications/nen2767-score-item';
import { QueueJob } from '../database/entities/system/queue-job';
import { RECALL_APPROVAL, REQUEST_APPROVAL, SPECIFICATION } from '../services/approvals/approvables';
import { ApprovalRequests } from '../services/approvals/approval-requests.service';
import { SpecificationBuildingPartService } from '../services/specifications/specification-building-part.service';
import { SpecificationNen2767ScoreService } from '../services/specifications/specification-nen2767-score.service';
import { SpecificationNenScoreCardService } from '../services/specifications/specification-nen-score-card.service';
import { SpecificationSectionService } from '../services/specifications/specification-section.service';
import { SpecificationSurfaceFilterService } from '../services/specifications/specification-surface-filter.service';
import { SpecificationSurfacePreTreatmentService } from '../services/specifications/specification-surface-pre-treatment.service';
import { SpecificationSurfaceService } from '../services/specifications/specification-surface.service';
import { SpecificationService } from '../services/specifications/specification.service';
import { refusedTables } from '../sync/part-failures';
import { RecordSenders } from './record-senders.service';
import { SpecificationCascade } from './specification-cascades.service';
import { SingleEntitySyncService } from './single-entity-sync.service';

const { OPEN, IN_APPROVAL } = ApprovalStatus;
let backend: Backend;
let device: Device;
let app: Injector;
let specifications: SpecificationService;
/**
 * The id that the back end gave to 'mine'. Parts point to their specification by this number, not
 * by its uuid.
 */
let id: number;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('specifier.quorvane');
  const own = { uuid: 'mine', owner_id: 1018, is_open: 1, approval_status_id: OPEN };
  ({ id } = backend.data.insert('specifications', record('specifications', own)));
  specifications = app.get(SpecificationService);
  // Brings 'mine' to the device. The cascade takes for granted that it finds the row here, and so
  // do the tests that read it without a check.
  await specifications.synchronizeP();
});
afterEach(() => device.end());

/**
 * Goes straight to the sender of the table, so nothing that a job does around it happens: owners
 * that are still new are not sent first, and no notice of a job is changed. What push returns or
 * throws reaches the test as it is.
 */
async function send(table: string, uuid: string, options = {}) {
  const sender = await app.get(RecordSenders).find(table);
  return sender!.push(uuid, { options });
}
/**
 * Sorted, so that expectations don't depend on the order in which the rows arrived.
 */
const there = (table: string) => backend.data.rows(table).map(({ uuid }) => uuid).sort(); // prettier-ignore
const status = () => backend.data.row('specifications', 'mine')!['approval_status_id'];

it('names all that was refused of a specification', async () => {
  await app.get(SpecificationSectionService).upsertLocalP({ uuid: 'section', specification_id: id, section_id: 1 });
  await app.get(SpecificationNen2767ScoreService).upsertLocalP({ uuid: 'score', specification_id: id, base_id: 1 });
  // The parts leave along with a specification just where an approval is requested. Without this,
  // push would return after the specification's own row, and neither refusal would happen.
  await specifications.upsertLocalP({ uuid: 'mine', ...REQUEST_APPROVAL });
  backend.refused.add('section').add('score');
  const failure = await send('specifications', 'mine').catch((error: unknown) => error);
  // One error carries both tables, because the failures of the parts are collected and told after
  // the last part was tried.
  expect(refusedTables(failure).sort()).toEqual(['specification_nen2767_scores', 'specification_section']);
});

it('requests an approval once everything is there, and one refused part keeps no other here', async () => {
  const sections = app.get(SpecificationSectionService);
  const section = { specification_id: id, section_id: 1 };
  await sections.upsertLocalP(['refused', 'taken'].map((uuid) => ({ uuid, ...section })));
  await app.get(SpecificationNen2767ScoreService).upsertLocalP({ uuid: 'score', specification_id: id, base_id: 1 });
  // Two levels below the specification: the card is sent as a part of its score, which itself is a
  // part of 'mine'.
  const card = { uuid: 'card', specification_nen2767_score_uuid: 'score', nen2767_score_item_id: 1 };
  await app.get(SpecificationNenScoreCardService).upsertLocalP(card);
  await specifications.upsertLocalP({ uuid: 'mine', ...REQUEST_APPROVAL });

  backend.refused.add('refused');
  // The refusal is thrown after the other parts have left but before the call about the approval,
  // which is why 'taken' and 'card' are there while the status is still open.
  await expect(send('specifications', 'mine')).rejects.toMatchObject({ status: 422 });
  expect(there('specification_section')).toEqual(['taken']);
  expect(there('specification_nen_score_cards')).toEqual(['card']);
  expect(status()).toBe(OPEN);

  backend.refused.clear();
  const sender = await app.get(RecordSenders).find('specifications');
  // The specification is still listed, since the query also finds those that owe a call about
  // their approval. That is how a later run comes back to it.
  expect(await sender!.unsentUuids()).toEqual(['mine']);
  await send('specifications', 'mine');
  expect([there('specification_section'), status()]).toEqual([['refused', 'taken'], IN_APPROVAL]);
  expect(await sender!.unsentUuids()).toEqual([]);

  // A recall sends no parts. It goes from the specification's own push to the call about the
  // approval, and the comment comes from the options of the job.
  await specifications.upsertLocalP({ uuid: 'mine', ...RECALL_APPROVAL });
  await send('specifications', 'mine', { comment: 'A photo is missing' });
  expect(status()).toBe(OPEN);
  expect(backend.data.rows('approvals').at(-1)!['comment']).toBe('A photo is missing');
});

it('sends the surfaces of a building part that another device has chosen and removed before', async () => {
  const uuid = '00000001-0000-4000-8000-000000000001';
  const part = { uuid, specification_id: id, building_part_id: 1 };
  backend.data.insert('specification_building_part', record('specification_building_part', part));
  // The back end has known this uuid and removed its row, and the device now chooses the building
  // part under the same uuid.
  backend.data.remove('specification_building_part', uuid);
  await app.get(SpecificationBuildingPartService).upsertLocalP(part);
  const surface = { uuid: 'surface', specification_building_part_uuid: uuid };
  await app.get(SpecificationSurfaceService).upsertLocalP(surface);
  await specifications.upsertLocalP({ uuid: 'mine', ...REQUEST_APPROVAL });
  // The row may get another uuid while it is sent. The cascade therefore asks for the current one
  // after the push and looks for the surfaces under that. With the old one it could miss 'surface'
  // and request the approval without it.
  await send('specifications', 'mine');
  expect([there('specification_surfaces'), status()]).toEqual([['surface'], IN_APPROVAL]);
});

it('deletes the surfaces of a building part that is chosen again before its removal has left', async () => {
  const parts = app.get(SpecificationBuildingPartService);
  const specification = (await specifications.findOneLocalP({ uuid: 'mine' }))!;
  const { uuid } = await parts.selectBuildingPart(specification, { id: 1 } as BuildingPart);
  await app.get(SpecificationSurfaceService).upsertLocalP({ uuid: 'old', specification_building_part_uuid: uuid });
  await specifications.upsertLocalP({ uuid: 'mine', ...REQUEST_APPROVAL });
  await send('specifications', 'mine');
  expect(there('specification_surfaces')).toEqual(['old']);
  // Neither this deletion nor the new choice is sent by itself. When the job runs, the building
  // part exists again under the same uuid, and the deletion of 'old' is what remains to be told.
  await parts.deleteP((await parts.findOneLocalP({ uuid }))!);
  await parts.selectBuildingPart(specification, { id: 1 } as BuildingPart);
  // The push of the building part says nothing about its surfaces. The cascade looks for those
  // with a deletion date under this uuid and sends them one by one. Without that step 'old' would
  // stay on the back end.
  await send('specification_building_part', uuid);
  expect([there('specification_building_part'), there('specification_surfaces')]).toEqual([[uuid], []]);
});

it('asks for no approval that was taken back while the specification left', async () => {
  await app.get(SpecificationSectionService).upsertLocalP({ uuid: 'section', specification_id: id, section_id: 1 });
  await specifications.upsertLocalP({ uuid: 'mine', ...REQUEST_APPROVAL });
  const { fetch } = backend;
  backend.fetch = async (request) => {
    // The request is taken back while the section is on its way, before the back end gets it. By
    // then push has read the specification with its request still set, so that copy can't tell
    // whether the approval is still wanted. The later step has to go by the stored row.
    if (request.url.includes('specification-sections')) await app.get(ApprovalRequests).takeBack(SPECIFICATION, 'mine');
    return fetch(request);
  };
  await send('specifications', 'mine');
  expect([status(), (await specifications.findOneLocalP({ uuid: 'mine' }))!.request_approval]).toEqual([OPEN, 0]);
});

it('never creates a specification anew that was deleted there', async () => {
  await specifications.upsertLocalP({ uuid: 'mine', name: 'Town hall' });
  // Fails one time, so the first job ends without an answer about the specification, and the new
  // name stays on the device as an unsent change.
  backend.faults.add({ kind: 500, match: 'GET specifications/mine', times: 1 });
  const runJob = () =>
    app.get(SingleEntitySyncService).singleEntitySync({ table: 'specifications', uuid: 'mine' }, new QueueJob());
  await expect(runJob()).rejects.toMatchObject({ status: 500 });
  backend.data.remove('specifications', 'mine');
  // The same change meets a specification that is gone by now. It has to disappear here as well,
  // where sending the name could have created it again.
  await runJob();
  expect([there('specifications'), await specifications.findLocalP({})]).toEqual([[], []]);
});

// In the first case a surface was added to a building part, in the second a pre-treatment to a
// surface. The notice names the first by its building part with its own name in brackets, 'Doors
// (South front)', and the second by its surface, 'Gate'.
it.each([
  {
    table: 'specification_surfaces',
    added: { name: 'South front', specification_building_part_uuid: 'part' },
    gone: { specification_surfaces: 'surface', specification_building_part: 'part' },
    told: '– Doors (South front)',
  },
  {
    table: 'specification_surface_pre_treatment',
    added: { specification_surface_uuid: 'surface' },
    gone: { specification_surfaces: 'surface' },
    told: '– Gate',
  },
])('leaves nothing there of what was added to a row that another device removed: $told', async (each) => {
  const { table, added, gone, told } = each;
  await keepHere(app, 'building_parts', [{ id: 1, name: 'Doors' }]);
  for (const [of, values] of [
    ['specification_building_part', { uuid: 'part', specification_id: id, building_part_id: 1 }],
    ['specification_surfaces', { uuid: 'surface', name: 'Gate', specification_building_part_uuid: 'part' }],
  ] as const) {
    // The row here gets the id from the back end, so both sides mean the same record.
    await keepHere(app, of, [{ ...values, id: backend.data.insert(of, record(of, values)).id }]);
  }
  const notice = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
  const runJob = () => app.get(SingleEntitySyncService).singleEntitySync({ table, uuid: 'new' }, new QueueJob());
  await localTable(app, table).save([record(table, { uuid: 'new', ...added })]);
  // The back end takes the change but its answer never arrives. The job fails although 'new' is
  // there, and the device can't know that.
  backend.faults.add({ kind: 'answer-lost', match: 'PATCH', times: 1 });
  await expect(runJob()).rejects.toThrow();
  expect(there(table)).toContain('new');

  for (const [of, uuid] of Object.entries(gone)) backend.data.remove(of, uuid);
  await runJob();
  expect([there(table), await localTable(app, table).find({})]).toEqual([[], []]);
  const records = expect.stringContaining(told) as string;
  // The outer list has one entry, so a second notice for the same loss would fail the test as
  // well.
  expect(notice.mock.calls).toMatchObject([[{ stays: true, parameters: { records } }]]);
});

it('sends a building part with the score of its base, and nothing of others', async () => {
  // Needed on the device, because the score is found through the base of the building part: part 1
  // has base 5.
  await keepHere(app, 'building_parts', [{ id: 1, base_id: 5 }]);
  const link = { uuid: 'part', specification_id: id, building_part_id: 1 };
  await app.get(SpecificationBuildingPartService).upsertLocalP(link);
  const score = { specification_id: id, base_id: 5 };
  // Just 'own' matches in both respects. The second has base 6 instead of 5, and the third belongs
  // to the specification with the next id.
  const scores = [
    { uuid: 'own', ...score },
    { uuid: 'other base', ...score, base_id: 6 },
    { uuid: 'other specification', ...score, specification_id: id + 1 },
  ];
  await app.get(SpecificationNen2767ScoreService).upsertLocalP(scores);
  // The result is that of the building part's own push. What becomes of the scores doesn't show in
  // it, so their table is read too.
  expect(await send('specification_building_part', 'part')).toBe('sent');
  expect([there('specification_building_part'), there('specification_nen2767_scores')]).toEqual([['part'], ['own']]);
});

it('sends a surface with its parts, deleted ones included, whichever was refused at first', async () => {
  await app.get(SpecificationSurfaceService).upsertLocalP({ uuid: 'surface', name: 'Front' });
  const part = { specification_surface_uuid: 'surface' };
  const treatments = app.get(SpecificationSurfacePreTreatmentService);
  await treatments.upsertLocalP(['first', 'second', 'third'].map((uuid) => ({ uuid, pre_treatment_id: 1, ...part })));
  await app.get(SpecificationSurfaceFilterService).upsertLocalP({ uuid: 'filter', ...part });
  backend.refused.add('first');
  // The surface has arrived although its push fails: the error comes from a part, and the parts
  // are tried after their row.
  await expect(send('specification_surfaces', 'surface')).rejects.toMatchObject({ status: 422 });
  expect(there('specification_surface_pre_treatment')).toEqual(['second', 'third']);
  expect([there('specification_surfaces'), there('specification_surface_filters')]).toEqual([['surface'], ['filter']]);

  backend.refused.clear();
  await treatments.deleteP((await treatments.findOneLocalP({ uuid: 'third' }))!);
  // The surface was sent before, yet its parts are still looked up: the cascade leaves them out
  // just where the surface turns out to be removed. So 'first' gets its second try, and the
  // deletion of 'third' leaves too.
  await send('specification_surfaces', 'surface');
  expect(there('specification_surface_pre_treatment')).toEqual(['first', 'second']);
  const sender = await app.get(RecordSenders).find('specification_surfaces');
  expect(await sender!.unsentUuids()).toEqual([]);
});

it('sends a part with the new building part and surface that it belongs to, where these have failed', async () => {
  await app
    .get(SpecificationBuildingPartService)
    .upsertLocalP({ uuid: 'part', specification_id: id, building_part_id: 1 });
  await app
    .get(SpecificationSurfaceService)
    .upsertLocalP({ uuid: 'surface', specification_building_part_uuid: 'part' });
  const treatments = app.get(SpecificationSurfacePreTreatmentService);
  await treatments.upsertLocalP({ uuid: 'treatment', specification_surface_uuid: 'surface', pre_treatment_id: 1 });
  const sent: string[] = [];
  const { fetch } = backend;
  backend.fetch = async (request) => {
    // Noted before the request is passed on, so an attempt that fails is in the list as well.
    if (request.method === 'PATCH') sent.push(request.url.split('/').at(-1)!);
    return fetch(request);
  };
  const job = () => app.get(SingleEntitySyncService).singleEntitySync({ table: 'specification_surface_pre_treatment', uuid: 'treatment' }, new QueueJob({})); // prettier-ignore
  backend.faults.add({ kind: 500, match: 'PATCH specification-surfaces', times: 1 });
  await expect(job()).rejects.toMatchObject({ status: 500 });
  await job();
  // The first job sends the building part and fails at the surface, so the treatment isn't tried.
  // The second finds the part already there and starts with the surface. The treatment appears
  // once, although it can leave both as a part of the surface and by its own push.
  expect(sent).toEqual(['part', 'surface', 'surface', 'treatment']);
});

it('gives a surface back with its parts where its deletion is refused, and with what was edited in them', async () => {
  const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
  const surfaces = app.get(SpecificationSurfaceService);
  const treatments = app.get(SpecificationSurfacePreTreatmentService);
  await surfaces.upsertLocalP({ uuid: 'surface', name: 'South side' });
  const ofSurface = { specification_surface_uuid: 'surface' };
  await treatments.upsertLocalP(['edited', 'same'].map((uuid) => ({ uuid, ...ofSurface })));
  await send('specification_surfaces', 'surface');
  // Edited after everything was sent, so this name exists on the device alone when the surface is
  // deleted.
  await treatments.upsertLocalP({ uuid: 'edited', name: 'Sand' });
  await surfaces.deleteP((await surfaces.findOneLocalP({ uuid: 'surface' }))!);
  backend.faults.add({ kind: 403, match: 'DELETE' });
  await send('specification_surfaces', 'surface');
  expect(await surfaces.findLocalP({ deleted_at: null })).toHaveLength(1);
  expect(await treatments.findLocalP({ deleted_at: null })).toHaveLength(2);
  // Giving the rows back must not mark them all as changed, nor forget the edit: 'same' equals
  // what the back end has, 'edited' doesn't.
  expect(await treatments.unsentUuids()).toEqual(['edited']);
  expect(told).toHaveBeenCalledOnce();
});

// The first way sends the score with its cards, the second the whole specification without a call
// about its approval, and the third synchronises the cards alone.
it.each(['a job', 'a report', 'the full synchronisation'])(
  'joins by %s what two devices have answered about a base',
  async (way) => {
    const { MINOR, SERIOUS } = Nen2767DefectSeverity;
    const uuid = crypto.randomUUID();
    const score = record('specification_nen2767_scores', { uuid, owner_id: 1018, specification_id: id, base_id: 5 });
    const { id: scoreId } = backend.data.insert('specification_nen2767_scores', score);
    // A second device has to be ended by the test itself, in the finally block, since afterEach
    // ends the shared one.
    const other = new Device(backend);
    const phone = await other.logIn('specifier.quorvane');
    // Hides the helper of the same name, as this one must be able to send from either device.
    const send = async (from: Injector) => {
      const sender = await from.get(RecordSenders).find('specification_nen2767_scores');
      await sender!.push(uuid, { options: {} });
    };
    try {
      for (const [on, answered, column] of [
        [phone, MINOR, 'minor'],
        [app, SERIOUS, 'serious'],
      ] as const) {
        await keepHere(on, 'specification_nen2767_scores', [{ ...score, id: scoreId }]);
        await keepHere(on, 'nen2767_score_items', [
          { id: 1, base_id: 5, classification_id: MINOR, weight: 1, description: 'Dirt' },
          { id: 2, base_id: 5, classification_id: SERIOUS, weight: 2, description: 'Rot' },
        ]);
        const service = on.get(SpecificationNenScoreCardService);
        const cards = await service.getSpecificationNenScoreCards({ uuid, id: scoreId, base_id: 5 } as never);
        for (const card of cards) {
          // The phone scores the minor item and comments on the serious one. The other device
          // scores the serious item and writes no comment, so both have something to say about the
          // same card.
          if (card.nen2767_score_item_classification_id === answered) card.end_score = 4;
          else if (on === phone) card.comment = 'Wet';
        }
        await service.saveWithScore({ uuid, [column]: 4 }, cards);
      }
      // What arrives later counts as changed later, also where it is empty.
      backend.clock.move(60);
      await send(phone);
      if (way === 'a job') await send(app);
      else if (way === 'a report') await app.get(SpecificationCascade).sendAll('mine', { options: {} });
      else await app.get(SpecificationNenScoreCardService).synchronizeP();
    } finally {
      await other.end();
    }
    const cards = backend.data.rows('specification_nen_score_cards');
    // Two cards remain, one for each item. The second joins the score of 4 from one device with
    // 'Wet' from the other: the empty comment that was sent later must not wipe the one already
    // there.
    expect(cards.map((card) => [card['end_score'], card['comment']])).toEqual([[4, null], [4, 'Wet']]); // prettier-ignore
    if (way !== 'the full synchronisation')
      expect(backend.data.row('specification_nen2767_scores', uuid)).toMatchObject({ minor: 4, serious: 4 });
  },
);
