import { getTableName } from 'drizzle-orm';
import {
  customType,
  index,
  integer,
  sqliteTable,
  text,
  type SQLiteColumnBuilderBase,
  type SQLiteTable,
  type SQLiteTableExtraConfigValue,
} from 'drizzle-orm/sqlite-core';
import { DateTimeHelper } from '../core/date-time-helper';
import type { MergeRules } from './merge-rules';

type Columns = Record<string, SQLiteColumnBuilderBase>;

/** The columns that every synchronised table starts with. */
const markers = () => ({
  id: integer(),
  uuid: text().primaryKey(),
  owner_id: integer(),
  modified_by_id: integer(),
  created_by_id: integer(),
  synced_at: text(),
  created_at: text(),
  updated_at: text(),
  deleted_at: text(),
});

/**
 * Declares the table of a `SyncableEntity`: the markers, then its own columns. `indexed` names the own columns
 * that lists look rows up by or are sorted by.
 */
export function syncableTable<Name extends string, Own extends Columns>(
  name: Name,
  columns: Own,
  indexed: (keyof Own & string)[] = [],
) {
  return sqliteTable(name, { ...markers(), ...columns }, (table): SQLiteTableExtraConfigValue[] =>
    ['id', ...indexed].map((column) => index(`${name}_${column}`).on(table[column as keyof typeof table] as never)),
  );
}

/** Declares the table of a `ValidityPeriodEntity`. */
export function validityTable<Name extends string, Own extends Columns>(
  name: Name,
  columns: Own,
  indexed: (keyof Own & string)[] = [],
) {
  return syncableTable(name, { valid_from: text(), valid_to: text(), ...columns }, indexed);
}

/** A list or record kept as text. Reading gives the text; a text is stored as it is, anything else becomes JSON once. */
export const jsonText = customType<{ data: string; driverData: string }>({ dataType: () => 'text' });

/** Parent of the few tables that keep their own key and are never synchronised. */
export abstract class PlainEntity {
  /** Runs before a new row is written. */
  onInsert(): void {}
  /** Runs before a changed row is written. */
  onUpdate(): void {}
}

export abstract class SyncableEntity extends PlainEntity {
  declare id: number | null;
  declare uuid: string;
  declare synced_at: string | null;
  declare created_at: string | null;
  declare updated_at: string | null;
  declare deleted_at: string | null;
  /** Set on rows that the synchronisation writes back, so that they do not look changed here. Never stored. */
  declare noRefreshUpdateAt?: boolean;

  get paddedId(): string {
    return String(this.id ?? '').padStart(9, '0');
  }

  needsSync(): boolean {
    return !this.synced_at || !this.updated_at || this.updated_at > this.synced_at;
  }

  override onInsert(): void {
    const now = DateTimeHelper.utcSqlDateTimeString();
    if (this.updated_at || this.created_at) {
      // The row came from the back end: whole seconds and clocks that differ must not make it look edited here.
      this.synced_at ||= DateTimeHelper.latest(now, this.updated_at);
    } else {
      this.created_at = now;
      this.updated_at = now;
    }
  }

  /** `updated_at` always moves past `synced_at` and its own former value, whatever the device's clock says. */
  override onUpdate(): void {
    if (this.noRefreshUpdateAt) return;
    const after = (text: string | null) => (text ? DateTimeHelper.addSeconds(text, 1) : null);
    this.updated_at = DateTimeHelper.latest(
      DateTimeHelper.utcSqlDateTimeString(),
      after(this.synced_at),
      after(this.updated_at),
    );
  }

  toLocalDate<Value extends string | null | undefined>(value: Value): Value | string {
    return value ? DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString: value }) : value;
  }

  toUTCDate<Value extends string | null | undefined>(value: Value): Value | string {
    return value ? DateTimeHelper.fromLocalToUtcSqlDateTimeString({ localDateTimeString: value }) : value;
  }
}

export abstract class ValidityPeriodEntity extends SyncableEntity {
  declare valid_from: string | null;
  declare valid_to: string | null;
}

type Row<Table extends SQLiteTable> = Table['$inferSelect'];

/** What a table's class is to the code that reads and writes any table. */
export interface EntityClass<Entity extends PlainEntity = PlainEntity> {
  readonly table: SQLiteTable;
  /** How a row becomes one that several devices have changed. */
  readonly merging?: MergeRules;
  new (record?: object): Entity;
}

/**
 * The base class of one table's entity: its fields are the table's columns, declared once.
 * Further fields of a subclass that are no columns are written `declare name?: type`: without `declare`
 * they would be reset after the constructor has copied the record.
 */
export function entity<Table extends SQLiteTable, Parent extends PlainEntity = SyncableEntity>(
  table: Table,
  parent: abstract new () => Parent = SyncableEntity as never,
) {
  const name = getTableName(table);
  abstract class Base extends (parent as abstract new () => object) {
    static readonly table = table;

    constructor(record?: object) {
      super();
      Object.defineProperty(this, 'table', { value: name, enumerable: true });
      if (record) lay(record, this);
    }
  }
  return Base as unknown as { readonly table: Table } & (abstract new (
    record?: object,
  ) => Parent & Row<Table> & { readonly table: string });
}

/** Copies a record over an entity: setters are used, names that are only computed are skipped. */
export function lay(record: object, target: object): void {
  for (const [name, value] of Object.entries(record)) Reflect.set(target, name, value);
}
