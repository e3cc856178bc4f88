import type { BadgeTone } from '../ui/badge.component';
import type { Column } from '../ui/rows.component';

/** A column of a list: what it is called, how much room it gets and what it shows of a row. */
export interface ListColumn<Row> extends Column {
  value(row: Row): string | number | null | undefined;
  /** The value is a translation key. */
  isKey?: true;
  /** What an empty value says, by translation key. */
  empty?: string;
  /** A quieter line below the value. */
  note?(row: Row): string | null | undefined;
  /** Shows the value as a badge, which a phone keeps at the end of the row. */
  tone?(row: Row): BadgeTone;
  /** What a phone keeps beside the first column: a line below it, one that begins with its label, or the end of the row. */
  phone?: 'detail' | 'fact' | 'end';
}

/** A button at the end of each row. */
export interface RowAction<Row> {
  /** Translation key of what it does. */
  label: string;
  /** As `ionicons/icons` has it. */
  icon: string;
  run(row: Row): unknown;
  isOffered?(row: Row): boolean;
}

/** The columns of a list that shows a name only, without a heading. */
export const nameColumn = <Row>(value: ListColumn<Row>['value'], note?: ListColumn<Row>['note']): ListColumn<Row>[] => [
  { label: '', width: 1, value, note },
];
