/*
 * Checks that a step lands on whole packs, stops at 0 and changes nothing without a pack size.
 */
import { expect, it } from 'vitest';
import { stepByPack } from './packs';

it.each([
  [0, 6, 6, 0],
  [6, 6, 12, 0],
  [12, 6, 18, 6],
  [10, 6, 12, 6],
  [3, 5, 5, 0],
  [7, 0, 7, 7],
  [7, null, 7, 7],
])('steps from %i by packs of %j up to %i and down to %i', (quantity, pack, more, less) => {
  expect([stepByPack(quantity, pack, 1), stepByPack(quantity, pack, -1)]).toEqual([more, less]);
});
