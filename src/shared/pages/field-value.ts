import { DateTimeHelper } from '../../core/date-time-helper';
import { listIn } from '../../services/system/text-list';
import { formatWallTime, toWallTime } from '../pipes/wall-time';
import type { FieldKind } from './record-field';

const FORMATS: Partial<Record<FieldKind, string>> = {
  day: 'YYYY-MM-DD',
  time: 'YYYY-MM-DD HH:mm',
  'day of time': 'YYYY-MM-DD',
};

/** A stored value as text. */
export function shownText(kind: FieldKind | undefined, value: unknown): string {
  const text = String(value ?? '');
  const format = kind && FORMATS[kind];
  if (!format || !text) return text;
  return formatWallTime(kind === 'day' ? text.slice(0, 10) : toWallTime(text), format);
}

/** Whole, and as many languages group the thousands: "44.000", "44,000", "44 000" or "44’000". */
const WHOLE = /^[-+]?(\d+|[1-9]\d{0,2}([.,\s'’])\d{3}(\2\d{3})*)$/;

const digitsOf = (text: string) => Number(text.replace(/[^-\d]/g, ''));

/** What was typed as it is stored. What is no whole number, where one is asked for, stays the text that it is. */
export function typedValue(kind: FieldKind | undefined, typed: string | null | undefined): unknown {
  if (kind === 'number') {
    const text = (typed ?? '').trim();
    if (!text) return null;
    return numberProblem(text) ? text : digitsOf(text);
  }
  if (kind !== 'decimal') return typed ?? '';
  const number = Number(typed || NaN);
  return Number.isNaN(number) ? null : number;
}

/** Why a value cannot be stored as a whole number, by translation key. One that is empty can. */
export function numberProblem(value: unknown): string | null {
  const text = String(value ?? '').trim();
  if (!text) return null;
  if (!WHOLE.test(text)) return 'records.wholeNumber';
  return Number.isSafeInteger(digitsOf(text)) ? null : 'records.numberTooLarge';
}

/** What a date picker gave as it is stored: a day, or a UTC time. Another day leaves the time of day alone. */
export function pickedValue(kind: FieldKind | undefined, picked: string, before: unknown): string | null {
  if (!picked) return null;
  if (kind === 'day') return picked.slice(0, 10);
  const clock = kind === 'day of time' ? toWallTime(String(before ?? '')).slice(10) : '';
  const wall = clock ? picked.slice(0, 10) + clock : toWallTime(picked);
  return DateTimeHelper.fromLocalToUtcSqlDateTimeString({ localDateTimeString: wall });
}

/** The list in a column that keeps one as JSON text. */
export function valueList(value: unknown): unknown[] {
  const list = listIn(value);
  return Array.isArray(list) ? list : [];
}

/**
 * What holds of several choices, in the form of their own values. Others write a list of ids with texts for numbers, or
 * with nothing but commas.
 */
export function chosenValues(value: unknown, choices: readonly { value: unknown }[]): unknown[] {
  const list = listIn(value);
  const values: unknown[] = Array.isArray(list) ? list : (String(value ?? '').match(/\d+/g) ?? []);
  if (choices.some((choice) => typeof choice.value === 'number')) return values.map(Number);
  return choices.some((choice) => typeof choice.value === 'string') ? values.map(String) : values;
}
