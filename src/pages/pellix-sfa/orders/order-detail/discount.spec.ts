/*
 * Checks the steps and the typed totals of a line's discount against tables of cases, limits
 * included.
 */
import { expect, it } from 'vitest';
import { stepDiscount, typedDiscount } from './discount';

it.each([
  [{ user: 7.5, rule: 0 }, 8, 7],
  [{ user: 0, rule: 5 }, 1, 0],
  [{ user: 94, rule: 5.5 }, 94.5, 93],
  [{ user: 95, rule: 5 }, 95, 94],
])('from a discount of %j "+" leads to %d and "-" to %d', (discount, more, less) => {
  expect([stepDiscount(discount, 1), stepDiscount(discount, -1)]).toEqual([more, less]);
});

// "0.3" beside 0.1 has to give exactly 0.2, where subtracting plain floating point numbers gives
// 0.19999999999999998.
it.each([
  ['7,5', 5, 2.5],
  ['3', 5, 0],
  ['0.3', 0.1, 0.2],
  ['100', 0, 100],
  ['120', 0, undefined],
  ['-3', 0, undefined],
  ['', 0, undefined],
])('takes "%s" for the total beside a rule of %d: %s by the user', (text, rule, user) => {
  expect(typedDiscount(text, rule)).toBe(user);
});
