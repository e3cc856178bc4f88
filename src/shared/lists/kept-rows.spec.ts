/*
 * Checks that rows read again come in their new order, and that an equal copy gives way to the
 * earlier object, which toBe proves by identity.
 */
import { expect, it } from 'vitest';
import { keptRows } from './kept-rows';

it('keeps the rows that are as they were, in the order of the new ones', () => {
  const [same, changed, gone] = ['a', 'b', 'c'].map((uuid) => ({ uuid, quantity: 1, note: null as string | null }));
  const rows = keptRows(
    [{ ...changed, note: 'two' }, { uuid: 'd', quantity: 1, note: null }, { ...same }],
    [same, changed, gone],
  );
  expect(rows.map(({ uuid, note }) => [uuid, note])).toEqual([['b', 'two'], ['d', null], ['a', null]]); // prettier-ignore
  expect(rows[2]).toBe(same);
});
