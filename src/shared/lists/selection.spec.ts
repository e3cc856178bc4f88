/*
 * Checks how ticks are kept when several rows or just one can be chosen, by toggling rows and
 * reading the choice back.
 */
import { signal } from '@angular/core';
import { expect, it } from 'vitest';
import { selectMany, selectOne } from './selection';

/**
 * Makes a new object at each call, as a fresh read would, so comparing by object would fail these
 * tests.
 */
const row = (id: number | null, uuid = `uuid-${id}`) => ({ id, uuid });
const ids = (rows: { id: number | null }[]) => rows.map(({ id }) => id);

it('keeps ticks by id, in the order of the ticks, through rows that are read again', () => {
  const given = signal([row(7)]);
  const chosen = selectMany(given);
  // The second 3 takes its tick away again: 7 was given, 5 and 4 follow.
  for (const id of [3, 5, 3, 4]) chosen.toggle(row(id));
  expect(ids(chosen.rows())).toEqual([7, 5, 4]);
  chosen.toggle(row(7));
  expect([5, 7].map((id) => chosen.has(row(id)))).toEqual([true, false]);

  // Two new records have no id yet.
  chosen.toggle(row(null, 'a'));
  // Joins 5, 4 and "a". Were the null ids compared, it would untick "a" instead.
  chosen.toggle(row(null, 'b'));
  expect(chosen.rows()).toHaveLength(4);
});

it('moves the tick where one row can be chosen', () => {
  const chosen = selectOne(() => row(1));
  expect(ids(chosen.rows())).toEqual([1]);
  chosen.toggle(row(2));
  // A second toggle of the chosen row leaves it chosen.
  chosen.toggle(row(2));
  expect(ids(chosen.rows())).toEqual([2]);
});
