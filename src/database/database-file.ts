import { DatabaseError } from './database-error';

const PREFIX = 'brisacrm.';
const SUFFIX = '.sqlite';

/** The file store reads names as addresses, so everything but plain letters, digits, "_", ".", "@" and "-" is encoded. */
const encoded = (name: string) =>
  [...name].map((letter) => (/[\w.@-]/.test(letter) ? letter : percent(letter))).join('');

const percent = (letter: string) =>
  [...new TextEncoder().encode(letter)].map((byte) => `%${byte.toString(16).toUpperCase().padStart(2, '0')}`).join('');

export function databaseFile(username: string): string {
  if (!username?.trim()) throw new DatabaseError('bad-input', 'A database belongs to a user: the user name is empty');
  return `${PREFIX}${encoded(username)}${SUFFIX}`;
}

/** The user whose database a file is, or nothing when it is none. */
export function userOfFile(file: string): string | undefined {
  if (!file.startsWith(PREFIX) || !file.endsWith(SUFFIX)) return undefined;
  return decodeURIComponent(file.slice(PREFIX.length, -SUFFIX.length)) || undefined;
}
