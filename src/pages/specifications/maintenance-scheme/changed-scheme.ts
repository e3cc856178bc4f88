import { schemeIn, SpecificationSurface } from '../../../database/entities/specifications/specification-surface';

/** The years that schemes show: `count` of them after the first one. */
export interface SchemeYears {
  start: number;
  count: number;
}

export interface SchemeChange {
  before: SchemeYears;
  now: SchemeYears;
  /** Marks set by hand, by the place of their year after the first one; an empty text takes one away. */
  marks?: ReadonlyMap<number, string>;
}

/** The last year of a scheme has an entry, also when nothing is due in it. */
const END = ' ';

/**
 * A scheme as its text would be. All marks move with the first year, also those outside the years shown; only a smaller
 * number of years cuts off what lies behind them.
 */
export function changedScheme(text: string | null, { before, now, marks }: SchemeChange): string | null {
  const isSame = before.start === now.start && before.count === now.count && !marks?.size;
  const scheme = isSame ? undefined : schemeIn(text);
  if (!scheme) return text;
  const entries = Object.entries(scheme).map(([year, mark]) => [Number(year) - before.start, mark] as const);
  let places = new Map([...entries, ...(marks ?? [])]);
  if (now.count < before.count) places = new Map([...places].filter(([place]) => place <= now.count));
  if (now.count !== before.count && !places.get(now.count)) places.set(now.count, END);
  const cells = [...places].map(([place, value]) => ({ year: now.start + place, value }));
  return new SpecificationSurface().maintenanceSchemeToString(cells);
}
