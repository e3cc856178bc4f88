/*
 * Tests how typed quantities move the progress of a promotion, and how a new quantity is spread
 * over existing lines. Each promotion test starts from the same order, which shares its promotion
 * with another one. `figures` shortens the progress to three numbers: progress, allowed benefits
 * and ordered benefits.
 */
import { beforeEach, expect, it } from 'vitest';
import type { DirectOrderProduct } from '../../../../database/entities/orders/direct-order-product';
import { Product } from '../../../../database/entities/products/product';
import type { Promo } from '../../../../services/orders/promo-progress';
import { PromoQuantities } from './promo-quantities';
import { spreadQuantity } from './spread-quantity';

/** For every twelve pieces two benefits, four times at most. */
const PROMO: Promo = {
  campaign: {
    promotion_type_id: 11000001,
    promotion_target: '12',
    promotion_stack_limit: 4,
    promotion_number_of_benefits: 2,
  },
  criteria: new Map([[1, { listprice: 1, volume: 1 }]]),
  benefits: new Set([2, 3]),
};
/**
 * The pack sizes differ on purpose: 6 can be broken while typing, 1 never is, and 2 leaves a rest
 * when the room is odd.
 */
const [paint, brush, roller] = [
  { id: 1, pack_size: 6 },
  { id: 2, pack_size: 1 },
  { id: 3, pack_size: 2 },
].map((values) => new Product(values));

const line = (direct_order_uuid: string, product_id: number, quantity: number, is_benefit = 0) =>
  ({ direct_order_uuid, product_id, quantity, is_benefit }) as DirectOrderProduct;

let quantities: PromoQuantities;
beforeEach(() => {
  // The order has 18 + 6 = 24 of the paint and one brush as a benefit; the other order adds 12 and
  // 2.
  const lines = [line('own', 1, 18), line('own', 1, 6), line('own', 2, 1, 1), line('other', 1, 12), line('other', 2, 2, 1)]; // prettier-ignore
  quantities = new PromoQuantities(PROMO, lines, 'own');
});

const figures = () => {
  const { progress, allowedBenefits, orderedBenefits } = quantities.progress();
  return [progress, allowedBenefits, orderedBenefits];
};

it('measures what is typed together with the other orders, and stays where it was while a pack is broken', () => {
  // 24 + 12 = 36 makes three stacks of 12, so 6 benefits are allowed, and 1 + 2 are ordered.
  expect(figures()).toEqual([36, 6, 3]);
  quantities.choose('criteria', paint, 1);
  // 1 is no whole pack of 6, so the 24 from before still count.
  expect([figures(), quantities.isWrong()]).toEqual([[36, 6, 3], true]);
  quantities.choose('criteria', paint, 36);
  expect([figures(), quantities.isWrong()]).toEqual([[48, 8, 3], false]);
  quantities.choose('criteria', paint, 24);
  // Back at the stored sum, typed or not, nothing differs.
  expect(quantities.isChanged()).toBe(false);
});

it('allows benefits up to the limit, in whole packs', () => {
  quantities.choose('benefits', roller, 9);
  // Room is left for 6 - 3 = 3, which is one pack of 2 rollers. The one that remains still fits a
  // brush.
  expect([quantities.quantityOf('benefits', roller), quantities.isFull(roller), quantities.isFull(brush)]).toEqual([2, true, false]); // prettier-ignore
  quantities.choose('benefits', brush, 9);
  expect([quantities.quantityOf('benefits', brush), quantities.isFull(brush)]).toEqual([2, true]);
});

it('takes the benefits away when a change makes them too many, and not before', () => {
  quantities.choose('benefits', brush, 4);
  // 30 + 12 = 42 is still three stacks, so the 6 benefits stay.
  expect(quantities.choose('criteria', paint, 30)).toBe(false);
  expect(figures()).toEqual([42, 6, 6]);
  // 12 + 12 = 24 allows 4, fewer than the 6 ordered. The brushes go, and the 2 of the other order
  // remain.
  expect(quantities.choose('criteria', paint, 12)).toBe(true);
  expect([figures(), quantities.quantityOf('benefits', brush)]).toEqual([[24, 4, 2], 0]);
  quantities.choose('criteria', paint, 24);
  // Raising the criteria again does not bring the benefits back.
  expect(quantities.changed('benefits')).toMatchObject([{ productId: 2, quantity: 0 }]);
});

// The old sum is 6. For 3, the newest line gives its 2 and is removed, and the next gives the last
// 1.
it.each([
  [12, [{ uuid: 'new', quantity: 8 }], []],
  [5, [{ uuid: 'new', quantity: 1 }], []],
  [3, [{ uuid: 'old', quantity: 3 }], ['new']],
  [0, [], ['new', 'old']],
  [6, [], []],
])('makes lines of 2 and 4 come to %i', (quantity, lines, removed) => {
  const before = [
    { uuid: 'new', quantity: 2 },
    { uuid: 'old', quantity: 4 },
  ];
  expect(spreadQuantity(before, quantity)).toEqual({ lines, removed });
});
