import { shownText } from './field-value';

/** The name of a record with its number, once the back end has given it one. */
export const numberedName = (name: string | null | undefined, record: { id: number | null; paddedId: string }) =>
  record.id ? `${name ?? ''} (${record.paddedId})` : name;

/** Who wrote something, and when. */
export const written = (by: string | null | undefined, at: string | null): string =>
  [by, shownText('time', at) || 'N/A'].filter(Boolean).join(', ');

/** The name of an account that a read has joined under this alias. It may have only a second name. */
export const joinedAccountName = (alias: string) => (record: object) =>
  String(Reflect.get(record, `${alias}_name`) || Reflect.get(record, `${alias}_name2`) || '');
