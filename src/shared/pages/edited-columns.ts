import type { EntityClass } from '../../database/entity';
import { tableInfo, toColumnValue, type ColumnInfo, type TableInfo } from '../../database/table-info';
import { entityClassOf } from '../../database/tables';
import type { JoinRelation } from '../../database/where-query';
import { numberProblem } from './field-value';

interface EditedColumn {
  table: TableInfo;
  column: ColumnInfo;
  /** Alias of the joined row that has it; none for the record itself. */
  alias?: string;
}

/** The columns that an editor can store, by the names that they have on its record. */
export class EditedColumns {
  private readonly columns = new Map<string, EditedColumn>();

  /** `joined` names the relations whose rows are edited with the record. */
  constructor(
    private readonly type: EntityClass,
    relations: readonly JoinRelation[],
    private readonly joined: readonly string[],
  ) {
    const table = tableInfo(type.table);
    for (const column of table.columns) this.columns.set(column.name, { table, column });
    for (const { alias, table: name } of relations) {
      if (!joined.includes(alias)) continue;
      const table = tableInfo(entityClassOf(name).table);
      for (const column of table.columns) this.columns.set(`${alias}_${column.name}`, { table, column, alias });
    }
  }

  /** A value under any other name, such as one that a read joined, has no place in the record. */
  has(name: string): boolean {
    return this.columns.has(name) || hasSetter(this.type.prototype as object, name);
  }

  /** The names whose values differ, as they would be stored: an empty text is no value, "152" is 152. */
  changed(record: object | undefined, before: object | undefined): string[] {
    return [...this.columns].flatMap(([name, column]) =>
      storedValue(column, record, name) === storedValue(column, before, name) ? [] : name,
    );
  }

  /** Whether under one of these names stands what is no whole number, though its column takes no other. */
  hasProblem(record: object, names: readonly string[]): boolean {
    return names.some((name) => {
      const value: unknown = this.columns.get(name)!.column.kind === 'integer' && Reflect.get(record, name);
      return typeof value === 'string' && !!numberProblem(value);
    });
  }

  /**
   * The values of these names, by the row that holds them. Joined rows come with their uuid where they exist already.
   */
  rows(record: object, names: Iterable<string>) {
    const own: Record<string, unknown> = {};
    const joined: Record<string, Record<string, unknown>> = {};
    for (const alias of this.joined) {
      const uuid: unknown = Reflect.get(record, `${alias}_uuid`);
      joined[alias] = uuid ? { uuid } : {};
    }
    for (const name of names) {
      const { alias, column } = this.columns.get(name)!;
      (alias ? joined[alias] : own)[column.name] = Reflect.get(record, name);
    }
    return { own, joined };
  }
}

function storedValue({ table, column }: EditedColumn, record: object | undefined, name: string): unknown {
  const value: unknown = record && Reflect.get(record, name);
  try {
    return toColumnValue(table, column, value) ?? '';
  } catch {
    // A value that the column cannot hold counts as a change: saving it then fails with the reason.
    return value;
  }
}

function hasSetter(prototype: object | null, name: string): boolean {
  if (!prototype) return false;
  const own = Object.getOwnPropertyDescriptor(prototype, name);
  return own ? !!own.set : hasSetter(Object.getPrototypeOf(prototype) as object | null, name);
}
