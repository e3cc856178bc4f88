import type { Part } from './subject';

/** A row of one of the subject's tables. */
export interface PartRow {
  part: Part;
  uuid: string;
  /** The record that it belongs to, or its own uuid. */
  record: string;
  /** What was written into it last. */
  mark: string;
}

/** Rows whose record is not deleted, and that are not deleted themselves. */
export function partRows(parts: Part[], tables: readonly (readonly object[])[], withDeleted = false): PartRow[] {
  const isLive = (row: object) => withDeleted || !Reflect.get(row, 'deleted_at');
  const records = new Set(tables[0].filter(isLive).map((row) => Reflect.get(row, 'uuid') as string));
  return parts.flatMap((part, place) =>
    tables[place].filter(isLive).flatMap((row) => {
      const uuid = Reflect.get(row, 'uuid') as string;
      const record = part.record ? (Reflect.get(row, part.record) as string) : uuid;
      return records.has(record) ? { part, uuid, record, mark: String(Reflect.get(row, part.column)) } : [];
    }),
  );
}

export function chosenFrom(
  rows: PartRow[],
  place: number,
  fits: (row: PartRow) => boolean = () => true,
): PartRow | undefined {
  const fitting = rows.filter(fits);
  return fitting[place % fitting.length];
}
