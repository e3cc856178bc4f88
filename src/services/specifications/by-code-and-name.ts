interface Coded {
  code?: string | null;
  name?: string | null;
}

const { compare } = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** The order in which people look things up: V2 comes before V10. */
export const byCodeAndName = (a: Coded, b: Coded): number =>
  compare(a.code ?? '', b.code ?? '') || compare(a.name ?? '', b.name ?? '');
