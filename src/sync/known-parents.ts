import type { Connection } from '../database/connection';
import type { ColumnValue } from '../database/table-info';
import { and, rule, type RemoteQuery, type RemoteRule } from './remote-query';

/** Rows that decide which rows of a model are read, such as the accounts whose contacts are. */
export interface ParentRows {
  /** Column of the model that names the parent. */
  field: string;
  /** The kind of its values, where they are not numbers. */
  type?: RemoteRule['type'];
  /** Fixed SQL that gives the ids of the parents here, in a column `id`. */
  ids: string;
  values?: ColumnValue[];
  /** What else holds for the rows of these parents, where a model has parents of several tables. */
  rules?: RemoteRule[];
  /** Their rows are read from the beginning at each run. */
  always?: boolean;
  /**
   * Rows of all parents are read anyway, by their dates. Those of a parent that is new here are asked for once in
   * addition, since they may be older than the last read.
   */
  besides?: boolean;
  /**
   * An earlier version of the app may have read the model without noting for which parents. As a rule the rows of all of them
   * are then read once more. Where these would be too many, the parents that are here count as known.
   */
  knownWithoutNote?: boolean;
}

const TABLE = 'sync_parents';
/** Is noted beside the parents of a model: where it had none, this alone tells that it was read. */
const WAS_READ = -1;

/**
 * The queries that bring the rows of these parents: of those that are known here what changed since the date, of new
 * ones everything. With `onlyNew` nothing is asked of the known ones. `window` gives the rules for a date;
 * `rememberParents` is for when the rows are stored.
 */
export async function queriesByParent(
  connection: Connection,
  model: string,
  parents: ParentRows[],
  { since, initial, onlyNew }: { since: string; initial: string; onlyNew: boolean },
  window: (from: string) => Promise<RemoteQuery | undefined>,
): Promise<{ queries: RemoteQuery[]; rememberParents: () => Promise<void> }> {
  const queries: RemoteQuery[] = [];
  const writes: (() => Promise<void>)[] = [];
  if (!onlyNew && parents.some(({ besides }) => besides)) queries.push((await window(since)) ?? and());
  for (const [place, { field, type, rules = [], always, besides, knownWithoutNote, ...rows }] of parents.entries()) {
    const memory = new KnownParents(connection, place ? `${model}.${place}` : model, rows);
    const { known, added } = await memory.read();
    if (knownWithoutNote && since !== initial && !(await memory.hasBegun())) known.push(...added.splice(0));
    for (const { ids, from, isRead } of [
      { ids: known, from: always ? initial : since, isRead: besides || onlyNew },
      { ids: added, from: initial, isRead: besides && since === initial },
    ]) {
      if (isRead || !ids.length) continue;
      const changed = await window(from);
      queries.push(and(rule(field, 'in', ids, type), ...rules, ...(changed ? [changed] : [])));
    }
    writes.push(() => memory.write([...known, ...added]));
  }
  return { queries, rememberParents: async () => void (await Promise.all(writes.map((write) => write()))) };
}

/**
 * Remembers for which parents a model was read. The rows of a parent that is new here may be old on the back end, so
 * they are read from the beginning.
 */
class KnownParents {
  constructor(
    private readonly connection: Connection,
    private readonly model: string,
    private readonly parents: Pick<ParentRows, 'ids' | 'values'>,
  ) {}

  async read(): Promise<{ known: number[]; added: number[] }> {
    await this.connection.run([
      {
        sql: `CREATE TABLE IF NOT EXISTS ${TABLE}(model TEXT NOT NULL, id INTEGER NOT NULL, PRIMARY KEY(model, id)) WITHOUT ROWID`,
      },
    ]);
    const rows = await this.connection.rows({
      sql: `SELECT p.id, k.id FROM (${this.parents.ids}) AS p LEFT JOIN ${TABLE} AS k ON k.model = ? AND k.id = p.id`,
      values: [...(this.parents.values ?? []), this.model],
    });
    return {
      known: rows.filter(([, known]) => known !== null).map(([id]) => id as number),
      added: rows.filter(([, known]) => known === null).map(([id]) => id as number),
    };
  }

  async hasBegun(): Promise<boolean> {
    const sql = `SELECT 1 FROM ${TABLE} WHERE model = ? LIMIT 1`;
    return (await this.connection.rows({ sql, values: [this.model] })).length > 0;
  }

  /** Notes these parents and forgets all others: one that comes back later counts as new. */
  async write(ids: number[]): Promise<void> {
    const values = [this.model, JSON.stringify([WAS_READ, ...ids])];
    await this.connection.run([
      { sql: `DELETE FROM ${TABLE} WHERE model = ? AND id NOT IN (SELECT value FROM json_each(?))`, values },
      { sql: `INSERT OR IGNORE INTO ${TABLE} SELECT ?, value FROM json_each(?)`, values },
    ]);
  }
}
