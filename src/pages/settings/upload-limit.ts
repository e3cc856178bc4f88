/** Each upload carries the whole database. */
export const DAILY_UPLOADS = 2;

/** How often the database was sent on a day, from the record that the upload leaves: {"date": ..., "uploads": ...}. */
export function uploadsOf(day: string, stored: string | null): number {
  const record = parse(stored);
  return record?.date === day ? Number(record.uploads) || 0 : 0;
}

function parse(stored: string | null): { date?: unknown; uploads?: unknown } | null {
  try {
    return JSON.parse(stored || 'null');
  } catch {
    // Only a counter: one that cannot be read must not close the way to the support.
    return null;
  }
}
