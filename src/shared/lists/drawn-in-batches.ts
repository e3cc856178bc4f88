import { afterRenderEffect, computed, signal, type Signal } from '@angular/core';

/** With hundreds of rows at once a screen would open late. */
const BATCH = 10;

/** Rows that are drawn some at a time, each time once the last ones are there. For field initialisers. */
export function drawnInBatches<Row>(rows: () => readonly Row[]): Signal<Row[]> {
  const room = signal(BATCH);
  const drawn = computed(() => rows().slice(0, room()));
  afterRenderEffect(() => {
    if (drawn().length < rows().length) setTimeout(() => room.update((size) => size + BATCH));
  });
  return drawn;
}
