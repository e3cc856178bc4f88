/*
 * Checks the computed probabilities and yearly value of an opportunity, and how its competitor ids
 * pass between a list and JSON text.
 */
import { describe, expect, it } from 'vitest';
import { Opportunity } from './opportunity';

describe('Opportunity', () => {
  it.each([
    [50, 80, 40, 400],
    [25, 50, 12.5, 125],
    [null, 80, 0, 0],
  ])(
    'of %j % technical and %j % commercial probability is worth its share',
    (technical, commercial, overall, value) => {
      // The second case works out as 25 * 50 / 100 = 12.5, which leaves 125 of 1000. A null
      // probability counts as 0.
      const opportunity = new Opportunity({
        technical_probability_percentage: technical,
        commercial_probability_percentage: commercial,
        estimated_yearly_value: 1000,
      });
      expect(opportunity).toMatchObject({
        overall_probability_calc: overall,
        probability_percentage_calc: overall,
        probability_adjusted_yearly_value_calc: value,
      });
    },
  );

  // JSON that parses but is no list, such as 'null' or an object, has to read as an empty list,
  // just like a null column.
  it.each([
    ['["3",7]', [3, 7]],
    ['[]', []],
    ['null', []],
    ['{"id":3}', []],
    [null, []],
  ])('reads the competitors %j', (competitors_ids, ids) => {
    expect(new Opportunity({ competitors_ids }).competitors).toEqual(ids);
  });

  it('keeps chosen competitors as one JSON text', () => {
    const opportunity = new Opportunity({ competitors: [3, 7] });
    expect(opportunity.competitors_ids).toBe('[3,7]');
    opportunity.competitors = [];
    expect(opportunity.competitors_ids).toBe('[]');
  });
});
