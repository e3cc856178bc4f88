const formats = new Map<string, Intl.DateTimeFormat>();

/**
 * A day as a language writes it, in the years of our calendar. To make a format takes as long as to write many days with
 * it, so that each is made once.
 */
export function dateWords(date: Date, language: string, parts: Intl.DateTimeFormatOptions): string {
  // A screen may be drawn before its day is known, which a format does not forgive.
  if (Number.isNaN(+date)) return '';
  const key = language + JSON.stringify(parts);
  let format = formats.get(key);
  if (!format) {
    format = new Intl.DateTimeFormat(`${language}-u-ca-gregory`, { ...parts, timeZone: 'UTC' });
    formats.set(key, format);
  }
  return format.format(date);
}
