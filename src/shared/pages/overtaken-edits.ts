import type { EntityClass } from '../../database/entity';
import { joinTexts } from '../../sync/join-texts';

type Values = ReadonlyMap<string, unknown>;

/** Values under these names, as a record has them. */
export const valuesOf = (record: object | undefined, names: Iterable<string>): Map<string, unknown> =>
  new Map([...names].map((name) => [name, record && Reflect.get(record, name)]));

/** The names of edited fields whose stored value has changed since the user began to edit them, and that a save overwrites. */
export function overtakenEdits(edits: Values, begun: Values, stored: object | undefined): string[] {
  const saved = joinedEdits(edits, begun, stored);
  return changedBelow(edits, begun, stored).filter((name) => saved.get(name) === edits.get(name));
}

/** The edits as a save writes them: a long text has what was stored meanwhile in other places of it. */
export function joinedEdits(edits: Values, begun: Values, stored: object | undefined): Values {
  const texts = (stored?.constructor as EntityClass | undefined)?.merging?.texts ?? [];
  const joined = new Map(edits);
  for (const name of changedBelow(edits, begun, stored).filter((name) => texts.includes(name))) {
    const [before, typed, now] = [begun.get(name), edits.get(name), Reflect.get(stored!, name)].map(asText);
    const text = joinTexts([before], typed, now);
    if (text !== undefined) joined.set(name, text);
  }
  return joined;
}

/** Those that now have another stored value, which is not that of the user. */
function changedBelow(edits: Values, begun: Values, stored: object | undefined): string[] {
  const now = valuesOf(stored, edits.keys());
  return [...edits.keys()].filter(
    (name) => !isSame(now.get(name), begun.get(name)) && !isSame(now.get(name), edits.get(name)),
  );
}

/** As they would be stored: no value is an empty text, and "152" is 152. */
const isSame = (one: unknown, other: unknown): boolean => asText(one) === asText(other);
const asText = (value: unknown): string =>
  typeof value === 'object' && value ? JSON.stringify(value) : String((value as string | undefined) ?? '');
