import { numberText } from '../../../shared/pipes/number-text';

/** What the paint of a building is worth, as it is written in the Netherlands: "€ 1.234,50". Nothing for none. */
export function paintValue(value: number | null, currency: string | null): string {
  if (!value) return '';
  try {
    return numberText(value, 'nl', { style: 'currency', currency: currency || 'EUR' });
  } catch {
    // The back end keeps any text there, and browsers take codes of three letters only.
    return `${numberText(value, 'nl')} ${currency}`;
  }
}
