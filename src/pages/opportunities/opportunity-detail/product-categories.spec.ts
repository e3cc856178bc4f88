/*
 * Checks that the table leaves out no category or sub-category, names no unknown one, and has no
 * entry for an unknown id.
 */
import { expect, it } from 'vitest';
import { belongingTo } from './product-categories';

it('offers every category and sub-category somewhere, and all of them below an unknown item', () => {
  const idsFrom = (first: number, count: number) => Array.from({ length: count }, (_, place) => first + place);
  // The Set drops items that belong to several. Sorting as text matches the numeric order because
  // all these ids have seven digits.
  const below = (ids: number[]) => [...new Set(ids.flatMap((id) => belongingTo(id)!))].sort();
  expect(below(idsFrom(8920001, 4))).toEqual(idsFrom(8930001, 23));
  expect(below(idsFrom(8930001, 23))).toEqual(idsFrom(8940001, 112));
  expect(belongingTo(8920004)).toEqual([8930017, 8930018, 8930019, 8930023]);
  expect(belongingTo(8930019)).toHaveLength(15);
  expect(belongingTo(8920005)).toBeUndefined();
});
