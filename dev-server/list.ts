/*
 * Turns the parameters of a list request into one page of rows with its pagination. The whole list
 * is built first: filtered, cut down to the user's scope, sorted and joined, then kept under a key
 * of what it depends on. Paging, includes and the choice of fields come afterwards, on the rows of
 * that page. Parameters that fail their checks here end in a refusal with status 422.
 */
import type { BackendData } from './data';
import { parseIncludes, withIncludes } from './includes';
import { joinedRows } from './joined-rows';
import { candidates, rowTest, type RemoteQuery } from './query';
import type { ReadPath } from './read-paths';
import { Refusal } from './refusal';
import type { Row, Table } from './table';

const PAGE_SIZE = 50;
/**
 * With 20 lists in the map, the next read empties it before looking for its own, so it never holds
 * more.
 */
const KEPT_LISTS = 20;

/** Answers list reads. Filtered and sorted lists are kept until the next write, so that paging stays fast. */
export class Lists {
  private readonly kept = new Map<string, readonly Row[]>();
  private version = -1;

  constructor(private readonly data: BackendData) {}

  page(path: string, { table: name, scope }: ReadPath, user: Row, parameters: URLSearchParams): object {
    const table = this.data.table(name);
    const query = json<RemoteQuery>(parameters, 'query');
    const sort = [json<string | string[]>(parameters, 'sort') ?? []].flat();
    const names = (parameters.get('fields') ?? '').split(',').filter(Boolean);
    // For a table "accounts", the field "addresses.city" is joined, while "name" and "accounts.*"
    // are not.
    const joined = names.filter((field) => field.includes('.') && !field.startsWith(`${name}.`));
    // Whatever the function below depends on has to be in the key; the day is there so that no
    // list outlives it. Page, limit and includes stay out, so the pages share one list.
    const rows = this.list(JSON.stringify([path, user.uuid, this.data.today(), query, sort, joined]), () => {
      const test = query && rowTest(query, table, this.data);
      const found = test ? candidates(query, table).filter(test) : table.rows();
      const own = sorted(scope ? found.filter(scope(user, this.data)) : found, sort, table);
      return joined.length ? joinedRows(own, joined, query, table, this.data) : own;
    });

    const size = positive(json(parameters, 'limit') ?? PAGE_SIZE, 'limit');
    const page = positive(json(parameters, 'page') ?? 1, 'page');
    const includes = parseIncludes(parameters.get('include') ?? '');
    const fields = chosenFields(
      names.filter((field) => !joined.includes(field)),
      table,
    );
    // With 50 rows a page, page 3 takes the rows 100 to 149, counted from 0; a page past the end
    // is empty.
    const data = rows
      .slice((page - 1) * size, page * size)
      .map((row) => fields(withIncludes(row, includes, table, this.data)));
    const pagination = {
      total: rows.length,
      count: data.length,
      per_page: size,
      current_page: page,
      total_pages: Math.max(1, Math.ceil(rows.length / size)),
    };
    return { data, meta: { pagination } };
  }

  private list(key: string, read: () => readonly Row[]): readonly Row[] {
    if (this.version !== this.data.version || this.kept.size >= KEPT_LISTS) this.kept.clear();
    this.version = this.data.version;
    let rows = this.kept.get(key);
    // A read that throws stores nothing, so the next request tries again.
    if (!rows) this.kept.set(key, (rows = read()));
    return rows;
  }
}

/** Parameters travel as JSON text. */
function json<Value>(parameters: URLSearchParams, name: string): Value | undefined {
  const text = parameters.get(name);
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    throw new Refusal(422, `The parameter "${name}" is no JSON.`);
  }
}

function positive(value: unknown, name: string): number {
  // Text such as "20" passes; 0, 2.5 and "abc" are refused.
  const number = Number(value);
  if (!Number.isInteger(number) || number < 1) throw new Refusal(422, `The parameter "${name}" is no positive number.`);
  return number;
}

/** Equal values keep the order of the ids: otherwise rows could change pages between two requests. */
function sorted(rows: readonly Row[], sort: string[], table: Table): readonly Row[] {
  if (sort.length === 0) return rows;
  // "-name" becomes the column "name" with the sign -1, which turns the comparison below around.
  const keys = sort.map((text) => ({ column: text.replace(/^-/, ''), sign: text.startsWith('-') ? -1 : 1 }));
  const unknown = keys.find(({ column }) => !table.has(column));
  if (unknown) throw new Refusal(422, `${table.name} has no column "${unknown.column}".`);
  // Sorts a copy, as sorting in place would reorder the caller's rows.
  return [...rows].sort((a, b) => {
    for (const { column, sign } of keys) {
      // Missing values count as empty text, so they come first in a text column sorted upwards.
      const [left, right] = [a[column] ?? '', b[column] ?? ''] as string[];
      if (left !== right) return left < right ? -sign : sign;
    }
    return a.id - b.id;
  });
}

/** Includes come along whatever the fields are. */
function chosenFields(fields: string[], table: Table): (row: object) => object {
  if (fields.length === 0 || fields.includes(`${table.name}.*`)) return (row) => row;
  const unknown = fields.find((field) => !table.has(field));
  if (unknown) throw new Refusal(422, `${table.name} has no column "${unknown}".`);
  return (row) => Object.fromEntries(Object.entries(row).filter(([name]) => fields.includes(name) || !table.has(name)));
}
