import { shownText } from './field-value';

/** The name of a record with its number, once the back end has given it one. */
export const numberedName = (name: string | null | undefined, record: { id: number | null; paddedId: string }) =>
  record.id ? `${name ?? ''} (${record.paddedId})` : name;

/** Who wrote something, and when. */
export const written = (by: string | null | undefined, at: string | null): string =>
  [by, shownText('time', at) || 'N/A'].filter(Boolean).join(', ');
