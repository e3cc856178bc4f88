const formats = new Map<string, Intl.NumberFormat>();

/** A number as a language writes it. To make a format takes as long as to write a hundred numbers with it. */
export function numberText(value: number, language: string, options: Intl.NumberFormatOptions = {}): string {
  const key = language + JSON.stringify(options);
  let format = formats.get(key);
  if (!format) formats.set(key, (format = new Intl.NumberFormat(language, options)));
  return format.format(value);
}

/** What is no amount, such as an area or a year: without groups and with all its decimals. */
export const plainNumber = (value: number, language: string) =>
  numberText(value, language, { useGrouping: false, maximumFractionDigits: 20 });

/** How far it is: in metres, and from one kilometre on in kilometres. */
export function distanceText(metres: number, language: string): string {
  const [value, unit] = metres < 1000 ? [metres, 'meter'] : [metres / 1000, 'kilometer'];
  return numberText(value, language, { style: 'unit', unit, maximumFractionDigits: unit === 'meter' ? 0 : 1 });
}
