/** Each upload carries the whole database. */
export const DAILY_UPLOADS = 2;

/** How often a user's database was sent on a day. */
interface Uploads {
  date: string;
  uploads: number;
}

/** The number of a day, from the record that the last upload left. */
export function uploadsOf(day: string, stored: string | null): number {
  const record = parse(stored);
  return record?.date === day ? Number(record.uploads) || 0 : 0;
}

/** The record after one more upload. */
export function countUpload(day: string, stored: string | null): string {
  return JSON.stringify({ date: day, uploads: uploadsOf(day, stored) + 1 } satisfies Uploads);
}

function parse(stored: string | null): Partial<Uploads> | null {
  try {
    return JSON.parse(stored || 'null');
  } catch {
    // Only a counter: one that cannot be read must not close the way to the support.
    return null;
  }
}
