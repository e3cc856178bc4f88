import { DateTimeHelper } from '../core/date-time-helper';
import { type Changes, type Connection, type Statement, write } from './connection';
import type { EntityClass, PlainEntity } from './entity';
import { remember } from './read-memory';
import { saveRecords } from './save-records';
import { entityClassOf } from './tables';
import {
  declaredColumn,
  fromColumnValue,
  quoted,
  tableInfo,
  toColumnValue,
  type ColumnValue,
  type TableInfo,
} from './table-info';
import {
  columnSql,
  objectCondition,
  orderSql,
  searchesWithin,
  whereCondition,
  type Condition,
  type JoinRelation,
  type Scope,
  type WhereObject,
  type WhereQuery,
} from './where-query';

/** Reads and writes the rows of one table as entities. Knows neither the framework nor who listens to changes. */
export class LocalTable<Entity extends PlainEntity> {
  readonly info: TableInfo;

  constructor(
    private readonly connection: Connection,
    readonly type: EntityClass<Entity>,
    readonly alias: string,
  ) {
    this.info = tableInfo(type.table);
  }

  scope(relations: JoinRelation[] = []): Scope {
    const joined = relations.map(({ alias, table }) => [alias, tableInfo(entityClassOf(table).table)] as const);
    return { table: this.info, alias: this.alias, joined: new Map(joined) };
  }

  async findWhere(query: WhereQuery, relations: JoinRelation[] = []): Promise<Entity[]> {
    const scope = this.scope(relations);
    const { orderBy, groupBy, limit, offset } = query;
    let tail = '';
    if (groupBy) tail += ` GROUP BY ${columnSql(scope, groupBy)}`;
    // Rows of equal sort value keep their order from page to page only with a last key that is unique.
    const order = [orderBy && orderSql(scope, orderBy), (orderBy || limit) && columnSql(scope, this.info.key)];
    if (order.some(Boolean)) tail += ` ORDER BY ${order.filter(Boolean).join(', ')}`;
    if (limit || offset) tail += ` LIMIT ${wholeNumber(limit) || -1} OFFSET ${wholeNumber(offset)}`;
    const where = whereCondition(scope, query);
    const few = orderBy && limit && searchesWithin(query) ? await this.fewKeys(scope, relations, where) : undefined;
    return this.read(scope, relations, few ?? where, tail, query.selection);
  }

  /**
   * Makes a search within texts faster, which no index helps: finds the keys of the matches first and gives the
   * condition with them. Many matches are found soon when the rows are read in their sorted order, so then it gives
   * nothing. For a few that order would lead through the whole table, which takes longest.
   */
  private async fewKeys(
    scope: Scope,
    relations: JoinRelation[],
    { sql, values }: Condition,
  ): Promise<Condition | undefined> {
    const key = columnSql(scope, this.info.key);
    const from = `${this.from()}${joinsSql(scope, askedJoins(relations, sql))}`;
    const rows = await this.connection.rows({ sql: `SELECT ${key} FROM ${from} WHERE ${sql} LIMIT ${FEW}`, values });
    if (rows.length === FEW) return undefined;
    return { sql: `${key} ${IN_LIST} AND ${sql}`, values: [JSON.stringify(rows.flat()), ...values] };
  }

  find(where: WhereObject | Condition, relations: JoinRelation[] = [], selection: string[] = []): Promise<Entity[]> {
    const scope = this.scope(relations);
    return this.read(scope, relations, toCondition(scope, where), '', selection);
  }

  async findOne(where: WhereObject | Condition, relations: JoinRelation[] = []): Promise<Entity | null> {
    const scope = this.scope(relations);
    const [first] = await this.read(scope, relations, toCondition(scope, where), ' LIMIT 1');
    return first ?? null;
  }

  findByKeys(keys: ColumnValue[]): Promise<Entity[]> {
    const scope = this.scope();
    return this.read(scope, [], {
      sql: `${columnSql(scope, this.info.key)} ${IN_LIST}`,
      values: [JSON.stringify(keys)],
    });
  }

  /** Distinct rows of this table, so that joined rows do not multiply the count. */
  async count(query: WhereQuery | null, relations: JoinRelation[] = []): Promise<number> {
    const scope = this.scope(relations);
    const { sql, values } = query ? whereCondition(scope, query) : { sql: '1=1', values: [] };
    const joins = askedJoins(relations, sql);
    // By its key, the rows would be read in the order of that index, which takes many times longer.
    const counted = joins.length ? `count(DISTINCT ${quoted(this.alias)}.rowid)` : 'count(*)';
    const from = `${this.from()}${joinsSql(scope, joins)}`;
    const [[count]] = await this.connection.rows({ sql: `SELECT ${counted} FROM ${from} WHERE ${sql}`, values });
    return count as number;
  }

  /** Inserts new records and writes what changed of known ones; see `saveRecords`. */
  save(records: object[]): Promise<Entity[]> {
    return saveRecords(this.connection, this.type, records);
  }

  /** Sets columns of one row without reading it; a synchronised row then counts as changed here. */
  async update(key: string, changes: Record<string, unknown>): Promise<number> {
    const entries = Object.entries(changes).filter(([name]) => name !== 'updated_at');
    const set = entries.map(([name]) => `${quoted(declaredColumn(this.info, name).name)} = ?`);
    const values = entries.map(([name, value]) => toColumnValue(this.info, declaredColumn(this.info, name), value));
    const sql = `UPDATE ${quoted(this.info.name)} SET ${[...set, CHANGED].join(', ')} WHERE ${quoted(this.info.key)} = ?`;
    return (await this.write({ sql, values: [...values, DateTimeHelper.utcSqlDateTimeString(), key] })).changes;
  }

  async remove(keys: ColumnValue[]): Promise<void> {
    await this.write({ sql: `DELETE ${this.fromKeys()}`, values: [JSON.stringify(keys)] });
  }

  /** Removes the rows that were never sent and marks the others as deleted, with nobody writing in between. */
  async markOrRemove(keys: ColumnValue[]): Promise<void> {
    await this.write(...this.deletion(keys));
  }

  /** The same as statements, for a transaction over several tables. */
  deletion(keys: ColumnValue[]): Statement[] {
    const now = DateTimeHelper.utcSqlDateTimeString();
    const list = JSON.stringify(keys);
    // The back ends never hear of the tables that only this device has.
    if (!this.info.places.has('synced_at')) return [{ sql: `DELETE ${this.fromKeys()}`, values: [list] }];
    const set = `UPDATE ${quoted(this.info.name)} SET deleted_at = ?, ${CHANGED}`;
    return [
      { sql: `DELETE ${this.fromKeys()} AND ifnull(synced_at, '') = ''`, values: [list] },
      { sql: `${set} WHERE ${quoted(this.info.key)} ${IN_LIST} AND deleted_at IS NULL`, values: [now, now, list] },
    ];
  }

  private write(...statements: Statement[]): Promise<Changes> {
    return write(this.connection, statements);
  }

  private fromKeys(): string {
    return `FROM ${quoted(this.info.name)} WHERE ${quoted(this.info.key)} ${IN_LIST}`;
  }

  private from(): string {
    return `${quoted(this.info.name)} AS ${quoted(this.alias)}`;
  }

  private async read(
    scope: Scope,
    relations: JoinRelation[],
    where: Condition,
    tail = '',
    selection: string[] = [],
  ): Promise<Entity[]> {
    // With joins the whole row is read, so that a joined value never stands in the place of a column of its own.
    const own = selection.length && !relations.length ? selection : this.info.columns.map(({ name }) => name);
    const joined = relations.flatMap(({ alias }) =>
      scope.joined.get(alias)!.columns.map((column) => ({ alias, column, name: `${alias}_${column.name}` })),
    );
    const columns = [
      ...own.map((name) => columnSql(scope, name)),
      ...joined.map(({ alias, column }) => `${quoted(alias)}.${quoted(column.name)}`),
    ];
    const rows = await this.connection.rows({
      sql: `SELECT ${columns.join(', ')} FROM ${this.from()}${joinsSql(scope, relations)} WHERE ${where.sql}${tail}`,
      values: where.values,
    });
    const places = own.map((name) => this.info.places.get(name)!);
    return rows.map((row) => {
      const entity = this.entityOf(row, places);
      // The row's own columns win: `status` + `id` gives `status_id`, which the row may have too.
      joined.forEach(({ name }, i) => {
        if (!(name in entity)) Reflect.set(entity, name, row[own.length + i]);
      });
      return entity;
    });
  }

  private entityOf(row: ColumnValue[], places: number[]): Entity {
    const entity = new this.type();
    const target = entity as unknown as Record<string, unknown>;
    const values: ColumnValue[] = places.length === this.info.columns.length ? row : [];
    for (let i = 0; i < places.length; i++) {
      const column = this.info.columns[places[i]];
      values[places[i]] = row[i];
      target[column.name] = column.kind === 'boolean' ? fromColumnValue(column, row[i]) : row[i];
    }
    remember(entity, values);
    return entity;
  }
}

/** Only with fewer matches than this a search reads their keys first. */
const FEW = 500;
const IN_LIST = 'IN (SELECT value FROM json_each(?))';
/**
 * Sets the time of a change, bound as now, as `onUpdate` of an entity does: always later than the last synchronisation
 * and than its own former value.
 */
export const CHANGED =
  "updated_at = max(?, ifnull(datetime(synced_at, '+1 second'), ''), ifnull(datetime(updated_at, '+1 second'), ''))";

const wholeNumber = (value: number | undefined) => Math.max(0, Math.trunc(Number(value ?? 0)) || 0);

function toCondition(scope: Scope, where: WhereObject | Condition): Condition {
  return typeof where['sql'] === 'string' && Array.isArray(where['values'])
    ? (where as Condition)
    : objectCondition(scope, where as WhereObject);
}

/**
 * The joins that a condition refers to, and those through which these are reached. The others are left out: they change
 * neither which rows are found nor how many, and take most of the time.
 */
function askedJoins(relations: JoinRelation[], condition: string): JoinRelation[] {
  const asked: JoinRelation[] = [];
  for (const relation of [...relations].reverse()) {
    const isNeeded = ({ joinProperty, onExtraQuery }: JoinRelation) =>
      `${joinProperty} ${onExtraQuery}`.includes(`${relation.alias}.`);
    if (condition.includes(`${quoted(relation.alias)}.`) || asked.some(isNeeded)) asked.unshift(relation);
  }
  return asked;
}

function joinsSql(scope: Scope, relations: JoinRelation[]): string {
  return relations
    .map(({ table, alias, property, joinProperty, onExtraQuery }) => {
      const on = `${columnSql(scope, `${alias}.${property}`)} = ${columnSql(scope, joinProperty)}`;
      const extra = onExtraQuery ? ` AND (${onExtraQuery})` : '';
      return ` LEFT JOIN ${quoted(table)} AS ${quoted(alias)} ON ${on}${extra}`;
    })
    .join('');
}
