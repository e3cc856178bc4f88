import { expect, it } from 'vitest';
import { paintValue } from './paint-value';

it.each([
  [1234.5, 'EUR', '€ 1.234,50'],
  [1234.5, '', '€ 1.234,50'],
  [45000, 'euro', '45.000 euro'],
  [0, 'EUR', ''],
  [null, 'EUR', ''],
])('writes %j %j as "%s"', (value, currency, text) => {
  // The sign keeps its amount on the same line.
  expect(paintValue(value, currency).replace(/\u00a0/g, ' ')).toBe(text);
});
