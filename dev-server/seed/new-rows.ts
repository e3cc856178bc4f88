import type { RowValues } from '../table';
import type { NewRow } from './accounts';
import { Random } from './random';
import type { SeedTime } from './seed-time';

/** Collects the generated rows of several tables and gives each its id, uuid and dates. */
export class NewRows {
  constructor(
    readonly random: Random,
    readonly time: SeedTime,
    readonly tables: Record<string, NewRow[]> = {},
    private readonly others = new Random(7919),
  ) {}

  /** Collects into the same tables, with the days of another time zone. */
  in(timeZone: string): NewRows {
    return new NewRows(this.random, this.time.in(timeZone), this.tables, this.others);
  }

  /** Collects into the same tables, and leaves what is drawn at random for all other rows as it is. */
  apart(): NewRows {
    return new NewRows(this.others, this.time, this.tables, this.others);
  }

  add(table: string, values: RowValues, daysAgo = this.random.between(1, 400)): NewRow {
    const rows = (this.tables[table] ??= []);
    const row = { id: rows.length + 1, uuid: this.random.uuid(), ...this.time.written(daysAgo), ...values };
    rows.push(row);
    return row;
  }
}
