/*
 * Tests the date, text, filter and number helpers, mostly by tables of input and expected text.
 * Pipes with dependencies come from an injector, the others are simply constructed. The time zone
 * and the language of `dayjs` are shared by all tests, so both are put back after each one. Where
 * the language changes, the same pipe is asked again with the same input, so that a text
 * remembered from the former language would show.
 */
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import { DateTimeHelper } from '../../core/date-time-helper';
import { dayjs } from '../../core/time-zone';
import { TranslationService } from '../../core/translation.service';
import { CustomDateTimeFormatPipe } from './custom-date-time-format.pipe';
import { DateFormatPipe } from './date-format.pipe';
import { DefaultValuePipe } from './default-value.pipe';
import { FilterByPropertiesPipe } from './filter-by-properties.pipe';
import { MoneyPipe } from './money.pipe';
import { distanceText, plainNumber } from './number-text';

// One hour ahead of UTC in winter and two in summer: 23:30 on 31 January is 00:30 on 1 February
// there, and 22:30 on 1 July is 00:30 on 2 July.
beforeEach(() => DateTimeHelper.setDefaultTimezone('Europe/Amsterdam'));
afterEach(() => {
  DateTimeHelper.setDefaultTimezone(undefined);
  dayjs.locale('en');
});

describe('dateFormat', () => {
  it.each([
    ['2024-01-31 23:30:00', 'YYYY-MM-DD', true, '2024-02-01'],
    ['2024-01-31 23:30:00', 'YYYY-MM-DD', false, '2024-01-31'],
    ['2024-07-01 22:30:00', 'YYYY-MM-DD HH:mm', true, '2024-07-02 00:30'],
    ['2024-05-01T12:00:00+02:00', 'HH:mm', true, '12:00'],
    ['2024-05-01T23:30:00-05:00', 'YYYY-MM-DD HH:mm', false, '2024-05-01 23:30'],
    // A day is that day in every zone.
    ['2024-05-01', 'YYYY-MM-DD HH:mm', true, '2024-05-01 00:00'],
    ['2024-05-01', 'YYYY-MM-DD', false, '2024-05-01'],
    ['', 'YYYY', true, 'N/A'],
    [null, 'YYYY', true, 'N/A'],
    [undefined, 'YYYY', false, 'N/A'],
  ])('shows %s as %s, from UTC: %s', (value, format, utc, text) => {
    const pipe = createInjector(platformProviders()).get(DateFormatPipe);
    expect(pipe.transform(value, format, utc)).toBe(text);
  });

  it('keeps the day of a user west of Greenwich', () => {
    // Taken as midnight in UTC, the day would begin at 20:00 on 30 April here and show the wrong
    // date.
    DateTimeHelper.setDefaultTimezone('America/New_York');
    const pipe = createInjector(platformProviders()).get(DateFormatPipe);
    expect(pipe.transform('2024-05-01', 'YYYY-MM-DD')).toBe('2024-05-01');
  });
});

it('both date pipes follow a change of language', async () => {
  const injector = createInjector(platformProviders());
  const inZone = injector.get(DateFormatPipe);
  const asWritten = injector.get(CustomDateTimeFormatPipe);
  const texts = () => [inZone.transform('2024-03-04 12:00:00', 'MMMM'), asWritten.transform('2024-03-04', 'dddd')];
  expect(texts()).toEqual(['March', 'Monday']);
  await injector.get(TranslationService).changeLanguage('de');
  expect(texts()).toEqual(['März', 'Montag']);
});

// In `dayjs` itself `d` is the day of the week, which would give 1 for this Monday. The pipe has
// to give the day of the month, 4.
it.each([
  ['2024-03-04', 'd', '4'],
  ['2024-03-04', 'DDDD', 'Monday, March 4, 2024'],
  [null, 'd', ''],
])('customDateTimeFormat writes %s with "%s" as "%s"', (value, format, text) => {
  expect(createInjector(platformProviders()).get(CustomDateTimeFormatPipe).transform(value, format)).toBe(text);
});

// Whatever is falsy gives way to the placeholder, the number 0 and `false` included. The text "0"
// is truthy and stays.
it.each([
  [0, undefined, 'common.na'],
  [false, undefined, 'common.na'],
  [null, undefined, 'common.na'],
  ['', 'accounts.none', 'accounts.none'],
  [12, undefined, '12'],
  ['0', undefined, '0'],
])('default gives for %s with the placeholder %s "%s"', (value, placeholder, text) => {
  expect(new DefaultValuePipe().transform(value, placeholder)).toBe(text);
});

// Without a number of decimals there are two; with 0, 98765.6 is rounded to 98,766. A missing
// amount must give an empty text even with a currency, although `+null` would be 0.
it.each([
  [1234.5, 'EUR', undefined, '1,234.50 EUR', '1.234,50 EUR'],
  ['0.00', 'EUR', undefined, '0.00 EUR', '0,00 EUR'],
  [98765.6, 'EUR', 0, '98,766 EUR', '98.766 EUR'],
  [12, null, undefined, '12.00', '12,00'],
  [null, 'EUR', undefined, '', ''],
])(
  'money writes %s with "%s" and %s decimals as "%s", in German as "%s"',
  async (amount, currency, digits, ...texts) => {
    // No texts are loaded, so translating "EUR" gives the key back, which stands for a currency
    // given as a code.
    const injector = createInjector([...platformProviders(), provideTranslateService()]);
    const pipe = injector.get(MoneyPipe);
    const english = pipe.transform(amount, currency, digits);
    await injector.get(TranslationService).changeLanguage('de');
    expect([english, pipe.transform(amount, currency, digits)]).toEqual(texts);
  },
);

describe('filterByProperties', () => {
  class Person {
    constructor(
      readonly name: string,
      readonly city: string | null,
      readonly visits: number,
    ) {}
    /**
     * A getter lives on the prototype, so `Object.hasOwn` is false for it and the filter passes it
     * over.
     */
    get label(): string {
      return `${this.name} in ${this.city}`;
    }
  }
  // The empty values matter: 0 visits are not found by "0", while the 10 of the other person are,
  // and a city of null does not match "null".
  const eva = new Person('Eva', 'Utrecht', 0);
  const max = new Person('Max', null, 10);
  const people = [eva, max];

  it.each([
    ['UTR', ['name', 'city'], [eva]],
    ['a', ['name'], [eva, max]],
    ['1', ['visits'], [max]],
    ['0', ['visits'], [max]],
    ['null', ['city'], []],
    // What is only derived is not searched.
    ['in', ['label'], []],
  ])('finds "%s" in %s', (term, properties, found) => {
    expect(new FilterByPropertiesPipe().transform(people, term, properties)).toEqual(found);
  });

  // `toBe` asks for the very same array, not an equal copy.
  it('gives the same list without a term, properties or items', () => {
    const pipe = new FilterByPropertiesPipe();
    expect(pipe.transform(people, '', ['name'])).toBe(people);
    expect(pipe.transform(people, 'x', [])).toBe(people);
    expect(pipe.transform(null, 'x', ['name'])).toBeNull();
  });
});

// With groups the first would be 19,419.625, and with the usual limit of three decimals the sum
// would shrink to 0,3.
it.each([
  ['en', 19419.625, '19419.625'],
  ['de', 19419.625, '19419,625'],
  ['fr', 0.1 + 0.2, '0,30000000000000004'],
  // A year or a number of a store has no groups.
  ['hu', 2026, '2026'],
])('writes a plain number in "%s": %d as "%s"', (language, value, text) => {
  expect(plainNumber(value, language)).toBe(text);
});

it.each([
  ['en', 999, '999 m'],
  ['en', 1000, '1 km'],
  ['de', 12_345, '12,3 km'],
])('writes a distance in "%s": %d as "%s"', (language, metres, text) => {
  expect(distanceText(metres, language)).toBe(text);
});
