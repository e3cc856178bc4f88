import type { ColumnValue } from './table-info';

/**
 * The values that a record was read or last saved with, in the order of its table's columns. A save compares with
 * them, so that a screen that is minutes old writes what its user changed and nothing else.
 */
const remembered = new WeakMap<object, readonly (ColumnValue | undefined)[]>();

export const remember = (record: object, values: readonly (ColumnValue | undefined)[]): void =>
  void remembered.set(record, values);

export const valuesWhenRead = (record: object) => remembered.get(record);
