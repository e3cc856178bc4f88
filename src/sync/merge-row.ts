import type { MergeRules, Together } from '../database/merge-rules';
import { UNKNOWN_VALUE, type Values } from '../database/row-notes';
import type { ColumnValue } from '../database/table-info';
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
  isLaterThere: boolean;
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
  /** Columns in which a step made here gave way, since the record had come further there. */
  overruled: string[];
}

/**
 * The rule for all that several devices write: a column changed on one side only has that side's value; changed on both,
 * the value in the row that was written later holds.
 */
export function mergeRow(versions: Versions, { together = [], members = [], workedOut = {} }: MergeRules = {}): Merged {
  const split = (row: Values) => splitMembers(row, members);
  const [here, there, base] = [versions.here, versions.there, versions.base].map(split);
  const sent = versions.sent.map(split);
  const { isLaterThere, isUnknown } = versions;

  const before = valueBefore({ here, base });
  const isEdited = editedIn({ here, base, sent });
  const isChangedThere = (name: string) =>
    before(name) === UNKNOWN_VALUE
      ? !isUnknown
      : !isSame(there[name], before(name)) && !sent.some((row) => isSame(row[name], there[name]));

  const overruled: string[] = [];
  const isTaken = ({ columns, rank }: Together): boolean => {
    if (!columns.some(isChangedThere)) return false;
    if (!columns.some(isEdited)) return true;
    if (!rank) return isLaterThere;
    const known = Object.fromEntries(Object.keys(here).map((name) => [name, before(name)]));
    const [ranksHere, ranksThere, ranksBefore] = [here, { ...here, ...there }, known].map(rank);
    // What had come as far before was taken back on purpose.
    if (ranksHere === ranksThere || Math.max(ranksHere, ranksThere) <= ranksBefore) return isLaterThere;
    if (ranksThere > ranksHere) overruled.push(...columns);
    return ranksThere > ranksHere;
  };

  const grouped = new Set(together.flatMap(({ columns }) => columns));
  const alone = Object.keys(there).filter((name) => !grouped.has(name));
  const row = { ...here };
  for (const unit of [...together, ...alone.map((name): Together => ({ columns: [name] }))]) {
    const columns = unit.columns.filter((name) => name in there);
    if (isTaken({ ...unit, columns })) for (const name of columns) row[name] = there[name];
  }
  for (const [name, workOut] of Object.entries(workedOut)) {
    if (name in there && isEdited(name) && isChangedThere(name)) row[name] = workOut(row);
  }
  return {
    row: joinMembers(row, members),
    base: joinMembers({ ...base, ...there }, members),
    sent: sent.map((each) => {
      const untouched = Object.keys(each).filter((name) => name in there && isSame(each[name], before(name)));
      return joinMembers({ ...each, ...pick(there, untouched) }, members);
    }),
    isSame: Object.keys(row).every((name) => isSame(row[name], name in there ? there[name] : before(name))),
    overruled,
  };
}

/** The columns in which the back end may be ahead, since nobody here has changed them or what was chosen with them. */
export function untouchedColumns(row: NotedRow, { together = [] }: MergeRules = {}): string[] {
  const isEdited = editedIn(row);
  const chosen = together.filter(({ columns }) => columns.some(isEdited)).flatMap(({ columns }) => columns);
  return Object.keys(row.here).filter((name) => !isEdited(name) && !chosen.includes(name));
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
