/*
 * Checks how the text of an answer is typed, judged and changed, without a database or a screen.
 * Most tests run over tables of cases, with questions built from just a type and a meta object.
 */
import { expect, it } from 'vitest';
import { SurveyQuestion, SurveyQuestionType as Type } from '../../../database/entities/surveys/survey-question';
import { currencyOf, isGiven, isOutOfRange, tick, typedNumber } from './answer-values';

const question = (type_id: Type, meta: object = {}) =>
  new SurveyQuestion({ type_id, question_meta: JSON.stringify(meta) });

// In "1.2.3" the second point no longer fits the pattern and is skipped, while the 3 after it fits
// again. An amount of money takes no minus.
it.each([
  ['5a', Type.NUMBER, '5'],
  ['-1,5', Type.NUMBER, '-1,5'],
  ['1.2.3', Type.NUMBER, '1.23'],
  ['5-', Type.PERCENTAGE, '5'],
  ['-7,25', Type.CURRENCY, '7,25'],
])('of "%s" in a field of type %i stays "%s"', (typed, type, kept) => {
  expect(typedNumber(typed, type)).toBe(kept);
});

// An empty text and a lone minus parse to NaN, which is neither below nor above a limit. In the
// last row both limits are 0 and so count as none.
it.each([
  [{ min: 1, max: 10 }, ['0', '0,9', '10.5', '11'], ['1', '5,5', '10', '', '-']],
  [{ max: 10 }, ['12'], ['-5', '5']],
  [{ min: 0, max: 0 }, [], ['-1', '100']],
])('with the limits %j refuses %j and takes %j', (restriction, refused, taken) => {
  const number = question(Type.NUMBER, { restriction });
  const outside = [...refused, ...taken].filter((answer) => isOutOfRange(number, { answer, answer_meta: null }));
  expect(outside).toEqual(refused);
});

it.each([
  [Type.BIG_TEXT, ['no'], ['', ' \n', null]],
  [Type.QUANTITY, ['0', '5,5'], ['', '-']],
  [Type.CURRENCY, ['12'], ['', null]],
  [Type.CHECKBOX, ['true', 'false'], ['']],
  [Type.MULTIPLE_CHOICE_DROPDOWN, ['["a"]', '[]'], ['', null]],
])('a question of type %i is answered by %j, not by %j', (type, given, none) => {
  // Each answer carries a currency, which alone must not make an empty amount count as given.
  const isAnswered = (answer: string | null) => isGiven(question(type), { answer, answer_meta: 'EUR' });
  expect([...given, ...none].filter(isAnswered)).toEqual(given);
});

it('reads the currency of an amount from either form', () => {
  const metas = ['USD', '{"sum_currency":"INR"}', '{}', 'null', 'no JSON', null];
  expect(metas.map((answer_meta) => currencyOf({ answer: '1', answer_meta }))).toEqual(['USD', 'INR', ...Array(4)]);
});

it('ticks options in their order and keeps what is no longer offered', () => {
  const list = question(Type.MULTIPLE_CHOICE_DROPDOWN, { dropdown_options: { b: 'B', a: 'A', 3: 'C' } });
  const after = (answer: string, ...keys: string[]) =>
    keys.reduce((before, key) => tick(list, before, key), { answer, answer_meta: null } as Parameters<typeof tick>[1])
      .answer;
  // JavaScript lists integer-like keys before the others, so the options run 3, b, a.
  expect(after('', 'a', 'b', '3')).toBe('["3","b","a"]');
  expect(after('["gone","a"]', 'a')).toBe('["gone"]');
  expect(after('["a"]', 'a')).toBe('[]');
});
