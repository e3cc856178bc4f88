import type { SQLiteTable } from 'drizzle-orm/sqlite-core';
import { tableInfo, toColumnValue, type TableInfo } from '../src/database/table-info';
import { Refusal } from './refusal';

export interface Row {
  readonly uuid: string;
  readonly id: number;
  readonly updated_at: string;
  readonly deleted_at: string | null;
  readonly [column: string]: unknown;
}

export type RowValues = Record<string, unknown>;

/** Where the back end's table differs from the app's. */
export interface TableDifference {
  /** What it keeps beside the columns that the app declares. */
  extra?: readonly string[];
  /** Columns that only the device has. */
  missing?: readonly string[];
  /** Columns that it sends as the list they are, although they may arrive as JSON text. */
  lists?: readonly string[];
}

/**
 * One table in memory. A changed row is a new object, so whoever holds the old one still sees what it was.
 * Deleted rows stay: the back end tells "deleted" from "never known".
 */
export class Table {
  readonly info: TableInfo;
  private readonly byUuid = new Map<string, Row>();
  private readonly indexes = new Map<string, Map<unknown, Row[]>>();
  private readonly blank: RowValues;
  private lastId = 0;
  private present: Row[] | undefined;

  constructor(
    table: SQLiteTable,
    private readonly difference: TableDifference = {},
  ) {
    this.info = tableInfo(table);
    const columns = this.info.columns.filter(({ name }) => !difference.missing?.includes(name));
    const defaults = columns.map((column) => [column.name, column.default ?? null]);
    const extra = (difference.extra ?? []).map((name) => [name, null]);
    this.blank = Object.fromEntries([...defaults, ...extra]);
  }

  get name(): string {
    return this.info.name;
  }

  /** The rows that are not deleted, in the order of their ids. */
  rows(): readonly Row[] {
    this.present ??= [...this.byUuid.values()].filter((row) => !row.deleted_at);
    return this.present;
  }

  /** The rows changed from a time on, deleted ones included. */
  changedSince(time: string): Row[] {
    return [...this.byUuid.values()].filter((row) => row.updated_at >= time);
  }

  get(uuid: string): Row | undefined {
    return this.byUuid.get(uuid);
  }

  /** The rows, not deleted, whose column holds the value. */
  where(column: string, value: unknown): readonly Row[] {
    let index = this.indexes.get(column);
    if (!index) {
      index = new Map();
      for (const row of this.rows()) {
        const group = index.get(row[column]);
        if (group) group.push(row);
        else index.set(row[column], [row]);
      }
      this.indexes.set(column, index);
    }
    return index.get(value) ?? [];
  }

  has(column: string): boolean {
    return Object.hasOwn(this.blank, column);
  }

  put(values: RowValues & { uuid: string }): Row {
    const row = Object.assign({ ...(this.byUuid.get(values.uuid) ?? this.blank) }, values) as Row & { id: number };
    row.id ??= this.lastId + 1;
    this.lastId = Math.max(this.lastId, row.id);
    this.byUuid.set(row.uuid, row);
    this.present = undefined;
    this.indexes.clear();
    return row;
  }

  /**
   * The values as the columns hold them. Refuses what the app's own table could not hold, so that a wrong push
   * shows at once. Lists and records stay as they were sent.
   */
  accept(values: RowValues, isNew: boolean): RowValues {
    const accepted: RowValues = {};
    for (const [name, value] of Object.entries(values)) {
      const place = this.info.places.get(name);
      if (place === undefined) {
        if (!this.has(name)) throw new Refusal(422, `${this.name} has no column "${name}".`);
        accepted[name] = value;
        continue;
      }
      const column = this.info.columns[place];
      if (column.notNull && (value === null || value === undefined)) throw required(this.name, name);
      try {
        const stored = toColumnValue(this.info, column, value);
        const isList = this.difference.lists?.includes(name) && typeof value === 'string';
        accepted[name] = isList ? JSON.parse(value) : column.kind === 'json' ? (value ?? null) : stored;
      } catch (error) {
        throw new Refusal(422, (error as Error).message);
      }
    }
    const missing = this.info.columns.find(
      ({ name, notNull, default: value }) => isNew && notNull && value === undefined && !(name in values),
    );
    if (missing) throw required(this.name, missing.name);
    return accepted;
  }
}

const required = (table: string, column: string) => new Refusal(422, `${table} needs a value for "${column}".`);
