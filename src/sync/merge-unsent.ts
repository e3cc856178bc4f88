import { DateTimeHelper } from '../core/date-time-helper';
import type { Connection, Statement } from '../database/connection';
import { rowJson, type Values } from '../database/row-notes';
import { quoted, type ColumnInfo, type TableInfo } from '../database/table-info';
import { entityClassOf } from '../database/tables';
import { mergeRow } from './merge-row';
import { FILLED_HERE, isUnknown, OWED_CALLS, unsent } from './row-markers';

/** A record in which something that was edited here gave way. */
export interface Overruled {
  table: string;
  uuid: string;
  columns: string[];
  /** What a step had written that gave way since the record had come further there. */
  step?: Values;
}

export interface ReadRows {
  table: TableInfo;
  /** The table in which they wait. */
  name: string;
  /** The columns that the answers had. */
  present: ColumnInfo[];
  /** The condition of rows `here` that stay as they are, whatever was read as `there`: fixed SQL. */
  waits: string;
  /** Uuids of rows that are left out. */
  left: string[];
}

/** These have rules of their own, or are only known to this device. */
const NOT_MERGED = ['uuid', 'synced_at', 'created_at', 'updated_at', 'deleted_at', ...OWED_CALLS, ...FILLED_HERE];

/**
 * Merges what was read into the rows with changes of their own. Nobody may write between this and its statements. Rows
 * that the back end does not have, as far as is known, have no note and stay as they are.
 */
export async function mergeUnsent(
  connection: Pick<Connection, 'rows'>,
  { table, name, present, waits, left }: ReadRows,
  now: string,
): Promise<{ statements: Statement[]; overruled: Overruled[] }> {
  const isMerged = (column: ColumnInfo) => !NOT_MERGED.includes(column.name);
  const columns = table.columns.filter(isMerged);
  const rows = (await connection.rows({
    sql:
      `SELECT ${rowJson({ columns }, 'here')}, ${rowJson({ columns: present.filter(isMerged) }, 'there')}, ` +
      'note.base, note.sent, here.uuid, here.synced_at, here.updated_at, here.deleted_at, there.updated_at ' +
      `FROM row_notes AS note JOIN ${name} AS there ON there.uuid = note.uuid ` +
      `JOIN ${quoted(table.name)} AS here ON here.uuid = note.uuid ` +
      `WHERE note.table_name = '${table.name}' AND ${unsent('here')} AND NOT (${waits}) ` +
      'AND note.uuid NOT IN (SELECT value FROM json_each(?))',
    values: [JSON.stringify(left)],
  })) as string[][];
  const { merging } = entityClassOf(table.name);
  const written: Values[] = [];
  const settled: string[] = [];
  const notes: [string, Values, Values[]][] = [];
  const overruled: Overruled[] = [];
  for (const [here, there, base, sent, uuid, synced_at, updated_at, deleted_at, updatedThere] of rows) {
    const versions = {
      here: JSON.parse(here),
      there: JSON.parse(there),
      base: JSON.parse(base),
      sent: JSON.parse(sent),
    };
    const [writtenHere, writtenThere] = [updated_at ?? '', updatedThere ?? ''];
    const isPending = isUnknown(synced_at);
    const asThere = { updated_at: updatedThere, synced_at: DateTimeHelper.latest(now, updatedThere), deleted_at: null };
    if (deleted_at) {
      // Whoever changed the row later gives it back. While its deletion may be on its way, nobody can tell.
      if (isPending || writtenThere <= writtenHere || versions.base['updated_at'] === updatedThere) continue;
      written.push({ uuid, ...versions.here, ...versions.there, ...asThere });
      settled.push(uuid);
      overruled.push({ table: table.name, uuid, columns: ['deleted_at'] });
      continue;
    }
    const merged = mergeRow({ ...versions, writtenHere, writtenThere, isUnknown: isPending }, merging);
    const isSettled = merged.isSame && !isPending;
    written.push({ uuid, ...merged.row, ...(isSettled ? asThere : { synced_at, updated_at, deleted_at }) });
    if (isSettled) settled.push(uuid);
    else notes.push([uuid, { ...merged.base, updated_at: updatedThere }, merged.sent]);
    const { lost, overruled: step } = merged;
    if (lost.length || step) overruled.push({ table: table.name, uuid, columns: lost, step });
  }
  if (!written.length) return { statements: [removalOfLeftNotes(table.name)], overruled };
  const names = [...columns.map((column) => column.name), 'synced_at', 'updated_at', 'deleted_at'];
  const statements = [
    update(table, names, written),
    removalOfNotes(table.name, JSON.stringify(settled)),
    keepNotes(table, notes),
    removalOfLeftNotes(table.name),
  ];
  return { statements, overruled };
}

const update = (table: TableInfo, names: string[], rows: Values[]): Statement => ({
  sql:
    `UPDATE ${quoted(table.name)} AS t SET ${names.map((name) => `${quoted(name)} = given.value->>'${name}'`)} ` +
    "FROM json_each(?) AS given WHERE t.uuid = given.value->>'uuid'",
  values: [JSON.stringify(rows)],
});

/** Forgets what was noted of rows that are as there. Their uuids are given as a JSON list. */
export const removalOfNotes = (table: string, uuids: string): Statement => ({
  sql: `DELETE FROM row_notes WHERE table_name = '${table}' AND uuid IN (SELECT value FROM json_each(?))`,
  values: [uuids],
});

/** Forgets the notes of rows that have gone, or got another uuid, since they were edited. */
const removalOfLeftNotes = (table: string): Statement => ({
  sql: `DELETE FROM row_notes WHERE table_name = '${table}' AND uuid NOT IN (SELECT uuid FROM ${quoted(table)})`,
});

const keepNotes = (table: TableInfo, notes: unknown[][]): Statement => ({
  sql:
    'INSERT OR REPLACE INTO row_notes(table_name, uuid, base, sent) ' +
    `SELECT '${table.name}', value->>0, value->1, value->2 FROM json_each(?)`,
  values: [JSON.stringify(notes)],
});
