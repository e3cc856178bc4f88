import type { BackendData } from './data';
import { Refusal } from './refusal';
import { relation } from './known-relations';
import type { Row, Table } from './table';

/** A related record or list travels under its name in `data`. */
interface Include {
  name: string;
  /** Only related rows with one of these values: "lastVisit:status_id(350003)". */
  only?: { column: string; values: Set<string> };
  nested: Include[];
}

/** What comes with the rows of a table although nobody asks for it. */
const ALWAYS: Record<string, string> = { visits: 'calendarEvent' };

const NAME = /^(\w+)(?::(\w+)\(([^)]*)\))?$/;

/** Reads "primaryAddress,lastVisit:status_id(350003),surveys.questions". */
export function parseIncludes(text: string): Include[] {
  const includes: Include[] = [];
  for (const path of text.split(/,(?![^(]*\))/).filter(Boolean)) {
    let level = includes;
    for (const step of path.split('.')) {
      const [, name, column, values] = NAME.exec(step.trim()) ?? [];
      if (!name) throw new Refusal(422, `"${path}" is no include.`);
      let include = level.find((each) => each.name === name);
      if (!include) level.push((include = { name, nested: [] }));
      if (column) include.only = { column, values: new Set(values.split(',')) };
      level = include.nested;
    }
  }
  return includes;
}

export function withIncludes(row: Row, includes: Include[], table: Table, data: BackendData): object {
  const always = parseIncludes(ALWAYS[table.name] ?? '').filter(
    ({ name }) => !includes.some((each) => each.name === name),
  );
  const wanted = [...includes, ...always];
  if (wanted.length === 0) return row;
  const related = wanted.map((include) => [include.name, { data: included(row, include, table, data) }]);
  return { ...row, ...Object.fromEntries(related) };
}

function included(row: Row, { name, only, nested }: Include, table: Table, data: BackendData): unknown {
  const { of, sends, column, table: relatedName } = relation(table, name, data);
  const related = data.table(relatedName);
  const fitting = only ? of(row, data).filter((each) => only.values.has(String(each[only.column]))) : of(row, data);
  if (column) return fitting.map((each) => each[column]);
  const complete = (each: Row) => withIncludes(each, nested, related, data);
  if (sends === 'many') return fitting.map(complete);
  const one = fitting.at(-1);
  return one ? complete(one) : null;
}
