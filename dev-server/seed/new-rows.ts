import type { RowValues } from '../table';
import type { NewRow } from './accounts';
import type { Random } from './random';
import type { SeedTime } from './seed-time';

/** Collects the generated rows of several tables and gives each its id, uuid and dates. */
export class NewRows {
  readonly tables: Record<string, NewRow[]> = {};

  constructor(
    readonly random: Random,
    readonly time: SeedTime,
  ) {}

  add(table: string, values: RowValues, daysAgo = this.random.between(1, 400)): NewRow {
    const rows = (this.tables[table] ??= []);
    const row = { id: rows.length + 1, uuid: this.random.uuid(), ...this.time.written(daysAgo), ...values };
    rows.push(row);
    return row;
  }
}
