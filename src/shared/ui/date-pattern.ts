/** Screens write dates in the patterns of the framework; the date library, which knows the language, has others. */
export function datePattern(pattern: string): string {
  return pattern
    .replace(/[yd]/g, (letter) => letter.toUpperCase())
    .replace(/E+/g, ({ length }) => 'd'.repeat(length > 3 ? 4 : 3));
}
