import type { Condition } from './where-query';

/**
 * Whether a column matches a pattern, in small letters or capitals. SQLite's LIKE alone takes them for the same only in
 * English letters.
 */
export function like(column: string, pattern: string): Condition {
  const values = spellings(pattern);
  return { sql: `(${values.map(() => `${column} LIKE ?`).join(' OR ')})`, values };
}

/** A text in small letters, in capitals, and with a capital at the start of each word, as far as "like" tells them apart. */
export function spellings(text: string): string[] {
  // For English letters LIKE alone is enough. But Turkish has another capital for "i": a word that begins with it needs
  // the other spellings as well. Within words such a capital is too rare to search longer for it.
  if (!/[^ -~]|\bi/i.test(text)) return [text];
  const lower = text.toLowerCase();
  const capitals = ['en', 'tr'].flatMap((language) => [
    lower.toLocaleUpperCase(language),
    lower.replace(/(?<!\p{L})\p{L}/gu, (letter) => letter.toLocaleUpperCase(language)),
  ]);
  const seenByLike = (spelling: string) => spelling.replace(/[A-Z]/g, (letter) => letter.toLowerCase());
  return [...new Map([text, lower, ...capitals].map((spelling) => [seenByLike(spelling), spelling])).values()];
}
