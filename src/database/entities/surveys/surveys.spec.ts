/*
 * Checks what survey entities look like after a round trip through LocalTable on an in-memory
 * connection. Each test builds its own table object over the shared connection variable, saves
 * plain records and looks at the result. Covered are the store types of a survey, the settings of
 * a question and the text form of an answer.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { MemoryConnection } from '../../../../testing/memory-connection';
import { LocalTable } from '../../local-table';
import { Survey } from './survey';
import { SurveyAnswer } from './survey-answer';
import { SurveyQuestion } from './survey-question';

let connection: MemoryConnection;

// Opened anew before each test and each table row, so the fixed uuid 'known' can be reused.
beforeEach(async () => {
  connection = await MemoryConnection.open();
});

describe('Survey', () => {
  it('is for the store types given, and for visits and campaigns when there are none', async () => {
    const surveys = new LocalTable(connection, Survey, 'survey');
    const [{ uuid }] = await surveys.save([{ sfa_store_types_ids: [] }]);
    const stored = async () => (await surveys.findOne({ uuid }))!;
    const first = await stored();
    expect(first).toMatchObject({ sfa_store_types_ids: null, store_type_ids: null });

    // The constructor turns [] into null before the save, so repeating it must leave the whole
    // record equal to the first.
    await surveys.save([{ uuid, sfa_store_types_ids: [] }]);
    expect(await stored()).toEqual(first);

    await surveys.save([{ uuid, sfa_store_types_ids: [4, 9] }]);
    expect(await stored()).toMatchObject({ sfa_store_types_ids: '[4,9]', store_type_ids: [4, 9] });

    // Going from [4,9] to an empty list must clear the stored text, not keep the old one.
    await surveys.save([{ uuid, sfa_store_types_ids: [] }]);
    expect(await stored()).toMatchObject({ sfa_store_types_ids: null });
  });
});

describe('SurveyQuestion', () => {
  // Settings may arrive as an object or as JSON text. An empty text and 'null' both fall back to
  // {}.
  it.each([
    [{ quantity_unit: 'l' }, { quantity_unit: 'l' }],
    ['{"quantity_unit":"l"}', { quantity_unit: 'l' }],
    ['', {}],
    ['null', {}],
  ])('sent with the settings %j it shows %j', async (question_meta, shown) => {
    const questions = new LocalTable(connection, SurveyQuestion, 'survey_question');
    const question = { survey_id: 1, question: 'How much?', question_meta, type_id: 650004, required_id: 660001 };
    const [saved] = await questions.save([question]);
    expect(saved).toMatchObject({ question_meta_object: shown, required: true });
  });
});

describe('SurveyAnswer', () => {
  // Strings are kept without added quotes, lists become JSON. 0 and '' must survive as texts and
  // not turn into null.
  it.each([
    [5, '5'],
    [0, '0'],
    ['abc', 'abc'],
    ['', ''],
    [['red', 'blue'], '["red","blue"]'],
    [null, null],
  ])('keeps the answer %j as the text %j, when new and when changed', async (answer, text) => {
    const answers = new LocalTable(connection, SurveyAnswer, 'survey_answer');
    // The first record has no uuid and is new with the answer. The second starts as 'before', so
    // the next save tests a change.
    const saved = await answers.save([{ answer }, { uuid: 'known', answer: 'before' }]);
    await answers.save([{ uuid: 'known', answer }]);
    const stored = await answers.findByKeys(saved.map(({ uuid }) => uuid));
    // Two rows are expected, the new and the changed one, with the same text.
    expect(stored.map((row) => row.answer)).toEqual([text, text]);
  });
});
