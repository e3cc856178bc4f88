/** As the catalogue names what it has: "V2 - Clean and sand". Not everything has a code. */
export const codedName = (code: string | null | undefined, name: string | null): string =>
  [code, name].filter(Boolean).join(' - ');
