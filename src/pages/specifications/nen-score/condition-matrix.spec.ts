/*
 * Checks the condition table from both sides: from severity, intensity and extent to a condition,
 * and from what a card stores back to an extent. A last table of cases covers the single highest
 * condition that a set of cards yields.
 */
import { expect, it } from 'vitest';
import { Nen2767DefectSeverity } from '../../../database/entities/specifications/nen2767-score-item';
import { highestCondition } from '../../../services/specifications/highest-condition';
import { chosenExtent, extentsOf, INTENSITIES } from './condition-matrix';

const { MINOR, MAJOR, SERIOUS } = Nen2767DefectSeverity;
const GENERAL = 'nenItems.form.scoreOption.general';

// Each group of five digits is one intensity, in the order begin, advanced, end. Its digits run
// from the accidental to the general extent.
it.each([
  [MINOR, '11112 11123 11234'],
  [MAJOR, '11234 12345 23456'],
  [SERIOUS, '11123 11234 12345'],
])('knows the conditions of severity %s', (severity, conditions) => {
  const row = INTENSITIES.map((intensity) => extentsOf(severity, intensity).map(({ condition }) => condition).join('')); // prettier-ignore
  expect(row.join(' ')).toBe(conditions);
});

// For minor defects the begin row is 1 1 1 1 2: condition 2 occurs once and gives the general
// extent, while 1 fits four extents and gives none.
it.each([
  ['as it was chosen', MINOR, 1, GENERAL, GENERAL],
  ['that alone fits the condition', MINOR, 2, null, GENERAL],
  ['that only may fit the condition', MINOR, 1, null, undefined],
  ['of a defect that nobody scored', MINOR, 0, null, undefined],
  ['of a serious defect under its other name', SERIOUS, 1, 'Accidental', 'nenItems.form.scoreOption.accidental'],
])('tells the extent %s', (_, severity, begin_score, begin_score_key, text) => {
  const card = { begin_score, begin_score_key, advanced_score: 0, end_score: 0, advanced_score_key: null, end_score_key: null }; // prettier-ignore
  expect(chosenExtent(card, severity, 'begin')?.text).toBe(text);
});

// Each triple holds begin, advanced and end. In the first case the end of 2 counts for its card,
// although the advanced 3 is higher.
it.each([
  ['the end, where it is worse than the begin', [[1, 3, 2], [2, 0, 0]], 2],
  ['the advanced one, where the end is not worse', [[2, 3, 2]], 3],
  ['the begin, where nothing is worse', [[4, 1, 1], [1, 1, 1]], 4],
  ['nothing without cards', [], 0],
])('counts of each card %s', (_, cards, highest) => {
  const scores = cards.map(([begin_score, advanced_score, end_score]) => ({ begin_score, advanced_score, end_score }));
  expect(highestCondition(scores)).toBe(highest);
}); // prettier-ignore
