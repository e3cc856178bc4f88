/*
 * Runs the survey form against a local database on a simulated device and checks what it shows as
 * well as which rows it leaves behind. Before each test a fresh device logs in and gets two visits
 * and a survey of three questions. Tests put further rows in place before they open the form,
 * because it reads them on opening. Changes made to rows later stand for other devices or the
 * synchronisation, and the form learns of them only when it reloads.
 */
import { runInInjectionContext, signal, type Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere, localTable, SENT } from '../../../../testing/local-rows';
import { UtilityService } from '../../../core/utility.service';
import { ProductStatus } from '../../../database/entities/products/product';
import { SurveyQuestionRequired, SurveyQuestionType as Type } from '../../../database/entities/surveys/survey-question';
import { AttachmentType } from '../../../database/entities/system/attachment';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { AuthenticatedUserService } from '../../../session/authenticated-user.service';
import { SurveyAnswerService } from '../../../services/surveys/survey-answer.service';
import { SurveyQuestionService } from '../../../services/surveys/survey-question.service';
import { UnsavedInputService } from '../../../shared/pages/unsaved-input.service';
import type { SurveyPlace } from './open-survey.service';
import { SurveyForm } from './survey-form';

/**
 * Campaign 0 asks for the response that belongs to no campaign.
 */
const PLACE: SurveyPlace = { survey: { id: 1 }, visitId: 5, campaignId: 0 };
const [DISPLAY, WHO, METRES] = [11, 12, 13];

let backend: Backend;
let device: Device;
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  // Starts empty, so that the rows a test finds are those it put there or the form wrote.
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('planner.sfa');
  // The visit 5 has to belong to the user who is logged in, as only the owner may answer. Visit 6
  // is given to another user for the test of mere reading.
  const owner_id = (await app.get(AuthenticatedUserService).getAuthenticatedUserP())!.id;
  await keepHere(app, 'visits', [
    { id: 5, owner_id },
    { id: 6, owner_id: 1 },
  ]);
  await keepHere(app, 'surveys', [{ id: 1, title: 'Shelf check' }]);
  const asked = { survey_id: 1, question_meta: '{}', required_id: SurveyQuestionRequired.REQUIRED };
  // Stored in reverse, so that the expected order does not come from the order of insertion. WHO
  // hangs on DISPLAY and is asked only after a yes.
  await keepHere(app, 'survey_questions', [
    { ...asked, id: METRES, question: 'Metres', type_id: Type.NUMBER, sort_order: 3 },
    { ...asked, id: WHO, question: 'Who?', type_id: Type.TEXT, sort_order: 2, conditional_id: DISPLAY },
    { ...asked, id: DISPLAY, question: 'Display?', type_id: Type.CHECKBOX, sort_order: 1 },
  ]);
});
afterEach(async () => {
  // Spies that were left in place would reach into the next test.
  vi.restoreAllMocks();
  await device.end();
});

async function open(place = PLACE): Promise<SurveyForm> {
  // The form injects its services, which works only inside an injection context.
  const form = runInInjectionContext(app, () => new SurveyForm(signal(place)));
  await vi.waitFor(() => expect(form.state()).toBe('ready'));
  return form;
}
/**
 * A form can be ready to read before it can be changed, so tests that answer questions wait for
 * both. For a visit of another user or a completed response this would time out.
 */
async function openMine(place = PLACE): Promise<SurveyForm> {
  const form = await open(place);
  await vi.waitFor(() => expect(form.isEditable()).toBe(true));
  return form;
}
const asked = (form: SurveyForm, id: number) => form.questions().find((question) => question.id === id)!;
const responses = () => localTable(app, 'survey_responses').find({});
const stored = () => app.get(SurveyAnswerService).findLocalP({});
/**
 * Read from the table, not from the form, to see what was really stored. The key is the question,
 * so of two rows for one question only the last would show.
 */
const answers = async () =>
  Object.fromEntries((await stored()).map(({ survey_question_id, answer }) => [survey_question_id, answer]));
/** What another device or the synchronisation does, of which the screen does not know yet. */
const change = async (questionId: number, values: Record<string, unknown>) => {
  const row = (await stored()).find(({ survey_question_id }) => survey_question_id === questionId)!;
  // Updates the row directly, past the form, which keeps its older view of it.
  await app.get(SurveyAnswerService).getRepository().update(row.uuid, values);
};

it('has one response for each campaign, and none of the others who only read', async () => {
  await keepHere(app, 'survey_responses', [{ id: 1, uuid: 'begun', survey_id: 1, respondable_id: 5, complete: 0 }]);
  const uuids = [];
  // The 0 finds the response that was begun, the first 7 begins one and the second 7 finds it
  // again. Without a campaign any response will do, and "begun" is taken.
  for (const campaignId of [0, 7, 7, undefined]) {
    uuids.push((await openMine({ ...PLACE, campaignId })).survey()!.response!.uuid);
  }
  expect(uuids).toEqual(['begun', uuids[1], uuids[1], 'begun']);
  expect(uuids[1]).not.toBe('begun');

  // Opened without waiting for editing, which never becomes possible here. The two responses
  // counted below are those of the loop, so reading has added none.
  const reading = await open({ ...PLACE, visitId: 6 });
  await reading.choose(asked(reading, DISPLAY), { answer: 'true' });
  expect([reading.isEditable(), reading.isChanged(), (await responses()).length]).toEqual([false, false, 2]);
});

it('stores nothing but what was changed here', async () => {
  const form = await openMine();
  for (const answer of ['true', 'true']) await form.choose(asked(form, DISPLAY), { answer });
  form.type(asked(form, WHO), { answer: 'Ann' });
  // A choice is stored at once, while typed text waits; WHO is what is still unsaved here.
  expect(form.isChanged()).toBe(true);

  // The form still holds "true" for DISPLAY. Were all answers written on leaving, this "false"
  // would be overwritten.
  await change(DISPLAY, { answer: 'false' });
  expect(await form.leave()).toBe(true);
  expect(await answers()).toEqual({ [DISPLAY]: 'false', [WHO]: 'Ann' });
  expect(form.isChanged()).toBe(false);
});

it('stores what was typed as soon as the user pauses, and sends it when he puts the app aside', async () => {
  const form = await openMine();
  const sending = vi.spyOn(app.get(SavedRecordsService), 'send');
  for (const answer of ['An', 'Ann']) form.type(asked(form, WHO), { answer });
  // The text is stored only after a pause, hence the longer time limit. Both inputs fall before
  // that pause, and the last one is kept.
  await vi.waitFor(async () => expect(await answers()).toEqual({ [WHO]: 'Ann' }), 5000);
  expect([form.isChanged(), sending.mock.calls.length]).toEqual([false, 0]);
  // Storing alone has sent nothing; putting the input aside is what triggers the one sending.
  await app.get(UnsavedInputService).putAside();
  expect(sending).toHaveBeenCalledOnce();
});

it('names a product that was chosen, also when it is no longer sold', async () => {
  const asked = { survey_id: 1, type_id: Type.SINGLE_CHOICE_PRODUCT_DROPDOWN, question: 'Best seller?' };
  // Each entry is another way for a product to be no longer sold. Product 1 answers question 21,
  // product 2 question 22 and product 3 question 23.
  const ways = [
    { status_id: ProductStatus.INACTIVE },
    { valid_to: '2020-01-01' },
    { deleted_at: '2020-01-01 10:00:00' },
  ];
  await keepHere(app, 'products', ways.map((values, i) => ({ id: i + 1, name: `Paint ${i + 1}`, ...values }))); // prettier-ignore
  await keepHere(app, 'survey_questions', ways.map((_, i) => ({ ...asked, id: 21 + i }))); // prettier-ignore
  await keepHere(app, 'survey_responses', [{ id: 1, uuid: 'r', survey_id: 1, respondable_id: 5, complete: 1 }]);
  const answers = ways.map((_, i) => ({
    id: i,
    survey_response_uuid: 'r',
    survey_question_id: 21 + i,
    answer: `${i + 1}`,
  }));
  await keepHere(app, 'survey_answers', answers);
  // The response is complete and so cannot be edited, which is why the test only waits for the
  // form to be ready.
  const { products } = (await open()).survey()!;
  expect([...products.values()].map(({ name }) => name)).toEqual(['Paint 1', 'Paint 2', 'Paint 3']);
});

it('no longer asks what the office has removed, but shows what was answered, also once that is emptied', async () => {
  const questions = app.get(SurveyQuestionService);
  // Both questions are removed, but only METRES has an answer. That is why WHO disappears and
  // METRES stays.
  for (const id of [WHO, METRES]) await questions.softDeleteLocalP((await questions.findOneLocalP({ id }))!);
  await keepHere(app, 'survey_responses', [{ id: 1, uuid: 'r', survey_id: 1, respondable_id: 5, complete: 0 }]);
  await keepHere(app, 'survey_answers', [{ survey_response_uuid: 'r', survey_question_id: METRES, answer: '3' }]);
  const form = await openMine();
  // Emptying leaves the row in place. METRES is therefore still listed, but although it is
  // required it no longer counts as open.
  await form.choose(asked(form, METRES), { answer: '' });
  expect([form.questions(), form.open()].map((some) => some.map(({ id }) => id))).toEqual([
    [DISPLAY, METRES],
    [DISPLAY],
  ]);
});

it('goes on with what another device answered in a response of its own', async () => {
  // Neither response has a campaign, so their answers are read together. The one called "latest"
  // is gone on with.
  await keepHere(app, 'survey_responses', [
    { id: 1, uuid: 'other', survey_id: 1, respondable_id: 5, complete: 0 },
    { id: 2, uuid: 'latest', survey_id: 1, respondable_id: 5, complete: 0 },
  ]);
  await keepHere(app, 'survey_answers', [
    { id: 1, survey_response_uuid: 'other', survey_question_id: DISPLAY, answer: 'false' },
    { id: 2, survey_response_uuid: 'other', survey_question_id: METRES, answer: '4' },
    { id: 3, survey_response_uuid: 'latest', survey_question_id: METRES, answer: '5' },
  ]);
  const form = await openMine();
  // DISPLAY was answered only in the other response and is taken from there. METRES was answered
  // in both, and the 5 of the latest one wins over the 4.
  expect([DISPLAY, METRES].map((id) => form.answerTo(asked(form, id)).answer)).toEqual(['false', '5']);
  expect(await form.complete()).toBe(true);
  // Completing has copied the "false" into the latest response; the 4 was not needed and stays
  // behind.
  const complete = await app.get(SurveyAnswerService).findLocalP({ survey_response_uuid: 'latest' });
  expect(complete.map(({ answer }) => answer).sort()).toEqual(['5', 'false']);
});

// The answer lists photos by their remote name, and the rows are what this device has of them.
// From "a" and "b" with "a" deleted here, "b" is left and the question is answered. From "a" alone
// nothing is left.
it.each([
  ['only the empty list is left of its photos', '[]', [], false],
  [
    'its photo was deleted here, which the back end does not know yet',
    '["a"]',
    [{ deleted_at: SENT.synced_at }],
    false,
  ],
  ['one of two photos was deleted here', '["a","b"]', [{ deleted_at: SENT.synced_at }], true],
  ['its photo has not left yet', null, [{ remote_uuid: null }], true],
  ['its photo is only on another device', '["a"]', [], true],
])('knows whether a required photo is there: %s', async (_, answer, photos, isThere) => {
  const [SHELF, type_id] = [14, Type.ATTACHMENT];
  const question = { id: SHELF, survey_id: 1, required_id: SurveyQuestionRequired.REQUIRED, type_id };
  await keepHere(app, 'survey_questions', [{ ...question, question_meta: '{}' }]);
  await keepHere(app, 'survey_responses', [{ id: 1, uuid: 'mine', survey_id: 1, respondable_id: 5, complete: 0 }]);
  const row = { id: 1, uuid: 'shelf', survey_response_uuid: 'mine', survey_question_id: SHELF, answer };
  await keepHere(app, 'survey_answers', [row]);
  // The base of each photo row. Its remote name is the "a" of the answers, unless a case replaces
  // it with null for a photo that was not sent yet.
  const photo = { type_id: AttachmentType.OTHER, related_model_uuid: 'shelf', remote_uuid: 'a' };
  await keepHere(
    app,
    'attachments',
    photos.map((values) => ({ ...photo, ...values })),
  );
  const form = await openMine();
  expect(form.open().some(({ id }) => id === SHELF)).toBe(!isThere);
});

it('keeps the input when it cannot be stored', async () => {
  const form = await openMine();
  // Fails only once, so that the later save can succeed with the same input.
  vi.spyOn(app.get(SurveyAnswerService), 'upsertLocalP').mockRejectedValueOnce(new Error('disk'));
  expect(await form.choose(asked(form, WHO), { answer: 'Ann' })).toBeUndefined();
  // The answer stays in the form and still counts as changed, and the form no longer claims to be
  // saving.
  expect([form.isChanged(), form.isSaving(), form.answerTo(asked(form, WHO)).answer]).toEqual([true, false, 'Ann']);
  expect(await form.save()).toBe(true);
  expect(await answers()).toEqual({ [WHO]: 'Ann' });
});

it.each([
  ['goes', null],
  ['stays', SENT.synced_at],
])('is complete; the answer to a hidden question %s when it was sent at %s', async (fate, synced_at) => {
  const form = await openMine();
  const openOnes = () => form.open().map(({ id }) => id);
  // WHO is required too, but is not open as long as DISPLAY has no yes.
  expect(openOnes()).toEqual([DISPLAY, METRES]);
  await form.choose(asked(form, DISPLAY), { answer: 'true' });
  await form.choose(asked(form, WHO), { answer: 'Ann' });
  // A zero is an answer, so nothing is open after it.
  await form.choose(asked(form, METRES), { answer: '0' });
  expect(openOnes()).toEqual([]);

  await form.choose(asked(form, DISPLAY), { answer: 'false' });
  expect(form.shownQuestions().map(({ id }) => id)).toEqual([DISPLAY, METRES]);
  // Hiding the question does not delete its answer at once; that is left to completing.
  expect((await answers())[WHO]).toBe('Ann');
  await change(WHO, { synced_at });
  // The form must read the new sync time first, as it decides whether completing deletes the
  // answer.
  await form.reload();
  const told = vi.spyOn(app.get(UtilityService), 'presentI18nToast');
  expect(await form.complete()).toBe(true);
  expect(told.mock.calls).toMatchObject([[{ key: 'surveys.message.info.savedSucceed' }]]);
  // Spreading false adds nothing, so WHO is expected only in the case in which its answer stays.
  expect(await answers()).toEqual({ [DISPLAY]: 'false', [METRES]: '0', ...(fate === 'stays' && { [WHO]: 'Ann' }) });
  expect([form.isEditable(), form.survey()!.response!.complete]).toEqual([false, 1]);
});
