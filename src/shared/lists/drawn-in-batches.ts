import { afterRenderEffect, computed, linkedSignal, type Signal } from '@angular/core';

export interface Batches {
  /** With hundreds of rows at once a screen would open late. */
  size?: number;
  /** Which list it is, where one takes the place of another: each begins with its first rows. */
  list?: () => unknown;
}

/**
 * Rows that are drawn some at a time. In the frame between them the user sees the last ones, and his taps are taken. For
 * field initialisers.
 */
export function drawnInBatches<Row>(
  rows: () => readonly Row[],
  { size = 10, list = () => undefined }: Batches = {},
): Signal<Row[]> {
  const room = linkedSignal({ source: list, computation: () => size });
  const drawn = computed(() => rows().slice(0, room()));
  afterRenderEffect(() => {
    if (drawn().length >= rows().length) return;
    requestAnimationFrame(() => setTimeout(() => room.update((drawn) => drawn + size)));
  });
  return drawn;
}
