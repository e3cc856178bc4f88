import { modelType } from '../src/services/system/model-type';
import type { BackendData } from './data';
import type { Row } from './table';

export interface Relation {
  table: string;
  /** Of "one", the newest row that fits is sent. */
  sends: 'one' | 'many';
  /** Only this column of each row is sent, as a plain value. */
  column?: string;
  of(row: Row, data: BackendData): readonly Row[];
}

export const related = (sends: Relation['sends'], table: string, column: string, own = 'id'): Relation => ({
  table,
  sends,
  of: (row, data) => (row[own] ? data.table(table).where(column, row[own]) : []),
});
export const belongsTo = (table: string, key: string) => related('one', table, 'id', key);
export const hasOne = (table: string, key: string) => related('one', table, key);
export const hasMany = (table: string, key: string) => related('many', table, key);

export const only = (relation: Relation, column: string, value: unknown): Relation => ({
  ...relation,
  of: (row, data) => relation.of(row, data).filter((each) => each[column] === value),
});

/** Rows that a list of ids in the row names. */
export const listed = (table: string, column: string): Relation => ({
  table,
  sends: 'many',
  of: (row, data) => ((row[column] as number[] | null) ?? []).flatMap((id) => data.table(table).where('id', id)),
});

/** A pair of columns names the row: `<pair>_type` its model, `<pair>_id` its id. */
export const morphTo = (models: Record<string, string>, pair: string): Relation => ({
  table: Object.values(models)[0],
  sends: 'one',
  of: (row, data) => {
    const model = Object.keys(models).find((name) => row[`${pair}_type`] === modelType(name));
    return model ? data.table(models[model]).where('id', row[`${pair}_id`]) : [];
  },
});

/** From row to row over several relations; whatever is reached twice comes once. */
export const through = (...steps: Relation[]): Relation => ({
  table: steps.at(-1)!.table,
  sends: 'many',
  of: (row, data) =>
    steps.reduce<Row[]>((rows, step) => [...new Set(rows.flatMap((each) => step.of(each, data)))], [row]),
});
