import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { record } from '../../../testing/records';
import { clock } from '../../core/clock';
import { DatabaseService } from '../../database/database.service';
import { SurveyQuestionType } from '../../database/entities/surveys/survey-question';
import { AttachmentType } from '../../database/entities/system/attachment';
import { entityClassOf } from '../../database/tables';
import { UNKNOWN } from '../../sync/row-markers';
import { SurveyAnswerAttachmentService } from './survey-answer-attachment.service';
import { SurveyAnswerService } from './survey-answer.service';

const DAY = '2024-05-01';
const [TEXT, PHOTOS] = [1, 2];
const [MINE, THEIRS] = [crypto.randomUUID(), crypto.randomUUID()];

let now: number;
let backend: Backend;
let device: Device;
let app: Injector;
let answers: SurveyAnswerService;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  now = Date.parse(`${DAY}T12:00:00Z`);
  vi.spyOn(clock, 'now').mockImplementation(() => now);
  backend = createBackend({ empty: true, now: () => now });
  device = new Device(backend);
  app = await device.logIn('planner.sfa');
  answers = app.get(SurveyAnswerService);
  await save('surveys', { id: 1, uuid: 'survey' });
  await save('survey_questions', { id: TEXT, type_id: SurveyQuestionType.TEXT });
  await save('survey_questions', { id: PHOTOS, type_id: SurveyQuestionType.ATTACHMENT });
  await save('survey_responses', { uuid: 'response', survey_id: 1, updated_at: `${DAY} 09:00:00` });
});
afterEach(async () => {
  await device.end();
  vi.restoreAllMocks();
});

const save = (table: string, values: object) =>
  app
    .get(DatabaseService)
    .getRepository(entityClassOf(table))
    .save([record(table, values)]);

/** The times of a row as they would be after a life of their own. */
const setTimes = (uuid: string, updated: string, synced: string | null) =>
  app.get(DatabaseService).run([
    {
      sql: 'UPDATE survey_answers SET updated_at = ?, synced_at = ? WHERE uuid = ?',
      values: [`${DAY} ${updated}`, synced, uuid],
    },
  ]);

it.each([
  { mine: 'edited earlier', updated: '10:00:00', synced: `${DAY} 09:00:00`, stays: THEIRS, unsent: [THEIRS] },
  { mine: 'edited later', updated: '11:30:00', synced: `${DAY} 09:00:00`, stays: MINE, unsent: [MINE] },
  { mine: 'new and as late', updated: '11:00:00', synced: null, stays: MINE, unsent: [MINE] },
  { mine: 'perhaps sent', updated: '10:00:00', synced: UNKNOWN, stays: MINE, unsent: [MINE] },
  { mine: 'sent', updated: '10:00:00', synced: `${DAY} 10:00:00`, stays: THEIRS, unsent: [] },
])('of two answers to a question one stays whole and gets all photos: mine is $mine', async (given) => {
  const { updated, synced, stays, unsent } = given;
  const photos = app.get(SurveyAnswerAttachmentService);
  const [old, fresh] = ['old', 'fresh'].map((title) =>
    backend.data.insert('attachments', { type_id: AttachmentType.OTHER, title }),
  );
  const question = { survey_response_uuid: 'response', survey_question_id: PHOTOS };
  await save('survey_answers', { ...question, uuid: MINE, id: 70, answer: [old.uuid], answer_meta: 'mine' });
  await setTimes(MINE, updated, synced);
  await photos.insertRemoteAttachments({ remoteAttachments: [{ ...old, survey_answer_uuid: MINE }] });
  now = Date.parse(`${DAY}T11:00:00Z`);
  const theirs = backend.data.insert('survey_answers', { ...question, uuid: THEIRS, answer: [fresh.uuid] });
  now = Date.parse(`${DAY}T12:00:00Z`);
  await answers.synchronizeOneWayP();
  // Photos come after the answers that name them.
  await photos.insertRemoteAttachments({ remoteAttachments: [{ ...fresh, survey_answer_uuid: THEIRS }] });
  await answers.synchronizeOneWayP();

  const whole = { [MINE]: { id: 70, answer_meta: 'mine' }, [THEIRS]: { id: theirs.id, answer_meta: null } };
  expect(await answers.findLocalP()).toMatchObject([{ uuid: stays, ...whole[stays] }]);
  const shown = await photos.getSurveyAnswerAttachments(stays);
  expect(shown.map(({ uuid }) => uuid).sort()).toEqual([old.uuid, fresh.uuid].sort());
  // What the back end has not heard of yet still has to leave, and nothing else.
  expect(await answers.unsentUuids()).toEqual(unsent);
});

it('takes a photo away that another device has deleted, together with its place in the answer', async () => {
  const photos = app.get(SurveyAnswerAttachmentService);
  const rows = [1, 2].map(() => backend.data.insert('attachments', { type_id: AttachmentType.OTHER }));
  const [deleted, kept] = rows.map(({ uuid }) => uuid);
  const question = { survey_response_uuid: 'response', survey_question_id: PHOTOS };
  const { uuid } = backend.data.insert('survey_answers', { ...question, answer: [deleted, kept] });
  await answers.synchronizeOneWayP();
  await photos.insertRemoteAttachments({
    remoteAttachments: rows.map((row) => ({ ...row, survey_answer_uuid: uuid })),
  });
  now += 1000;
  backend.data.remove('attachments', deleted);
  backend.data.change('survey_answers', uuid, { answer: [kept] });
  await answers.synchronizeOneWayP();
  expect((await photos.getSurveyAnswerAttachments(uuid)).map((photo) => photo.uuid)).toEqual([kept]);
  expect(await answers.unsentUuids()).toEqual([]);
});

it('saves what the user answers into the answer that the question has', async () => {
  const given = (survey_question_id: number, answer: string) => ({
    survey_response_uuid: 'response',
    survey_question_id,
    answer,
  });
  const twice = await Promise.all([answers.upsertLocal([given(TEXT, 'a')]), answers.upsertLocalP([given(TEXT, 'b')])]);
  const [[{ uuid }], [second]] = twice;
  expect(second).toMatchObject({ uuid, answer: 'b' });

  await answers.upsertLocalP({ uuid, answer_meta: 'EUR', deleted_at: `${DAY} 12:00:00` });
  await save('survey_answers', { ...given(PHOTOS, '["photo elsewhere"]'), uuid: 'photos' });
  const saved = await answers.upsertLocal([{ ...given(TEXT, 'c'), uuid: 'new' }, given(PHOTOS, '')]);
  expect(saved).toMatchObject([
    { uuid, answer: 'c', answer_meta: 'EUR', deleted_at: null },
    { uuid: 'photos', answer: '["photo elsewhere"]' },
  ]);
  expect(await answers.findLocalP({})).toHaveLength(2);
});
