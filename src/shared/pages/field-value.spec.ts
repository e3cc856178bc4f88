/*
 * Tables of inputs and expected results for the way a form turns typed texts, picked dates and
 * stored lists into what it keeps or shows. The default time zone is set before each test and
 * taken back after it, because the date rows compare local with UTC times.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { DateTimeHelper } from '../../core/date-time-helper';
import { chosenValues, pickedValue, shownText, typedValue } from './field-value';

beforeEach(() => DateTimeHelper.setDefaultTimezone('Europe/Amsterdam'));
afterEach(() => DateTimeHelper.setDefaultTimezone(undefined));

// "1,234.567" stays text because its two separators differ, and 9007199254740993 because it is
// past the largest safe integer: as a number it would end in 2.
it.each([
  ['number', '152', 152],
  ['number', '', null],
  ['number', '44.000', 44_000],
  ['number', '1,234,567', 1_234_567],
  ['number', ' -12 000', -12_000],
  ['number', "1'000", 1000],
  // Of these nobody knows what they mean.
  ['number', '2.7', '2.7'],
  ['number', '44.00', '44.00'],
  ['number', '0.500', '0.500'],
  ['number', '1234.567', '1234.567'],
  ['number', '1,234.567', '1,234.567'],
  ['number', '1.2e3', '1.2e3'],
  ['number', '9007199254740991', 9_007_199_254_740_991],
  ['number', '9007199254740993', '9007199254740993'],
  ['decimal', '1.05', 1.05],
  ['decimal', '', null],
  ['text', '007', '007'],
  ['long', null, ''],
] as const)('keeps a %s typed as "%s" as %j', (kind, typed, value) => {
  expect(typedValue(kind, typed)).toBe(value);
});

// In Amsterdam 13:30 UTC on 27 March is 14:30. On 30 March summer time applies, so the same 14:30
// is stored as 12:30 UTC. With nothing stored before, the picked midnight itself is converted.
it.each([
  // A day is the same everywhere; just after midnight its UTC time is still yesterday's.
  ['day', '2026-03-05T00:10:00+01:00', null, '2026-03-05', '2026-03-05'],
  ['time', '2026-03-05T00:10:00+01:00', null, '2026-03-04 23:10:00', '2026-03-05 00:10'],
  // Over the change of the clocks the time of day stays 14:30.
  ['day of time', '2026-03-30T00:00:00+02:00', '2026-03-27 13:30:00', '2026-03-30 12:30:00', '2026-03-30'],
  ['day of time', '2026-03-30T00:00:00+02:00', null, '2026-03-29 22:00:00', '2026-03-30'],
  ['time', '', '2026-03-27 13:30:00', null, ''],
] as const)('keeps a %s picked as "%s" over %j as %j and shows "%s"', (kind, picked, before, stored, shown) => {
  expect(pickedValue(kind, picked, before)).toBe(stored);
  expect(shownText(kind, stored)).toBe(shown);
});

// The type of the choices' values decides whether numbers or texts come out, even for 360001,
// which is not among the choices.
it.each([
  ['[360001,360002]', [360_001, 360_002], ['360001', '360002']],
  ['["360001","360002"]', [360_001, 360_002], ['360001', '360002']],
  ['360001, 360002', [360_001, 360_002], ['360001', '360002']],
  ['[]', [], []],
  ['', [], []],
  [null, [], []],
])('reads what %j holds in the form of the choices', (stored, numbers, texts) => {
  expect(chosenValues(stored, [{ value: 360_002 }])).toEqual(numbers);
  expect(chosenValues(stored, [{ value: '360002' }])).toEqual(texts);
});
