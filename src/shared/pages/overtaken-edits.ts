type Values = ReadonlyMap<string, unknown>;

/** Values under these names, as a record has them. */
export const valuesOf = (record: object | undefined, names: Iterable<string>): Map<string, unknown> =>
  new Map([...names].map((name) => [name, record && Reflect.get(record, name)]));

/**
 * The names of edited fields whose stored value has changed since the user began to edit them, to another one than his.
 */
export function overtakenEdits(edits: Values, begun: Values, stored: object | undefined): string[] {
  const now = valuesOf(stored, edits.keys());
  return [...edits.keys()].filter(
    (name) => !isSame(now.get(name), begun.get(name)) && !isSame(now.get(name), edits.get(name)),
  );
}

/** As they would be stored: no value is an empty text, and "152" is 152. */
const isSame = (one: unknown, other: unknown): boolean => asText(one) === asText(other);
const asText = (value: unknown): string =>
  typeof value === 'object' && value ? JSON.stringify(value) : String((value as string | undefined) ?? '');
