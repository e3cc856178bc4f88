import type { Attachment } from '../../../database/entities/system/attachment';

/** The number that the generator gave a report. Some have their data as a text within the list; unreadable data has none. */
export function versionOf(report: Pick<Attachment, 'metadata'>): unknown {
  try {
    let entries: unknown = report.metadata;
    if (Array.isArray(entries) && entries.length === 1 && typeof entries[0] === 'string') {
      entries = JSON.parse(entries[0]);
    }
    return [entries].flat().reduce<unknown>((found, entry) => (entry as { version?: unknown }).version ?? found, null);
  } catch {
    return null;
  }
}
