import type { ColumnValue } from './table-info';
import type { Values } from './row-notes';

/**
 * Columns that one choice or one step of a user writes: what two devices made of them never mixes. Where nobody has
 * changed the choice itself, each of them counts on its own.
 */
export interface Together {
  choice: string[];
  /** What follows from the choice. */
  columns: string[];
  /** How far the record has come, by these columns. What came further stays, whoever wrote later. */
  rank?(row: Values): number;
}

/** How a row that two devices have changed becomes one. Without rules each column counts on its own. */
export interface MergeRules {
  together?: Together[];
  /** Columns whose text is a JSON list of records, of which each member counts on its own. */
  members?: string[];
  /** Columns with a long text, of which each place counts on its own. */
  texts?: string[];
  /** Columns with a JSON list of uuids, of which each counts on its own. */
  lists?: string[];
  /** Columns that follow from others, for rows in which both sides have changed them. */
  workedOut?: Record<string, (row: Values) => ColumnValue>;
}
