import { write, type Connection, type Statement } from './connection';
import type { EntityClass, PlainEntity, SyncableEntity } from './entity';
import { remember, valuesWhenRead } from './read-memory';
import { fromColumnValue, quoted, tableInfo, toColumnValue, type ColumnValue, type TableInfo } from './table-info';

/** Written by the synchronisation alone: what a screen holds of them may be minutes old. */
const MARKERS = new Set(['id', 'synced_at', 'updated_at']);

type GivenValues = readonly (ColumnValue | undefined)[];

interface Row {
  values: ColumnValue[];
  isNew: boolean;
  /** Places of the columns that differ from what is stored. */
  changed: Set<number>;
}

/** A record as its caller gave it, and as the columns would hold it. */
interface Given<Entity> {
  record: object;
  entity: Entity;
  values: GivenValues;
}

/**
 * Saves records of one table, in one read and one transaction however many there are.
 * - A record whose key is not stored becomes a new row: its insert hook runs, missing values take their defaults.
 * - Of a stored one only what the caller changed is written, after its update hook; a missing property leaves its
 *   column, null clears it. A record that changes nothing causes no write and no hook.
 *
 * Gives back the saved rows as entities, in the order given.
 */
export async function saveRecords<Entity extends PlainEntity>(
  connection: Connection,
  type: EntityClass<Entity>,
  records: object[],
): Promise<Entity[]> {
  const table = tableInfo(type.table);
  const given = converted(type, records);
  return connection.exclusive(async () => {
    const rows = await compare(connection, table, given);
    const statements = writes(table, new Set(rows));
    if (statements.length) {
      const { lastId } = await connection.run(statements);
      if (table.generatedKey) fillGeneratedKeys(rows, table.places.get(table.key)!, lastId);
    }
    return saved(table, given, rows);
  });
}

/** Records of some tables that belong together. Not for tables that number their rows themselves. */
export type RecordsByTable = readonly { type: EntityClass<SyncableEntity>; records: object[] }[];

/** Saves records of several tables as `saveRecords` does, all of them or none. */
export async function saveTogether(connection: Connection, tables: RecordsByTable): Promise<SyncableEntity[][]> {
  const parts = partsOf(tables);
  return connection.exclusive(() => saveParts(connection, parts, []));
}

/**
 * The same for what has to be worked out from stored rows: nobody writes between the reads of `work` and the save.
 * Its statements run before the records are written.
 */
export async function saveWorkedOut(
  connection: Connection,
  work: () => Promise<{ tables: RecordsByTable; statements: Statement[] }>,
): Promise<SyncableEntity[][]> {
  return connection.exclusive(async () => {
    const { tables, statements } = await work();
    return saveParts(connection, partsOf(tables), statements);
  });
}

/**
 * Stores thousands of new records of several tables after the given statements, all or nothing. As entities, which nobody
 * would look at, they would take more time than the rows.
 */
export async function insertTogether(
  connection: Connection,
  tables: RecordsByTable,
  before: Statement[],
): Promise<void> {
  const inserts = partsOf(tables).flatMap(({ table, given }) =>
    writes(table, new Set(given.map(({ entity }) => newRow(table, entity, false)))),
  );
  await write(connection, [...before, ...inserts]);
}

const partsOf = (tables: RecordsByTable) =>
  tables.map(({ type, records }) => ({ table: tableInfo(type.table), given: converted(type, records) }));

async function saveParts(
  connection: Connection,
  parts: ReturnType<typeof partsOf>,
  before: Statement[],
): Promise<SyncableEntity[][]> {
  const rows: Row[][] = [];
  for (const { table, given } of parts) rows.push(await compare(connection, table, given));
  const statements = [...before, ...parts.flatMap(({ table }, i) => writes(table, new Set(rows[i])))];
  if (statements.length) await connection.run(statements);
  return parts.map(({ table, given }, i) => saved(table, given, rows[i]));
}

function converted<Entity extends PlainEntity>(type: EntityClass<Entity>, records: object[]): Given<Entity>[] {
  return records.map((record) => {
    const entity = new type(record);
    return { record, entity, values: valuesOf(tableInfo(type.table), entity) };
  });
}

/** The rows as they will be, beside what is stored. */
async function compare(connection: Connection, table: TableInfo, given: Given<PlainEntity>[]): Promise<Row[]> {
  const keyPlace = table.places.get(table.key)!;
  const keys = given.map(({ values }) => values[keyPlace]).filter((key) => key != null);
  const stored = await storedRows(connection, table, keys);
  return given.map(({ record, entity, values }) => {
    const known = stored.get(values[keyPlace]!);
    if (known) {
      changeRow(table, known, entity, values, valuesWhenRead(record));
      return known;
    }
    const row = newRow(table, entity, !!valuesWhenRead(record));
    if (row.values[keyPlace] !== null) stored.set(row.values[keyPlace]!, row);
    return row;
  });
}

function saved<Entity extends PlainEntity>(table: TableInfo, given: Given<Entity>[], rows: Row[]): Entity[] {
  return given.map(({ record, entity, values }, i) => {
    fill(table, entity, rows[i].values);
    remember(entity, rows[i].values);
    remember(record, values);
    return entity;
  });
}

/** Converted before anything is read or written, so that a value that no column takes changes nothing. */
function valuesOf(table: TableInfo, entity: object): GivenValues {
  const source = entity as Record<string, unknown>;
  return table.columns.map((column) => {
    const value = source[column.name];
    return value === undefined ? undefined : toColumnValue(table, column, value);
  });
}

function fill(table: TableInfo, entity: object, values: ColumnValue[]): void {
  const target = entity as Record<string, unknown>;
  table.columns.forEach((column, place) => (target[column.name] = fromColumnValue(column, values[place])));
}

async function storedRows(connection: Connection, table: TableInfo, keys: unknown[]): Promise<Map<ColumnValue, Row>> {
  const columns = table.columns.map(({ name }) => quoted(name)).join(', ');
  const rows = keys.length
    ? await connection.rows({
        sql: `SELECT ${columns} FROM ${quoted(table.name)} WHERE ${quoted(table.key)} IN (SELECT value FROM json_each(?))`,
        values: [JSON.stringify(keys)],
      })
    : [];
  const keyPlace = table.places.get(table.key)!;
  return new Map(rows.map((values) => [values[keyPlace], { values, isNew: false, changed: new Set<number>() }]));
}

/** `wasHere`: the row was removed since the record was read. What its user saves now was never sent. */
function newRow(table: TableInfo, entity: PlainEntity & { noRefreshUpdateAt?: boolean }, wasHere: boolean): Row {
  const target = entity as unknown as Record<string, unknown>;
  if (!table.generatedKey) target[table.key] ||= crypto.randomUUID();
  if (wasHere && table.places.has('synced_at') && !entity.noRefreshUpdateAt) {
    entity.onUpdate();
    target['synced_at'] = null;
  } else entity.onInsert();
  const values = valuesOf(table, entity).map((value, place) => value ?? missing(table, place, value));
  return { values, isNew: true, changed: new Set() };
}

/** An absent value takes the column's default; null stays null, which the database refuses where it must. */
const missing = (table: TableInfo, place: number, value: null | undefined): ColumnValue =>
  value === undefined ? (table.columns[place].default ?? null) : null;

function changeRow(
  table: TableInfo,
  row: Row,
  entity: PlainEntity & { noRefreshUpdateAt?: boolean },
  values: GivenValues,
  before: GivenValues | undefined,
): void {
  const edited = values.flatMap((value, place) => {
    if (value === undefined || value === row.values[place] || (before && value === before[place])) return [];
    return MARKERS.has(table.columns[place].name) && !entity.noRefreshUpdateAt ? [] : place;
  });
  if (!edited.length) return;
  // The hook sees the row as it will be stored: what is there, with the edits over it.
  const merged = [...row.values];
  for (const place of edited) merged[place] = values[place]!;
  fill(table, entity, merged);
  entity.onUpdate();
  valuesOf(table, entity).forEach((value, place) => {
    if (value === undefined || value === row.values[place]) return;
    row.values[place] = value;
    row.changed.add(place);
  });
}

function writes(table: TableInfo, rows: Set<Row>): Statement[] {
  const inserted: ColumnValue[][] = [];
  const updated = new Map<string, ColumnValue[][]>();
  const keyPlace = table.places.get(table.key)!;
  for (const { values, isNew, changed } of rows) {
    if (isNew) inserted.push(values);
    else if (changed.size) {
      const places = [...changed].sort((a, b) => a - b);
      const group = places.join();
      if (!updated.has(group)) updated.set(group, []);
      updated.get(group)!.push([values[keyPlace], ...places.map((place) => values[place])]);
    }
  }
  const updates = [...updated].map(([group, list]) => updateStatement(table, group.split(',').map(Number), list));
  return inserted.length ? [insertStatement(table, inserted), ...updates] : updates;
}

/**
 * However many rows, they travel as one bound text: ten times faster than row by row, and without a limit. What they all
 * share is bound once: of 5,000 new visits that is most of the text.
 */
function insertStatement(table: TableInfo, rows: ColumnValue[][]): Statement {
  const columns = table.columns.map(({ name }) => quoted(name)).join(', ');
  const own = rows[0].flatMap((value, place) => (rows.some((row) => row[place] !== value) ? place : []));
  const shared = rows[0].filter((_, place) => !own.includes(place));
  const values = rows[0].map((_, place) => (own.includes(place) ? `value->>${own.indexOf(place)}` : '?'));
  return {
    sql: `INSERT INTO ${quoted(table.name)} (${columns}) SELECT ${values.join(', ')} FROM jsonb_each(?)`,
    values: [...shared, JSON.stringify(rows.map((row) => own.map((place) => row[place])))],
  };
}

function updateStatement(table: TableInfo, places: number[], rows: ColumnValue[][]): Statement {
  const set = places.map((place, i) => `${quoted(table.columns[place].name)} = given.value->>${i + 1}`).join(', ');
  const key = `${quoted(table.name)}.${quoted(table.key)}`;
  return {
    sql: `UPDATE ${quoted(table.name)} SET ${set} FROM jsonb_each(?) AS given WHERE ${key} = given.value->>0`,
    values: [JSON.stringify(rows)],
  };
}

function fillGeneratedKeys(rows: Row[], keyPlace: number, lastId: number): void {
  const unnumbered = rows.filter(({ values }) => values[keyPlace] === null);
  unnumbered.forEach(({ values }, i) => (values[keyPlace] = lastId - unnumbered.length + 1 + i));
}
