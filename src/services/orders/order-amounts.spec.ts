/*
 * Pins down the arithmetic of orders in two tables of cases: totals that must be right to the
 * cent, and the progress of a promotion by value, volume or pieces. Several numbers are picked
 * because floating-point sums or an early rounding would miss them.
 */
import { expect, it } from 'vitest';
import { PromotionType } from '../../database/entities/campaigns/campaign';
import { discountOf, orderTotal, totalBeforeDiscounts, unitPrice, type PricedLine } from './order-amounts';
import { promoProgress, type Promo } from './promo-progress';

const line = (quantity: number, price: number, user = 0, rule = 0): PricedLine => ({
  quantity,
  price,
  user_discount_percentage: user,
  pricing_rule_discount_percentage: rule,
});
/**
 * Half of 1.15 is 0.575, which rounds up to 0.58. Two such lines cost 1.15, not 1.16, because only
 * the sum is rounded.
 */
const half = line(1, 1.15, 50);
/**
 * As a benefit it uses its total discount of 99 percent: 6 × 100 leaves 6.
 */
const benefit = { ...line(6, 100), total_discount_percentage: 99, is_benefit: 1 };

it.each([
  ['half a cent', [half], 0.58, 1.15],
  ['two halves', [half, half], 1.15, 2.3],
  ['a unit price with fractions of a cent', [line(12, 9.99, 7.5)], 110.89, 119.88],
  ['a discount of a rule and one of the user', [line(3, 20, 3, 5)], 55.2, 60],
  ['a net price', [line(3, 16, 10)], 43.2, 48],
  ['a benefit', [benefit], 6, 600],
  ['large amounts', [line(99_999, 1_234_567.89)], 123_455_554_432.11, 123_455_554_432.11],
  ['no line', [], 0, 0],
])('%s', (_, lines, total, before) => {
  expect([orderTotal(lines), totalBeforeDiscounts(lines)]).toEqual([total, before]);
});

it('adds discounts up and rounds the price of a unit', () => {
  // Plain addition of 0.1 and 0.2 would give 0.30000000000000004 and fail `toBe`.
  expect(discountOf(line(1, 1, 0.1, 0.2))).toBe(0.3);
  // The unit price is 9.24075 before rounding. Twelve times the rounded 9.24 is 110.88, a cent
  // less than the total of 110.89 expected above.
  expect([unitPrice(line(12, 9.99, 7.5)), unitPrice(benefit)]).toEqual([9.24, 1]);
});

const { QUANTITY, VOLUME, VALUE } = PromotionType;
const promo = (type: PromotionType, target: string | null, stacks: number | null): Promo => ({
  campaign: {
    promotion_type_id: type,
    promotion_target: target,
    promotion_stack_limit: stacks,
    promotion_number_of_benefits: 3,
  },
  criteria: new Map([
    [1, { listprice: 4.35, volume: 5 }],
    [2, undefined],
  ]),
  benefits: new Set([9]),
});

// `is` lists progress, current target, highest target, stacks and allowed benefits. By volume, 100
// pieces of 5 make 500; 120 fits in four times, but the limit of 3 holds it at 360 and 3 × 3 = 9
// benefits. By value, 100 × 4.35 must reach 435, though floating point gives slightly less.
it.each([
  { what: 'value, reached to the cent', promo: promo(VALUE, '435', 4), is: [435, 870, 1740, 1, 3] },
  { what: 'volume, past the last stack', promo: promo(VOLUME, '120', 3), is: [500, 360, 360, 3, 9] },
  { what: 'pieces, one short', promo: promo(QUANTITY, '101', 4), is: [100, 101, 404, 0, 0] },
  { what: 'no target', promo: promo(QUANTITY, '', 4), is: [100, 0, 0, 4, 12] },
  { what: 'no limit', promo: promo(QUANTITY, '10', null), is: [100, 0, 0, 0, 0] },
  { what: 'no promotion', promo: null, is: [0, 0, 0, 0, 0] },
])('a promotion by $what', ({ promo, is }) => {
  // Progress counts 60 + 40 pieces of product 1. Product 2 has no criterion, and benefit lines add
  // nothing to it.
  const lines = [
    { product_id: 1, quantity: 60, is_benefit: 0 },
    { product_id: 1, quantity: 40, is_benefit: 0 },
    { product_id: 2, quantity: 500, is_benefit: 0 },
    { product_id: 1, quantity: 7, is_benefit: 1 },
    { product_id: 9, quantity: 2, is_benefit: 1 },
  ];
  const { progress, currentTarget, maxTarget, stacks, allowedBenefits, orderedBenefits } = promoProgress(promo, lines);
  expect([progress, currentTarget, maxTarget, stacks, allowedBenefits]).toEqual(is);
  // Those that the promotion no longer gives as well.
  expect(orderedBenefits).toBe(9);
});
