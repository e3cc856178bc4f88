import { entityClassOf } from '../database/tables';
import { tableInfo, type ColumnInfo, type TableInfo } from '../database/table-info';

/** Gives the SQL of a value of the answer's row, by its path: `at('primaryAddress.data.lat')`. */
type At = (path: string) => string;

/** How the rows of an answer become rows of a table. All texts are fixed ones of the code, never of an answer. */
export interface RowSource {
  table: string;
  /** Columns that the answer holds elsewhere: the path of the value, or SQL made of values of the row and its parent. */
  columns?: Record<string, string | ((at: At, parent: At) => string)>;
  /** Rows of other tables that come with each row. */
  includes?: IncludedRows[];
  /** Whether a row has something to send, where other rows belong to it: a first synchronisation keeps such a row. */
  hasChanges?: (table: string) => string;
  /** The condition that row `here` stays as it is, since what was read as `there` is handled elsewhere: fixed SQL. */
  waits?: (here: string, there: string) => string;
}

export interface IncludedRows extends RowSource {
  /** Name of the include: its rows are in the member `data` of that name. Empty where the row itself holds them. */
  include: string;
  /** The include is a list. */
  many?: boolean;
}

export const tablesOf = ({ table, includes = [] }: RowSource): string[] => [table, ...includes.flatMap(tablesOf)];

/** Where the rows of one source stand in a page. */
export interface RowPlace {
  source: RowSource;
  table: TableInfo;
  /** FROM clause that gives one line for each row, or for each row that may have this one included. */
  from: string;
  /** The condition that there is a row in the line. */
  exists: string;
  row: string;
  at: At;
  /** The row that this one came with; of a row that came by itself, the row. */
  parent: At;
}

/** The place of the rows themselves, then those of everything included with them. `page` is the SQL of the page. */
export function rowPlaces(source: RowSource, page: string): RowPlace[] {
  return placesUnder(source, `jsonb_each(${page}, '$.data') AS e`, 'e.value', '$', 0);
}

function placesUnder(
  source: RowSource,
  from: string,
  value: string,
  path: string,
  depth: number,
  above?: At,
): RowPlace[] {
  const at: At = (name) => `${value}->>'${path}.${name}'`;
  const parent = above ?? at;
  const table = tableInfo(entityClassOf(source.table).table);
  const included = (source.includes ?? []).flatMap((include) => {
    const data = include.include ? `${path}.${include.include}.data` : path;
    if (!include.many) return placesUnder(include, from, value, data, depth, at);
    const alias = `e${depth + 1}`;
    return placesUnder(
      include,
      `${from}, jsonb_each(${listAt(value, data)}) AS ${alias}`,
      `${alias}.value`,
      '$',
      depth + 1,
      at,
    );
  });
  const row = path === '$' ? value : `${value}->'${path}'`;
  const uuid = source.columns?.['uuid'];
  const key = typeof uuid === 'function' ? uuid(at, parent) : at('uuid');
  return [{ source, table, from, row, at, parent, exists: `ifnull(${key}, '') <> ''` }, ...included];
}

/** A list with one member may come as that member. */
function listAt(value: string, path: string): string {
  const found = `jsonb_extract(${value}, '${path}')`;
  return `iif(json_type(${value}, '${path}') = 'object', jsonb_array(${found}), ${found})`;
}

/** The value of a column in an answer's row, as an ordinary save would store it. */
export function columnSql({ source, at, parent }: RowPlace, column: ColumnInfo): string {
  const elsewhere = source.columns?.[column.name];
  if (typeof elsewhere === 'function') return elsewhere(at, parent);
  // A row that comes without the include keeps the value that it carries itself.
  const value = elsewhere ? `ifnull(${at(elsewhere)}, ${at(column.name)})` : at(column.name);
  if (column.name === 'deleted_at') return `nullif(nullif(${value}, ''), 0)`;
  return column.kind === 'text' || column.kind === 'json' ? value : `nullif(${value}, '')`;
}
