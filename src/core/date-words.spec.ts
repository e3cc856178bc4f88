/*
 * Checks the wording of days in English and Dutch.
 */
import { expect, it } from 'vitest';
import { dateWords } from './date-words';

it('writes a day in each language and form, and nothing while it is not known', () => {
  // A date without a time parses as midnight UTC and is written in UTC, so no zone shifts the day.
  const words = (day: string, language: string, parts: Intl.DateTimeFormatOptions) =>
    dateWords(new Date(day), language, parts);
  const day = { day: 'numeric', month: 'long' } as const;
  expect([words('2024-05-01', 'en', day), words('2024-05-02', 'nl', day)]).toEqual(['May 1', '2 mei']);
  expect(words('2024-05-02', 'en', { dateStyle: 'full' })).toBe('Thursday, May 2, 2024');
  expect(words('', 'en', day)).toBe('');
});
