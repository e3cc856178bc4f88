/**
 * Rows that were read again. One whose values are as they were stays the same object, so that only what has changed is
 * drawn anew.
 */
export function keptRows<Row extends { uuid: string }>(rows: readonly Row[], before: readonly Row[] = []): Row[] {
  const known = new Map(before.map((row) => [row.uuid, row]));
  return rows.map((row) => {
    const old = known.get(row.uuid);
    const names = Object.keys(row) as (keyof Row)[];
    return old && names.every((name) => Object.is(old[name], row[name])) ? old : row;
  });
}
