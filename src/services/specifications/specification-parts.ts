import { tableInfo } from '../../database/table-info';
import { entityClassOf } from '../../database/tables';
import { unsent } from '../../sync/row-markers';

/** Rows that hang on a row of another table: without it they mean nothing. */
interface Part {
  table: string;
  /** Their resource on the back end. */
  path: string;
  /** Their column that names the row, and the column of the row whose value it holds. */
  column: string;
  key: 'id' | 'uuid';
}

/** What hangs on the rows of each table. Files come last, since they take the longest to send. */
const PARTS: Record<string, Part[] | undefined> = {
  specifications: [
    { table: 'specification_building_part', path: 'specification-building-parts', column: 'specification_id', key: 'id' },
    { table: 'specification_section', path: 'specification-sections', column: 'specification_id', key: 'id' },
    { table: 'specification_nen2767_scores', path: 'specification-nen2767-scores', column: 'specification_id', key: 'id' },
    { table: 'attachments', path: 'attachments', column: 'related_model_uuid', key: 'uuid' },
    // Its reports.
    { table: 'attachments', path: 'attachments', column: 'specification_id', key: 'id' },
  ],
  specification_building_part: [
    { table: 'specification_surfaces', path: 'specification-surfaces', column: 'specification_building_part_uuid', key: 'uuid' },
  ],
  specification_surfaces: [
    { table: 'specification_surface_pre_treatment', path: 'surface-pre-treatments', column: 'specification_surface_uuid', key: 'uuid' },
    { table: 'specification_surface_filters', path: 'specification-surface-filters', column: 'specification_surface_uuid', key: 'uuid' },
    { table: 'attachments', path: 'attachments', column: 'related_model_uuid', key: 'uuid' },
  ],
  specification_nen2767_scores: [
    { table: 'specification_nen_score_cards', path: 'specification-nen-score-cards', column: 'specification_nen2767_score_uuid', key: 'uuid' },
  ],
}; // prettier-ignore

/** The condition that something that hangs on row `row`, at any depth, has changes that the back end does not have. */
export const partsUnsent = (table: string, row: string): string => somePart(table, row, (_, part) => unsent(part));

/** The tables whose rows hang on specifications. */
export const TABLES_OF_PARTS = [...new Set(Object.values(PARTS).flatMap((parts) => parts!.map(({ table }) => table)))];

/** The condition that the row of `table` with this uuid hangs on specification `row`. */
export const hasPart = (row: string, table: string, uuid: string): string =>
  somePart('specifications', row, (name, part) => (name === table ? `${part}.uuid = ${uuid}` : 'false'));

/** The condition that one holds for something that hangs on row `row`, at any depth. */
export function somePart(table: string, row: string, holds: (table: string, part: string) => string): string {
  const conditions = (PARTS[table] ?? []).map(({ table: part, column, key }) => {
    const alias = `part_of_${table}`;
    const whole = `(${holds(part, alias)} OR ${somePart(part, alias, holds)})`;
    return `EXISTS (SELECT 1 FROM ${part} AS ${alias} WHERE ${alias}.${column} = ${row}.${key} AND ${whole})`;
  });
  return conditions.length ? `(${conditions.join(' OR ')})` : 'false';
}

/** A row and what hangs on it are one thing: unsent when any of it is. */
export const wholeUnsent = (table: string, row: string): string => `(${unsent(row)} OR ${partsUnsent(table, row)})`;

export interface PartRow {
  table: string;
  path: string;
  uuid: string;
  /** Its uuid on the back end; nothing when it was never there. */
  there: string | null;
}

/** What hangs directly on the rows of a table, apart from files. */
export const partsWithoutFiles = (table: string): Part[] =>
  (PARTS[table] ?? []).filter((part) => part.table !== 'attachments');

/** The query of everything that hangs on the rows of a table whose uuids are bound as a JSON list; rows before their parts. */
export function partsQuery(table: string): string {
  const queries = partsUnder(table, 'uuid IN (SELECT value FROM json_each(?1))').map(({ path, where, ...part }) => {
    const there = part.table === 'attachments' ? 'ifnull(t.remote_uuid, t.uuid)' : 't.uuid';
    const known = `iif(ifnull(t.synced_at, '') = '', NULL, ${there})`;
    return `SELECT '${part.table}', '${path}', t.uuid, ${known} FROM ${part.table} AS t WHERE ${where}`;
  });
  return queries.join(' UNION ALL ');
}

/** For each table whose rows hang directly on a row, the query of those that have something to send. Its uuid is bound. */
export const unsentPartsQueries = (table: string): { table: string; sql: string }[] =>
  (PARTS[table] ?? []).map(({ table: part, column, key }) => ({
    table: part,
    sql:
      `SELECT uuid FROM ${part} AS t WHERE ${column} = (SELECT ${key} FROM ${table} WHERE uuid = ?) ` +
      `AND ${wholeUnsent(part, 't')}`,
  }));

/** The query of what the back end does not have of a row and what hangs on it: tables, and names where they have one. */
export function unsentOfWholeQuery(table: string): string {
  const whole = [{ table, where: 'uuid = ?1' }, ...partsUnder(table, 'uuid = ?1')];
  const queries = whole.map(({ table: part, where }) => {
    const name = tableInfo(entityClassOf(part).table).places.has('name') ? 'name' : 'NULL';
    return `SELECT '${part}', ${name} FROM ${part} AS t WHERE ${where} AND ${unsent('t')}`;
  });
  return queries.join(' UNION ');
}

function partsUnder(table: string, condition: string): { table: string; path: string; where: string }[] {
  return (PARTS[table] ?? []).flatMap(({ table: part, path, column, key }) => {
    const where = `${column} IN (SELECT ${key} FROM ${table} WHERE ${condition})`;
    return [{ table: part, path, where }, ...partsUnder(part, where)];
  });
}
