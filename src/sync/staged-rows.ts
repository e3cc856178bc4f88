import { columnValues, type Connection, type Statement } from '../database/connection';
import { quoted } from '../database/table-info';
import { mergeUnsent, type Overruled } from './merge-unsent';
import { rowPlaces, type RowSource } from './row-source';
import { FILLED_HERE, unsent } from './row-markers';
import { answeredSince, answersSoFar } from './sent-meanwhile';
import {
  type Staged,
  createStaging,
  pageColumns,
  givingUp,
  clearStatement,
  stagePage,
  linkStatement,
  mergeStatement,
  waits,
  isOurs,
} from './staged-statements';

export interface PageInfo {
  currentPage: number;
  totalPages: number;
  count: number;
  total: number | null;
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
          `${[pagination('total'), ...this.staged.map(pageColumns)]} FROM ${this.page}`,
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
   * Merges everything that was read, in one transaction. Gives the records in which something that was edited here gave way.
   */
  merge(now: string, { met, before = [], replaced = [] }: MergeOptions = {}): Promise<Overruled[]> {
    return this.connection.exclusive(async () => {
      // Looked up by table: the notes of a month that was planned offline are many.
      const noted = await columnValues<string>(this.connection, {
        sql: 'SELECT value FROM json_each(?) WHERE EXISTS (SELECT 1 FROM row_notes WHERE table_name = value)',
        values: [JSON.stringify(this.staged.map(({ table }) => table.name))],
      });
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
