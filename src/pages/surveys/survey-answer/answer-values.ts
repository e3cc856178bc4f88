import type { SurveyAnswer } from '../../../database/entities/surveys/survey-answer';
import { SurveyQuestionType as Type, type SurveyQuestion } from '../../../database/entities/surveys/survey-question';
import { valueList } from '../../../shared/pages/field-value';

/** What a question was answered with, in the form in which it is stored. */
export type Answer = Pick<SurveyAnswer, 'answer' | 'answer_meta'>;

export const NO_ANSWER: Answer = { answer: '', answer_meta: null };
/** The "yes" of a question that others hang on. */
export const YES = 'true';

const NUMBER_TYPES = [Type.NUMBER, Type.QUANTITY, Type.PERCENTAGE, Type.RESTRICTED_NUMBER];
const NUMBER = /^-?\d*([.,]\d*)?$/;
const AMOUNT = /^\d*([.,]\d*)?$/;

export const isNumeric = (type: Type): boolean => NUMBER_TYPES.includes(type);

export const isSame = (a: Answer, b: Answer): boolean =>
  (a.answer ?? '') === (b.answer ?? '') && (a.answer_meta ?? '') === (b.answer_meta ?? '');

/** Whether the question counts as answered: 0 is an answer, and so is a list in which nothing applies. */
export function isGiven(question: SurveyQuestion, { answer }: Answer): boolean {
  return isNumeric(question.type_id) || question.type_id === Type.CURRENCY ? /\d/.test(answer ?? '') : !!answer?.trim();
}

/** The limits of a number. The back end writes 0 for none. */
export function limitsOf({ question_meta_object: { restriction } }: SurveyQuestion): { min?: number; max?: number } {
  return { min: Number(restriction?.min) || undefined, max: Number(restriction?.max) || undefined };
}

export function isOutOfRange(question: SurveyQuestion, { answer }: Answer): boolean {
  if (!isNumeric(question.type_id)) return false;
  const { min, max } = limitsOf(question);
  const number = parseFloat((answer ?? '').replace(',', '.'));
  return number < (min ?? -Infinity) || number > (max ?? Infinity);
}

/** What was typed without the characters that make it no number. */
export function typedNumber(text: string, type: Type): string {
  const allowed = type === Type.CURRENCY ? AMOUNT : NUMBER;
  return [...text].reduce((kept, next) => (allowed.test(kept + next) ? kept + next : kept), '');
}

/** The currency of an amount. Some answers keep it in a record. */
export function currencyOf({ answer_meta: meta }: Answer): string | undefined {
  if (!meta || meta.length === 3) return meta || undefined;
  try {
    return (JSON.parse(meta) as { sum_currency?: string } | null)?.sum_currency || undefined;
  } catch {
    return undefined;
  }
}

export const optionsOf = ({ question_meta_object: { dropdown_options } }: SurveyQuestion): [string, string][] =>
  Object.entries(dropdown_options ?? {});

export const tickedKeys = ({ answer }: Answer): string[] => valueList(answer).map(String);

/** The list with one key more or less, in the order of the options. */
export function tick(question: SurveyQuestion, before: Answer, key: string): Answer {
  const ticked = tickedKeys(before);
  const offered = optionsOf(question).map(([option]) => option);
  const keys = [
    ...ticked.filter((other) => !offered.includes(other)),
    ...offered.filter((option) => ticked.includes(option) !== (option === key)),
  ];
  return { ...before, answer: JSON.stringify(keys) };
}
