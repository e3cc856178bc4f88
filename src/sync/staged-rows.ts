import { DateTimeHelper } from '../core/date-time-helper';
import { columnValues, type Connection, type Statement } from '../database/connection';
import { quoted, type ColumnInfo, type ColumnValue, type TableInfo } from '../database/table-info';
import { mergeUnsent, removalOfNotes, type Overruled } from './merge-unsent';
import { columnSql, rowPlaces, type RowPlace, type RowSource } from './row-source';
import { FILLED_HERE, OWED_CALLS, unsent } from './row-markers';
import { answeredSince, answersSoFar } from './sent-meanwhile';

export interface PageInfo {
  currentPage: number;
  totalPages: number;
  count: number;
  total: number | null;
}

/** Rows of one table that wait beside it, and which of its columns the answers had. */
interface Staged extends RowPlace {
  name: string;
  present: Set<string>;
}

export interface MergeOptions {
  /**
   * Comes with a first synchronisation and holds the tables that it has filled already: any other is emptied first, apart
   * from what still has to be sent.
   */
  met?: Set<string>;
  /** Run in the same transaction. */
  before?: Statement[];
  /** Rows, by their uuids, whose changes here are given up, deletions too: what was read takes their place. */
  replaced?: string[];
}

/** Also where an answer leaves them out: a row that was read is there. */
const ALWAYS_TAKEN = ['synced_at', 'deleted_at'];

let reads = 0;

/**
 * The rows of one read on their way into the database. Each page goes to the database as the text that it came as and
 * is taken apart there, into temporary tables; when the read is complete, one transaction merges them. So the page
 * never holds a large read, and a read that fails in the middle changes nothing.
 */
export class StagedRows {
  private readonly page = `page_${++reads}`;
  private readonly staged: Staged[];

  private constructor(
    private readonly connection: Connection,
    source: RowSource,
    private readonly last: string,
    private readonly began: number,
  ) {
    const read = reads;
    this.staged = rowPlaces(source, `(SELECT body FROM ${this.page})`).map((place, i) => ({
      ...place,
      name: `rows_${read}_${i}`,
      present: new Set(Object.keys(place.source.columns ?? {})),
    }));
  }

  /** The table in which the rows themselves wait. */
  get table(): string {
    return this.staged[0].name;
  }

  /**
   * `last` is when these rows were read before, by the back end's clock. `began` is the moment at which the back end was
   * asked for them, where that is over.
   */
  static async begin(
    connection: Connection,
    source: RowSource,
    last = '',
    began = answersSoFar(connection),
  ): Promise<StagedRows> {
    const rows = new StagedRows(connection, source, last, began);
    await connection.run([{ sql: `CREATE TEMP TABLE ${rows.page}(body BLOB)` }, ...rows.staged.map(createStaging)]);
    return rows;
  }

  /** Takes a page in; nothing when it is not a list answer. */
  async receive(text: string): Promise<PageInfo | undefined> {
    const pagination = (name: string) => `body->>'$.meta.pagination.${name}'`;
    // Asked together, since each answer that is waited for costs as much as the work itself.
    const [, [[length, current, pages, total, ...columns]]] = await Promise.all([
      this.connection.run([
        { sql: `DELETE FROM ${this.page}` },
        // What is no list is kept as null: the answer to it is the caller's.
        {
          sql:
            `INSERT INTO ${this.page} SELECT iif(json_valid(t), iif(json_type(t, '$.data') = 'array', jsonb(t), NULL), NULL) ` +
            'FROM (SELECT ? AS t)',
          values: [text],
        },
      ]),
      this.connection.rows({
        sql:
          `SELECT json_array_length(body, '$.data'), ${pagination('current_page')}, ${pagination('total_pages')}, ` +
          `${[pagination('total'), ...this.staged.map(firstRowColumns)]} FROM ${this.page}`,
      }),
    ]);
    if (length === null) return undefined;
    this.staged.forEach(({ present }, i) => {
      const answered = String(columns[i] ?? '').split(',');
      for (const column of answered) if (!FILLED_HERE.includes(column)) present.add(column);
    });
    return {
      currentPage: Number(current ?? 1),
      totalPages: Number(pages ?? 1),
      count: Number(length),
      total: total as number | null,
    };
  }

  /** Puts the rows of the page taken in last beside their tables. Of a row that comes twice the newest stays. */
  async unpack(): Promise<void> {
    await this.connection.run(this.staged.map(stagePage));
  }

  /** How many of the rows were created at this time or later. */
  async countCreated(since: string): Promise<number> {
    const [{ name, table }] = this.staged;
    if (!table.places.has('created_at')) return 0;
    const sql = `SELECT count(*) FROM ${name} WHERE created_at >= ?`;
    return (await this.connection.rows({ sql, values: [since] }))[0][0] as number;
  }

  /**
   * Merges everything that was read, in one transaction. Gives the records in which a step that was made here gave way.
   */
  merge(now: string, { met, before = [], replaced = [] }: MergeOptions = {}): Promise<Overruled[]> {
    return this.connection.exclusive(async () => {
      const noted = await columnValues<string>(this.connection, { sql: 'SELECT DISTINCT table_name FROM row_notes' });
      const statements = [...before, ...givingUp(this.staged[0].table, replaced)];
      const overruled: Overruled[] = [];
      const sent = answeredSince(this.connection, this.began).filter((uuid) => !replaced.includes(uuid));
      for (const staged of this.staged) {
        const { table, name, present } = staged;
        if (met && !met.has(table.name)) statements.push(clearStatement(staged));
        met?.add(table.name);
        if (table.generatedKey) {
          statements.push(linkStatement(staged));
          continue;
        }
        if (noted.includes(table.name)) {
          const columns = table.columns.filter((column) => present.has(column.name) && !isOurs(staged, column));
          const read = {
            table,
            name,
            present: columns,
            waits: waits(staged, 'here', 'there'),
            left: [...replaced, ...sent],
          };
          const merged = await mergeUnsent(this.connection, read, now);
          statements.push(...merged.statements);
          overruled.push(...merged.overruled);
        }
        statements.push(mergeStatement(staged, now, this.last, sent));
      }
      await this.connection.run(statements);
      return overruled;
    });
  }

  /** The tables that were read into, each with the uuids of its rows as long as they are few. */
  async written(most: number): Promise<{ table: string; uuids: string[] }[]> {
    const written: { table: string; uuids: string[] }[] = [];
    for (const { name, table } of this.staged) {
      const uuids = await this.connection.rows({ sql: `SELECT ${table.key} FROM ${name} LIMIT ${most + 1}` });
      const isNamed = !table.generatedKey && uuids.length <= most;
      if (uuids.length) written.push({ table: table.name, uuids: isNamed ? uuids.map(String) : [] });
    }
    return written;
  }

  /** Ids of the rows that the back end has, as far as is known here, and that this read did not bring. */
  async sentButNotRead(): Promise<number[]> {
    const [{ name, table }] = this.staged;
    return columnValues<number>(this.connection, {
      sql:
        `SELECT t.id FROM ${quoted(table.name)} AS t WHERE t.id IS NOT NULL AND NOT ${unsent('t')} ` +
        `AND t.uuid NOT IN (SELECT uuid FROM ${name})`,
    });
  }

  async end(): Promise<void> {
    const names = [this.page, ...this.staged.map(({ name }) => name)];
    await this.connection.run(names.map((name) => ({ sql: `DROP TABLE IF EXISTS ${name}` })));
  }
}

function createStaging({ name, table }: Staged): Statement {
  const columns = table.columns.map((column) => {
    const type = column.kind === 'json' ? 'text' : column.kind === 'boolean' ? 'integer' : column.kind;
    return `${quoted(column.name)} ${type}${column.name === 'uuid' ? ' PRIMARY KEY' : ''}`;
  });
  return { sql: `CREATE TEMP TABLE ${name}(${columns.join(', ')})` };
}

/** The members of the first row of a page. */
function firstRowColumns({ from, row, exists }: Staged): string {
  const first = `SELECT ${row} AS r FROM ${from} WHERE ${exists} LIMIT 1`;
  return `(SELECT group_concat(k.key) FROM (${first}), json_each(r) AS k)`;
}

/** The rows count as sent, as of no time, so that whatever was read is news to them. */
function givingUp({ name }: TableInfo, uuids: string[]): Statement[] {
  if (!uuids.length) return [];
  const sql = `UPDATE ${quoted(name)} SET deleted_at = NULL, synced_at = ?, updated_at = '' WHERE uuid IN (SELECT value FROM json_each(?))`;
  const list = JSON.stringify(uuids);
  return [{ sql, values: [DateTimeHelper.utcSqlDateTimeString(), list] }, removalOfNotes(name, list)];
}

/** Empties a table for a first synchronisation, apart from what still has to be sent. */
function clearStatement({ table, source }: Staged): Statement {
  const name = quoted(table.name);
  const owed = table.columns.filter(isOwed).map((column) => ` AND ifnull(${quoted(column.name)}, 0) = 0`);
  const hasChanges = (source.hasChanges ?? unsent)(name);
  return { sql: `DELETE FROM ${name}${table.generatedKey ? '' : ` WHERE NOT ${hasChanges}${owed.join('')}`}` };
}

function stagePage(staged: Staged): Statement {
  const { table, from, exists, name } = staged;
  const filled = table.columns.filter((column) => !table.generatedKey || column.name !== table.key);
  const columns = filled.map((column) => quoted(column.name));
  const changes = columns.map((column) => `${column} = excluded.${column}`);
  const newest = `ON CONFLICT(uuid) DO UPDATE SET ${changes} WHERE excluded.updated_at > ${name}.updated_at`;
  return {
    sql:
      `INSERT INTO ${name}(${columns}) SELECT ${filled.map((column) => storable(column, readValue(staged, column)))} ` +
      `FROM ${from} WHERE ${exists} ${table.generatedKey ? '' : newest}`,
  };
}

/** Links have no life of their own: a pair that is here already stays as it is. */
function linkStatement({ name, table }: Staged): Statement {
  const columns = table.columns.filter((column) => column.name !== table.key).map((column) => quoted(column.name));
  return { sql: `INSERT OR IGNORE INTO ${quoted(table.name)}(${columns}) SELECT DISTINCT ${columns} FROM ${name}` };
}

/**
 * A row that is sent takes what was read, unless it is the same. What the answer holds elsewhere may differ although the
 * row was not changed, or was left out when the row came with another one. Since the last read it may also have changed
 * twice within a second, of which the first was read. One with changes of its own was merged before.
 */
function mergeStatement(staged: Staged, now: string, last: string, sent: string[]): Statement {
  const { name, table, source, present } = staged;
  const target = quoted(table.name);
  const columns = table.columns.map((column) => quoted(column.name));
  const changes = table.columns
    .filter(({ name }) => ALWAYS_TAKEN.includes(name) || (present.has(name) && name !== 'uuid'))
    .filter((column) => !isOwed(column))
    .map((column) => `${quoted(column.name)} = excluded.${quoted(column.name)}`);
  const differs = ['updated_at', ...Object.keys(source.columns ?? {})]
    .map((column) => `${target}.${quoted(column)} IS NOT excluded.${quoted(column)}`)
    .join(' OR ');
  const values = columns.map((column) => (column === '"synced_at"' ? "max(?, ifnull(updated_at, ''))" : column));
  const isOpen = `NOT ${unsent(target)} AND NOT (${waits(staged, target, 'excluded')})`;
  return {
    sql:
      `INSERT INTO ${target}(${columns}) SELECT ${values} FROM ${name} WHERE true ON CONFLICT(uuid) DO UPDATE ` +
      `SET ${changes} WHERE ${isOpen} AND (${differs} OR excluded.updated_at >= ?) ` +
      `AND ${target}.uuid NOT IN (SELECT value FROM json_each(?))`,
    values: [now, last, JSON.stringify(sent)],
  };
}

const waits = ({ source }: Staged, here: string, there: string): string => source.waits?.(here, there) ?? 'false';

const isOwed = ({ name }: ColumnInfo) => OWED_CALLS.includes(name);

/** Whether only this device fills the column: what an answer holds under its name is left out. */
const isOurs = ({ source }: Staged, column: ColumnInfo) =>
  isOwed(column) || (FILLED_HERE.includes(column.name) && !source.columns?.[column.name]);

const readValue = (staged: Staged, column: ColumnInfo): string => {
  if (isOwed(column)) return '0';
  return isOurs(staged, column) ? 'NULL' : columnSql(staged, column);
};

/** A column that must not be empty takes its default, or one missing value would keep the whole read out. */
function storable(column: ColumnInfo, read: string): string {
  if (!column.notNull || column.name === 'uuid') return read;
  const value: ColumnValue = column.default ?? emptyOf(column);
  return `ifnull(${read}, ${typeof value === 'string' ? `'${value.replaceAll("'", "''")}'` : value})`;
}

const emptyOf = ({ kind }: ColumnInfo) => (kind === 'text' || kind === 'json' ? '' : 0);
