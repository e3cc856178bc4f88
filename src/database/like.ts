import type { Condition } from './where-query';

/** Whether a text has a pattern in it, in whatever case: alone, "like" sees that of English letters only. */
export function like(column: string, pattern: string): Condition {
  const values = spellings(pattern);
  return { sql: `(${values.map(() => `${column} LIKE ?`).join(' OR ')})`, values };
}

/** A text in small letters, in capitals, and with a capital at the start of each word, as far as "like" tells them apart. */
export function spellings(text: string): string[] {
  // Turkish has another capital for "i": most texts with one come without, and are not worth a second look.
  if (!/[^ -~]|\bi/i.test(text)) return [text];
  const lower = text.toLowerCase();
  const capitals = ['en', 'tr'].flatMap((language) => [
    lower.toLocaleUpperCase(language),
    lower.replace(/(?<!\p{L})\p{L}/gu, (letter) => letter.toLocaleUpperCase(language)),
  ]);
  const seenByLike = (spelling: string) => spelling.replace(/[A-Z]/g, (letter) => letter.toLowerCase());
  return [...new Map([text, lower, ...capitals].map((spelling) => [seenByLike(spelling), spelling])).values()];
}
