import { getTableConfig, type SQLiteTable } from 'drizzle-orm/sqlite-core';
import { DatabaseError } from './database-error';

export type ColumnValue = string | number | null;
type ColumnKind = 'integer' | 'real' | 'text' | 'json' | 'boolean';

export interface ColumnInfo {
  name: string;
  kind: ColumnKind;
  notNull: boolean;
  default: ColumnValue | undefined;
}

/** One declared table, as the code that builds statements reads it. */
export interface TableInfo {
  name: string;
  key: string;
  /** The key is a number that the database hands out. */
  generatedKey: boolean;
  columns: ColumnInfo[];
  /** Place of each column in `columns` and in every row read whole. */
  places: Map<string, number>;
}

const known = new WeakMap<SQLiteTable, TableInfo>();

export function tableInfo(table: SQLiteTable): TableInfo {
  let info = known.get(table);
  if (!info) {
    const config = getTableConfig(table);
    const columns = config.columns.map((column): ColumnInfo => ({
      name: column.name,
      kind: kindOf(column.columnType, column.getSQLType()),
      notNull: column.notNull,
      default: column.default as ColumnValue | undefined,
    }));
    const key = config.columns.find((column) => column.primary)!;
    info = {
      name: config.name,
      key: key.name,
      generatedKey: key.getSQLType() === 'integer',
      columns,
      places: new Map(columns.map((column, place) => [column.name, place])),
    };
    known.set(table, info);
  }
  return info;
}

function kindOf(columnType: string, sqlType: string): ColumnKind {
  if (columnType === 'SQLiteBoolean') return 'boolean';
  if (columnType === 'SQLiteCustomColumn') return 'json';
  return sqlType as ColumnKind;
}

/** The value as the column stores it. Throws when the column cannot hold it, before anything is written. */
export function toColumnValue(table: TableInfo, column: ColumnInfo, value: unknown): ColumnValue {
  if (value === null || value === undefined) return null;
  if (typeof value === 'object') {
    if (column.kind === 'json') return JSON.stringify(value);
  } else if (column.kind === 'text' || column.kind === 'json') {
    return String(value);
  } else if (typeof value === 'boolean') {
    return value ? 1 : 0;
  } else if (value === '') {
    return null;
  } else if (Number.isFinite(Number(value))) {
    return Number(value);
  }
  throw new DatabaseError(
    'bad-input',
    `Column ${column.name} of ${table.name} takes ${article(column.kind)}, not ${JSON.stringify(value)}`,
  );
}

const article = (kind: ColumnKind) =>
  ({ integer: 'a whole number', real: 'a number', boolean: 'a yes or no', text: 'a text', json: 'a text' })[kind];

/** Stored flags are 0 and 1; entities show them as they were declared. */
export function fromColumnValue(column: ColumnInfo, value: ColumnValue): unknown {
  return column.kind === 'boolean' && value !== null ? value !== 0 : value;
}

/** Column and table names may be SQL keywords (`order`, `from`), so every statement quotes them. */
export const quoted = (name: string): string => `"${name}"`;

export function declaredColumn(table: TableInfo, name: string): ColumnInfo {
  const place = table.places.get(name);
  if (place === undefined) throw new DatabaseError('bad-input', `Table ${table.name} has no column "${name}"`);
  return table.columns[place];
}
