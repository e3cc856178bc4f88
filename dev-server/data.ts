import { randomUUID } from 'node:crypto';
import { getTableName } from 'drizzle-orm';
import { tableInfo } from '../src/database/table-info';
import { ENTITY_CLASSES } from '../src/database/tables';
import type { BackendClock } from './clock';
import { adoptChildren, parentIds } from './parents';
import { Refusal } from './refusal';
import { Table, type Row, type RowValues, type TableDifference } from './table';

const DIFFERENCES: Record<string, TableDifference> = {
  users: { extra: ['roles', 'left_norvelle', 'timezone'], missing: ['assigned_roles'] },
  attachments: { lists: ['meta'] },
  survey_answers: { extra: ['survey_response_id'] },
  campaign_targets: { extra: ['targetable_type'] },
  campaign_visits: { extra: ['survey_ids'] },
  campaigns: { extra: ['stock_history_product_ids'] },
};

/** Only the back end sets these. */
const OWN_COLUMNS = ['id', 'synced_at', 'created_at', 'updated_at', 'deleted_at'];

/** The back end's tables. `insert`, `change` and `remove` are what a colleague does on the server. */
export class BackendData {
  /** Grows with every write. */
  version = 0;
  private readonly tables: ReadonlyMap<string, Table>;

  constructor(private readonly clock: BackendClock) {
    // Tables without this column are never synchronised, so the back end has none of them.
    const synchronised = ENTITY_CLASSES.filter(({ table }) => tableInfo(table).places.has('synced_at'));
    this.tables = new Map(
      synchronised.map(({ table }) => [getTableName(table), new Table(table, DIFFERENCES[getTableName(table)])]),
    );
  }

  /** "YYYY-MM-DD" */
  today(): string {
    return this.clock.text().slice(0, 10);
  }

  /** "YYYY-MM-DD HH:mm:ss" */
  now(): string {
    return this.clock.text();
  }

  has(table: string): boolean {
    return this.tables.has(table);
  }

  table(name: string): Table {
    const table = this.tables.get(name);
    if (!table) throw new Refusal(404, `There is no table "${name}".`);
    return table;
  }

  /** The rows that are not deleted. */
  rows(table: string): readonly Row[] {
    return this.table(table).rows();
  }

  /** A row, deleted or not. */
  row(table: string, uuid: string): Row | undefined {
    return this.table(table).get(uuid);
  }

  /** A row that a request is about. */
  existing(table: string, uuid: string): Row {
    const row = this.row(table, uuid);
    if (!row || row.deleted_at) throw new Refusal(404, `${table} has no such row.`);
    return row;
  }

  insert(table: string, values: RowValues): Row {
    return this.insertion(table, values)();
  }

  /** Checks a new row at once and writes it when the answer is called, so that several rows go in together or not. */
  insertion(table: string, values: RowValues): () => Row {
    const own = withoutOwnColumns(values);
    const uuid = String(own['uuid'] ?? randomUUID());
    if (this.row(table, uuid)) throw new Refusal(422, `${table} has a row "${uuid}" already.`);
    const accepted = this.table(table).accept({ ...own, uuid }, true);
    const now = this.clock.text();
    return () => this.put(table, { ...accepted, uuid, created_at: now, updated_at: now });
  }

  change(table: string, uuid: string, values: RowValues): Row {
    return this.alteration(table, uuid, values)();
  }

  /** As `insertion`, for a row that is there. */
  alteration(table: string, uuid: string, values: RowValues): () => Row {
    // A device that writes to a deleted row means to create it, and its uuid is taken for good.
    if (this.row(table, uuid)?.deleted_at) throw new Refusal(422, `${TAKEN}: 1062 Duplicate entry '${uuid}'`);
    this.present(table, uuid);
    const own = withoutOwnColumns(values);
    if (own['uuid'] !== undefined && own['uuid'] !== uuid) throw new Refusal(422, 'A row keeps its uuid.');
    const accepted = this.table(table).accept(own, false);
    return () => this.put(table, { ...accepted, uuid, updated_at: this.clock.text() });
  }

  remove(table: string, uuid: string): void {
    this.present(table, uuid);
    const now = this.clock.text();
    this.put(table, { uuid, updated_at: now, deleted_at: now });
    if (table !== 'visits') return;
    // The event is the time of its visit and means nothing without it.
    for (const event of this.table('calendar_events').where('eventable_uuid', uuid)) {
      this.remove('calendar_events', event.uuid);
    }
  }

  /** Takes generated rows as they are: with their ids and dates, and without the checks of a write. */
  load(table: string, rows: Iterable<RowValues & { uuid: string }>): void {
    const target = this.table(table);
    for (const row of rows) target.put(row);
    this.version++;
  }

  private put(table: string, values: RowValues & { uuid: string }): Row {
    this.version++;
    const before = this.row(table, values.uuid);
    const row = this.table(table).put({ ...values, ...parentIds(this, table, { ...before, ...values }) });
    if (!before) adoptChildren(this, table, row);
    return row;
  }

  private present(table: string, uuid: string): Row {
    const row = this.row(table, uuid);
    if (!row || row.deleted_at) throw new Refusal(422, `${table} has no row "${uuid}" any more.`);
    return row;
  }
}

const TAKEN = 'SQLSTATE[23000]: Integrity constraint violation';

function withoutOwnColumns(values: RowValues): RowValues {
  const own = { ...values };
  if (own['deleted_at']) throw new Refusal(422, 'A row is deleted with DELETE.');
  for (const name of OWN_COLUMNS) delete own[name];
  return own;
}
