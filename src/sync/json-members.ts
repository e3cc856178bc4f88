import { readJson } from '../core/read-json';
import type { Values } from '../database/row-notes';
import type { ColumnValue } from '../database/table-info';

const SEPARATOR = '/';

/** The row with a column of its own for each member of these, such as "meta/caption". */
export function splitMembers(row: Values, columns: string[]): Values {
  const split = { ...row };
  for (const column of columns) {
    const list = readJson<unknown>(row[column] as string | null);
    if (!Array.isArray(list) || !list.every(isRecord)) continue;
    delete split[column];
    for (const [name, value] of list.flatMap(Object.entries)) {
      split[`${column}${SEPARATOR}${name}`] = JSON.stringify(value ?? null);
    }
  }
  return split;
}

/** The reverse: a list with a record for each member, as it came. */
export function joinMembers(row: Values, columns: string[]): Values {
  const joined = { ...row };
  for (const column of columns) {
    const names = Object.keys(row).filter((name) => name.startsWith(column + SEPARATOR));
    if (!names.length) continue;
    for (const name of names) delete joined[name];
    const member = (name: string): ColumnValue => JSON.parse(String(row[name])) as ColumnValue;
    joined[column] = JSON.stringify(names.map((name) => ({ [name.slice(column.length + 1)]: member(name) })));
  }
  return joined;
}

const isRecord = (value: unknown): value is object => !!value && typeof value === 'object' && !Array.isArray(value);
