import type { MergeRules, Together } from '../database/merge-rules';
import { UNKNOWN_VALUE, type Values } from '../database/row-notes';
import type { ColumnValue } from '../database/table-info';
import { joinLists } from './join-lists';
import { joinTexts } from './join-texts';
import { joinMembers, splitMembers } from './json-members';

/** A row that was changed here, and what is noted of it. */
export interface NotedRow {
  here: Values;
  /** As the back end had it before the first edit here. */
  base: Values;
  /** What has left since without an answer. Any of it may have arrived. */
  sent: Values[];
}

export interface Versions extends NotedRow {
  /** As the back end has it now: the columns that its answer had. */
  there: Values;
  /** When each side was last written. */
  writtenHere: string;
  writtenThere: string;
  /** Whether a sending is under way, or its outcome was never known. */
  isUnknown: boolean;
}

export interface Merged {
  row: Values;
  /** For the next merge: what was read now is what was there before any edit that is left. */
  base: Values;
  sent: Values[];
  /** Whether the back end has all that is here. */
  isSame: boolean;
  /** The columns in which an edit made here gave way. */
  lost: string[];
  /** A step made here that gave way, since the record had come further there. */
  overruled?: Values;
}

/**
 * The rule for all that several devices write: a column changed on one side only has that side's value; changed on both,
 * the value in the row that was written later holds.
 */
export function mergeRow(
  versions: Versions,
  { together = [], members = [], texts = [], lists = [], workedOut = {} }: MergeRules = {},
): Merged {
  const split = (row: Values) => splitMembers(row, members);
  const [here, there, base] = [versions.here, versions.there, versions.base].map(split);
  const sent = versions.sent.map(split);
  const { writtenHere, writtenThere, isUnknown } = versions;

  const before = valueBefore({ here, base });
  const isEdited = editedIn({ here, base, sent });
  const isChangedThere = (name: string) =>
    before(name) === UNKNOWN_VALUE
      ? !isUnknown
      : !isSame(there[name], before(name)) && !sent.some((row) => isSame(row[name], there[name]));

  // What has left since is as old as that: later edits were of other columns.
  const isLaterThere = (names: string[]) => {
    const since = sent.find((row) => names.every((name) => isSame(row[name], here[name])));
    return writtenThere > String(since?.['updated_at'] ?? writtenHere);
  };

  const joined = (name: string) => {
    const join = texts.includes(name) ? joinTexts : lists.includes(name) ? joinLists : undefined;
    const [mine, theirs, ...origins] = [here[name], there[name], before(name), ...sent.map((row) => row[name])].map(
      (text) => String(text ?? ''),
    );
    return mine === theirs ? undefined : join?.(origins, mine, theirs);
  };

  const lost: string[] = [];
  let overruled: Values | undefined;
  const taken = new Set<string>();
  const row = { ...here };
  const names = Object.keys(there);
  for (const { choice, columns, rank } of unitsOf(names, together, (name) => isEdited(name) || isChangedThere(name))) {
    if (!choice.some(isChangedThere)) continue;
    if (choice.some(isEdited)) {
      const text = joined(choice[0]);
      if (text !== undefined) {
        row[choice[0]] = text;
        continue;
      }
      const lead = rank ? leadOf(rank(here), rank({ ...here, ...there }), rank({ ...here, ...base })) : 0;
      if (lead ? lead < 0 : !isLaterThere(choice)) continue;
      if (lead) overruled = pick(here, columns);
      lost.push(...columns.filter((name) => isEdited(name) && !isSame(here[name], there[name])));
    }
    for (const name of columns) {
      row[name] = there[name];
      taken.add(name);
    }
  }
  for (const [name, workOut] of Object.entries(workedOut)) {
    if (name in there && isEdited(name) && isChangedThere(name)) row[name] = workOut(row);
  }
  return {
    row: joinMembers(row, members),
    base: joinMembers({ ...base, ...there }, members),
    // Only what is still to be sent counts as an edit next time.
    sent: sent.map((each) => {
      const settled = names.filter((name) => taken.has(name) || isSame(each[name], before(name)));
      return joinMembers({ ...each, ...pick(there, settled) }, members);
    }),
    isSame: Object.keys(row).every((name) => isSame(row[name], name in there ? there[name] : before(name))),
    lost,
    overruled,
  };
}

/** Which columns are taken over at once, where those of the choice were changed there: some together, each other alone. */
function unitsOf(names: string[], together: Together[], isChanged: (name: string) => boolean): Together[] {
  const isThere = (name: string) => names.includes(name);
  const chosen = together
    .map((unit) => ({ ...unit, choice: unit.choice.filter(isThere), columns: unit.columns.filter(isThere) }))
    .filter(({ choice }) => choice.some(isChanged))
    .map((unit) => ({ ...unit, columns: [...unit.choice, ...unit.columns] }));
  const grouped = new Set(chosen.flatMap(({ columns }) => columns));
  const alone = names.filter((name) => !grouped.has(name));
  return [...chosen, ...alone.map((name) => ({ choice: [name], columns: [name] }))];
}

/**
 * By how much the record has come further there than here. Nothing where it had come as far before: then it was taken back
 * on purpose.
 */
const leadOf = (here: number, there: number, before: number): number =>
  Math.max(here, there) > before ? there - here : 0;

/** The columns in which the back end may be ahead, since nobody here has changed them or what was chosen with them. */
export function untouchedColumns(row: NotedRow, { together = [] }: MergeRules = {}): string[] {
  const isEdited = editedIn(row);
  const units = unitsOf(Object.keys(row.here), together, isEdited);
  return units.filter(({ choice }) => !choice.some(isEdited)).flatMap(({ columns }) => columns);
}

/** A column that the note lacks was added by an upgrade since: nobody has changed it here. */
const valueBefore =
  ({ here, base }: Pick<NotedRow, 'here' | 'base'>) =>
  (name: string): ColumnValue =>
    name in base ? base[name] : here[name];

/** Also what was changed back counts as long as the change may have arrived. */
function editedIn({ here, base, sent }: NotedRow): (name: string) => boolean {
  const before = valueBefore({ here, base });
  return (name) => [here, ...sent].some((row) => name in row && !isSame(row[name], before(name)));
}

const pick = (row: Values, names: string[]): Values => Object.fromEntries(names.map((name) => [name, row[name]]));

/** The back end writes some days with a time. */
const isSame = (a: ColumnValue, b: ColumnValue): boolean =>
  a === b || (typeof a === 'string' && typeof b === 'string' && withoutMidnight(a) === withoutMidnight(b));

const withoutMidnight = (text: string) => text.replace(/^(\d{4}-\d\d-\d\d) 00:00:00$/, '$1');
