import { DateTimeHelper } from '../core/date-time-helper';
import type { Connection, Statement } from '../database/connection';
import { rowJson, type Values } from '../database/row-notes';
import { quoted, type ColumnInfo, type TableInfo } from '../database/table-info';
import { entityClassOf } from '../database/tables';
import { mergeRow } from './merge-row';
import { isUnknown, unsent } from './row-markers';

/** A record in which a step that was made here gave way, since the record had come further there. */
export interface Overruled {
  table: string;
  uuid: string;
  columns: string[];
}

export interface ReadRows {
  table: TableInfo;
  /** The table in which they wait. */
  name: string;
  /** The columns that the answers had. */
  present: ColumnInfo[];
  /** The condition of rows `here` that stay as they are, whatever was read as `there`: fixed SQL. */
  waits: string;
  /** Rows whose changes are given up. */
  replaced: string[];
}

/** The markers have rules of their own. */
const MARKERS = ['uuid', 'synced_at', 'created_at', 'updated_at', 'deleted_at'];

/**
 * Merges what was read into the rows with changes of their own. Nobody may write between this and its statements. Rows
 * that the back end does not have, as far as is known, have no note and stay as they are.
 */
export async function mergeUnsent(
  connection: Pick<Connection, 'rows'>,
  { table, name, present, waits, replaced }: ReadRows,
  now: string,
): Promise<{ statements: Statement[]; overruled: Overruled[] }> {
  const compared = present.filter((column) => !MARKERS.includes(column.name));
  const rows = (await connection.rows({
    sql:
      `SELECT here.uuid, note.base, note.sent, ${rowJson(table, 'here')}, ${rowJson({ columns: compared }, 'there')}, there.updated_at ` +
      `FROM row_notes AS note JOIN ${name} AS there ON there.uuid = note.uuid ` +
      `JOIN ${quoted(table.name)} AS here ON here.uuid = note.uuid ` +
      `WHERE note.table_name = '${table.name}' AND ${unsent('here')} AND NOT (${waits}) ` +
      'AND note.uuid NOT IN (SELECT value FROM json_each(?))',
    values: [JSON.stringify(replaced)],
  })) as string[][];
  const { merging } = entityClassOf(table.name);
  const written: Values[] = [];
  const notes: [string, Values, Values[]][] = [];
  const settled: string[] = [];
  const overruled: Overruled[] = [];
  for (const [uuid, base, sent, here, there, updatedThere] of rows) {
    const versions = {
      here: JSON.parse(here),
      there: JSON.parse(there),
      base: JSON.parse(base),
      sent: JSON.parse(sent),
    };
    const { synced_at, updated_at, deleted_at } = versions.here as Values;
    const isLaterThere = String(updated_at ?? '') < String(updatedThere ?? '');
    const isPending = isUnknown(synced_at);
    if (deleted_at) {
      // Whoever changed the row later gives it back. While its deletion may be on its way, nobody can tell.
      if (isPending || !isLaterThere || versions.base['updated_at'] === updatedThere) continue;
      written.push({ ...versions.here, ...versions.there, deleted_at: null, ...settledAt(updatedThere, now) });
      settled.push(uuid);
      continue;
    }
    const merged = mergeRow({ ...versions, isLaterThere, isUnknown: isPending }, merging);
    const isSettled = merged.isSame && !isPending;
    written.push({ ...versions.here, ...merged.row, ...(isSettled && settledAt(updatedThere, now)) });
    if (isSettled) settled.push(uuid);
    else notes.push([uuid, { ...merged.base, updated_at: updatedThere }, merged.sent]);
    if (merged.overruled.length) overruled.push({ table: table.name, uuid, columns: merged.overruled });
  }
  if (!written.length) return { statements: [], overruled };
  return {
    statements: [update(table, written), removalOfNotes(table.name, JSON.stringify(settled)), keepNotes(table, notes)],
    overruled,
  };
}

const settledAt = (updated_at: string, now: string): Values => ({
  updated_at,
  synced_at: DateTimeHelper.latest(now, updated_at),
});

function update(table: TableInfo, rows: Values[]): Statement {
  const columns = table.columns.filter(({ name }) => name !== table.key).map(({ name }) => name);
  return {
    sql:
      `UPDATE ${quoted(table.name)} AS t SET ${columns.map((name) => `${quoted(name)} = given.value->>'${name}'`)} ` +
      "FROM json_each(?) AS given WHERE t.uuid = given.value->>'uuid'",
    values: [JSON.stringify(rows)],
  };
}

/** Forgets what was noted of rows that are as there. Their uuids are given as a JSON list. */
export const removalOfNotes = (table: string, uuids: string): Statement => ({
  sql: `DELETE FROM row_notes WHERE table_name = '${table}' AND uuid IN (SELECT value FROM json_each(?))`,
  values: [uuids],
});

const keepNotes = (table: TableInfo, notes: unknown[][]): Statement => ({
  sql:
    'INSERT OR REPLACE INTO row_notes(table_name, uuid, base, sent) ' +
    `SELECT '${table.name}', value->>0, value->1, value->2 FROM json_each(?)`,
  values: [JSON.stringify(notes)],
});
