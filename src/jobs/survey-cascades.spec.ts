import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { ReadyUser } from '../../dev-server/ready-users';
import type { Row } from '../../dev-server/table';
import { Device } from '../../testing/device';
import { record } from '../../testing/records';
import { VirtualTimers } from '../../testing/timers';
import { clock } from '../core/clock';
import { LoggerService } from '../core/logger.service';
import { Timers } from '../core/timers';
import { DatabaseService } from '../database/database.service';
import type { SurveyAnswer } from '../database/entities/surveys/survey-answer';
import { SurveyQuestionType } from '../database/entities/surveys/survey-question';
import { AttachmentType } from '../database/entities/system/attachment';
import { entityClassOf } from '../database/tables';
import { Files } from '../platform/files';
import { KeyValueStore } from '../platform/key-value-store';
import { StoreSurveyAnswerAttachmentService } from '../services/surveys/store-survey-answer-attachment.service';
import { StoreSurveyAnswerService } from '../services/surveys/store-survey-answer.service';
import { SurveyAnswerService } from '../services/surveys/survey-answer.service';
import { StoreSurveyService } from '../services/surveys/store-survey.service';
import { StoreSurveyResponseService } from '../services/surveys/store-survey-response.service';
import { SurveyResponseService } from '../services/surveys/survey-response.service';
import { modelType } from '../services/system/model-type';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { registerJobHandlers } from './register-job-handlers';
import { SalesRepDataService } from './sales-rep-data.service';
import { SavedRecordsService } from './saved-records.service';

const { ATTACHMENT, MULTIPLE_CHOICE_DROPDOWN, TEXT } = SurveyQuestionType;
const AN_HOUR = 3_600_000;

let timers: VirtualTimers;
let backend: Backend;
let devices: Device[];
/** What both devices have read: a store, its survey and a visit to it. */
let common: Record<string, Row[]>;
let visit: Row;
let survey: Row;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  timers = new VirtualTimers();
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  backend = createBackend({ empty: true, now: () => timers.now });
  devices = [];
  const insert = (table: string, values: object) => backend.data.insert(table, record(table, values));
  const [{ id: owner_id }] = backend.data.table('users').where('username', 'stores.quorvane');
  const store = insert('accounts', { owner_id, store_type_id: 1 });
  visit = insert('visits', { owner_id, account_id: store.id });
  survey = insert('surveys', { sfa_store_types_ids: [1, 2] });
  const questions = [TEXT, MULTIPLE_CHOICE_DROPDOWN, MULTIPLE_CHOICE_DROPDOWN, ATTACHMENT].map((type_id) =>
    insert('survey_questions', { survey_id: survey.id, type_id }),
  );
  common = { accounts: [store], visits: [visit], surveys: [survey], survey_questions: questions };
});
afterEach(async () => {
  await Promise.all(devices.map((device) => device.end()));
  vi.restoreAllMocks();
});

async function logIn(username: ReadyUser): Promise<{ app: Injector; device: Device }> {
  const device = new Device(backend, [{ provide: Timers, useValue: timers }]);
  devices.push(device);
  const app = await device.logIn(username);
  for (const [table, rows] of Object.entries(common)) {
    await app.get(DatabaseService).getRepository(entityClassOf(table)).save(rows);
  }
  return { app, device };
}

async function start(app: Injector): Promise<void> {
  registerJobHandlers(app);
  await app.get(JobQueueService).boot();
}

/** Time for several tries. The first job of a kind loads its code. */
async function jobsDone(app: Injector): Promise<void> {
  await vi.waitFor(
    async () => {
      await timers.advance(AN_HOUR);
      expect(await app.get(JobQueueService).findLocalP({})).toEqual([]);
    },
    { timeout: 10_000 },
  );
}

/** Fills the survey in as its page does, with two photos. */
async function fillIn(app: Injector, { id }: Row): Promise<{ response: string; photos: string[] }> {
  const { uuid: response } = await app
    .get(SurveyResponseService)
    .upsertLocalP({ survey_id: survey.id, respondable_id: id, respondable_type: modelType('Visit'), complete: 0 });
  const texts = ['All well', '["option_1","option_3"]', '', ''];
  const answers = await app.get(SurveyAnswerService).upsertLocal(
    common['survey_questions'].map((question, place) => ({
      survey_response_uuid: response,
      survey_question_id: question.id,
      answer: texts[place],
    })),
  );
  const photos = ['shelf.jpg', 'door.jpg'].map((file_path) => ({
    file_path,
    related_model_uuid: answers[3].uuid,
    survey_uuid: survey.uuid,
    type_id: AttachmentType.OTHER,
    meta: '[]',
  }));
  for (const { file_path } of photos) await app.get(Files).writeText(file_path, `bytes of ${file_path}`);
  const saved = await app.get(StoreSurveyAnswerAttachmentService).upsertLocalP(photos);
  return { response, photos: saved.map(({ uuid }) => uuid) };
}

const there = (response: string) =>
  backend.data.table('survey_answers').where('survey_response_uuid', response) as readonly (Row & SurveyAnswer)[];

it('sends a response with its answers and photos, whatever answer is lost, and the manager reads them', async () => {
  const { app, device } = await logIn('stores.quorvane');
  await start(app);
  device.network.online = false;
  const { response, photos } = await fillIn(app, visit);
  await app.get(SavedRecordsService).send({ table: 'survey_responses', uuid: response }, 'at once');

  for (const match of ['PATCH survey-responses', 'POST attachments', 'PATCH survey-answers']) {
    backend.faults.add({ kind: 'answer-lost', match, times: 1 });
  }
  device.network.online = true;
  await jobsDone(app);
  expect(there(response).map(({ answer }) => answer)).toEqual([
    'All well',
    ['option_1', 'option_3'],
    '',
    JSON.stringify(photos),
  ]);
  expect(backend.faults.met.get('answer-lost')).toBe(3);
  expect(await app.get(SurveyResponseService).unsentUuids()).toEqual([]);
  // Whoever reads the log could open them.
  for (const photo of photos) expect(JSON.stringify(app.get(LoggerService).getLogger())).not.toContain(photo);

  const { app: tablet } = await logIn('stores-manager.quorvane');
  await start(tablet);
  const data = tablet.get(SalesRepDataService);
  const request = async (visitId: number) => {
    const states = [await data.stateOf(visitId)];
    await data.ask(visitId);
    states.push(await data.stateOf(visitId));
    await jobsDone(tablet);
    return [...states, await data.stateOf(visitId)];
  };
  expect(await request(visit.id)).toEqual(['missing', 'asked', 'here']);
  const changes = ['2024-01-01 00:00:00', '2999-01-01 00:00:00'];
  expect(await Promise.all(changes.map((at) => data.stateOf(visit.id, at)))).toEqual(['here', 'outdated']);
  expect(await request(visit.id + 1)).toEqual(['missing', 'asked', 'missing']);
  // Nobody who logs in later finds the visit open without its data.
  const keys = (await tablet.get(KeyValueStore).keys()).filter((key) => key.includes('sales-rep-data'));
  expect(keys).toEqual([`stores-manager.quorvane.${visit.id}.sales-rep-data`]);
  const read = await tablet.get(SurveyAnswerService).getSurveyAnswersBySurveyResponseUuidP(response);
  expect(read.map((answer) => [answer.survey_question_type_id, answer.answer])).toEqual([
    [TEXT, 'All well'],
    [MULTIPLE_CHOICE_DROPDOWN, '["option_1","option_3"]'],
    [MULTIPLE_CHOICE_DROPDOWN, ''],
    [ATTACHMENT, JSON.stringify(photos)],
  ]);
  const [photo] = await tablet.get(StoreSurveyAnswerAttachmentService).getSurveyAnswerAttachments(read[3].uuid);
  const name = await tablet.get(StoreSurveyAnswerAttachmentService).fileOf(photo);
  expect(await tablet.get(Files).readText(name!)).toMatch(/^bytes of/);
});

it.each(['first', 'last'])(
  'brings the manager what the owner sees, also where the device that answers sends %s',
  async (place) => {
    const [phone, tablet] = [await logIn('stores.quorvane'), await logIn('stores.quorvane')];
    const { app: manager } = await logIn('stores-manager.quorvane');
    const begin = async () => {
      const begun = {
        survey_id: survey.id,
        respondable_id: visit.id,
        respondable_type: modelType('Visit'),
        complete: 0,
      };
      await phone.app.get(SurveyResponseService).upsertLocalP(begun);
      await phone.app.get(SurveyResponseService).pushAll();
    };
    if (place === 'last') await begin();
    const { response } = await fillIn(tablet.app, visit);
    await tablet.app.get(SurveyResponseService).upsertLocalP({ uuid: response, complete: 1 });
    await tablet.app.get(SurveyResponseService).pushAll();
    await tablet.app.get(SurveyAnswerService).pushAll();
    if (place === 'first') await begin();
    // The survey of the next year is no reason to miss what was answered in this one.
    const next = backend.data.insert('surveys', record('surveys', { sfa_store_types_ids: [1] }));
    await manager.get(DatabaseService).getRepository(entityClassOf('surveys')).save([next]);

    await manager.get(StoreSurveyService).syncOneWayStoreSurveyData(visit.id);
    expect(await manager.get(SurveyResponseService).getSurveyResponse(survey.id, visit.id)).toMatchObject({
      uuid: response,
      complete: 1,
    });
    expect(await manager.get(SurveyAnswerService).getSurveyAnswersBySurveyResponseUuidP(response)).toHaveLength(4);
  },
);

it('sends an answer without the photo that was refused, then with it, and none before its response', async () => {
  const { app } = await logIn('stores.quorvane');
  const { response, photos } = await fillIn(app, visit);
  const [responses, answers] = [app.get(StoreSurveyResponseService), app.get(StoreSurveyAnswerService)];
  backend.refused.add(response);
  await responses.synchronizeP();
  await answers.synchronizeP();
  expect(there(response)).toEqual([]);

  backend.refused.clear();
  await responses.synchronizeP();
  backend.faults.add({ kind: 422, match: 'POST surveys', after: 1, times: 1 });
  await answers.synchronizeP();
  expect(there(response).map(({ answer }) => answer)).toEqual([
    'All well',
    ['option_1', 'option_3'],
    '',
    JSON.stringify([photos[0]]),
  ]);
  await answers.synchronizeP();
  expect(there(response)[3].answer).toBe(JSON.stringify(photos));

  const service = app.get(StoreSurveyAnswerAttachmentService);
  await service.deleteP(await service.findLocalP({ uuid: photos[0] }));
  await answers.synchronizeP();
  expect(there(response)[3].answer).toBe(JSON.stringify([photos[1]]));
  expect(backend.data.rows('attachments').map(({ uuid }) => uuid)).toEqual([photos[1]]);
  expect(await answers.unsentUuids()).toEqual([]);
});
