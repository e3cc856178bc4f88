import { computed, linkedSignal } from '@angular/core';

/** Rows are the same when they have the same id. What the back end does not have yet goes by its uuid. */
const keyOf = (row: object): unknown => {
  const { id, uuid } = row as { id?: number | null; uuid?: string };
  return id ?? uuid ?? row;
};

/** The rows that a user has ticked, in the order of the ticks. They stay while the list is searched and reloaded. */
export class Selection<Row extends object> {
  private readonly chosen = linkedSignal(() => new Map(this.given().map((row) => [keyOf(row), row])));
  readonly rows = computed(() => [...this.chosen().values()]);

  constructor(
    private readonly given: () => Row[],
    /** A tap on one row takes the tick from the others. */
    readonly ofOne: boolean,
  ) {}

  has(row: Row): boolean {
    return this.chosen().has(keyOf(row));
  }

  toggle(row: Row): void {
    const key = keyOf(row);
    this.chosen.update((chosen) => {
      const next = new Map(this.ofOne ? [] : chosen);
      if (this.ofOne || !next.delete(key)) next.set(key, row);
      return next;
    });
  }

  clear(): void {
    this.chosen.set(new Map());
  }
}

/** What is chosen at first may be an input: it is asked when the list is shown. */
export const selectMany = <Row extends object>(chosen: () => Row[] = () => []) => new Selection(chosen, false);
export const selectOne = <Row extends object>(chosen: () => Row | null | undefined = () => null) =>
  new Selection<Row>(() => [chosen() ?? []].flat() as Row[], true);
