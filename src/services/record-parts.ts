import type { Statement } from '../database/connection';
import { tableInfo } from '../database/table-info';
import { entityClassOf } from '../database/tables';
import { unsent } from '../sync/row-markers';

/** Rows that belong to a row of another table: without it they mean nothing. */
interface Part {
  table: string;
  /** Their resource on the back end. */
  path: string;
  /** Their column that names the row, and the column of the row whose value it holds. */
  column: string;
  key: 'id' | 'uuid';
}

/** What belongs to the rows of each table. Files come last, since they take the longest to send. */
const PARTS: Record<string, Part[] | undefined> = {
  direct_orders: [
    { table: 'direct_order_products', path: 'direct-order-products', column: 'direct_order_uuid', key: 'uuid' },
  ],
  visit_plans: [
    { table: 'visits', path: 'visits', column: 'visit_plan_uuid', key: 'uuid' },
  ],
  visits: [
    { table: 'calendar_events', path: 'calendar-events', column: 'eventable_uuid', key: 'uuid' },
    { table: 'attendees', path: 'attendees', column: 'targetable_uuid', key: 'uuid' },
  ],
  survey_responses: [
    { table: 'survey_answers', path: 'survey-answers', column: 'survey_response_uuid', key: 'uuid' },
  ],
  survey_answers: [
    { table: 'attachments', path: 'attachments', column: 'related_model_uuid', key: 'uuid' },
  ],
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

/** Makes a condition about a row of `table`, which the query around it calls `row`. Here all SQL is fixed text. */
type ConditionOf = (table: string, row: string) => string;

/** The condition that `holds` is true of a row that belongs directly to row `row`. */
export function directPart(table: string, row: string, holds: ConditionOf): string {
  const conditions = (PARTS[table] ?? []).map(({ table: part, column, key }) => {
    const alias = `part_of_${table}`;
    return `EXISTS (SELECT 1 FROM ${part} AS ${alias} WHERE ${alias}.${column} = ${row}.${key} AND ${holds(part, alias)})`;
  });
  return conditions.length ? `(${conditions.join(' OR ')})` : 'false';
}

/** The condition that `holds` is true of a row that belongs to row `row`, at any depth. */
export const somePart = (table: string, row: string, holds: ConditionOf): string =>
  directPart(table, row, (part, alias) => `(${holds(part, alias)} OR ${somePart(part, alias, holds)})`);

/** The condition that something was added to row `row` that the back end does not have yet. */
export const newParts = (table: string, row: string): string =>
  directPart(table, row, (_, part) => `(${part}.id IS NULL AND ${unsent(part)})`);

/** The condition that something that belongs to row `row`, at any depth, has changes that the back end does not have. */
export const partsUnsent = (table: string, row: string): string => somePart(table, row, (_, part) => unsent(part));

/** A row and what belongs to it are one thing: unsent when any of it is. */
export const wholeUnsent = (table: string, row: string): string => `(${unsent(row)} OR ${partsUnsent(table, row)})`;

/** The tables whose rows belong to those of `table`, at any depth. */
export const tablesOfParts = (table: string): string[] =>
  (PARTS[table] ?? []).flatMap(({ table: part }) => [part, ...tablesOfParts(part)]);

/** The condition that the row of table `part` with this uuid belongs to row `row` of `table`, at any depth. */
const hasPart = (table: string, row: string, part: string, uuid: string): string =>
  `(${owners(table, part, uuid).map(({ key, value }) => `${row}.${key} = ${value}`).join(' OR ') || 'false'})`; // prettier-ignore

/** The condition that row `row` of `table` is the row of `other` with this uuid, or that one of the two belongs to the other. */
export function isRelated(table: string, row: string, other: string, uuid: string): string {
  if (table === other) return `${row}.uuid = ${uuid}`;
  if (tablesOfParts(table).includes(other)) return hasPart(table, row, other, uuid);
  const isPart = hasPart(other, 'above', table, `${row}.uuid`);
  return `EXISTS (SELECT 1 FROM ${other} AS above WHERE above.uuid = ${uuid} AND ${isPart})`;
}

/** Each way in which the row of table `part` with this uuid can name a row of `table` that it belongs to. */
function owners(table: string, part: string, uuid: string): { key: string; value: string }[] {
  return (PARTS[table] ?? []).flatMap(({ table: below, column, key }) => {
    const named = [...(below === part ? [{ key: 'uuid', value: uuid }] : []), ...owners(below, part, uuid)];
    return named.map((row) => ({ key, value: `(SELECT ${column} FROM ${below} WHERE ${row.key} = ${row.value})` }));
  });
}

export interface PartRow {
  table: string;
  path: string;
  uuid: string;
  /** Its uuid on the back end; nothing when it was never there. */
  there: string | null;
}

/** What belongs directly to the rows of a table, apart from files. */
export const partsWithoutFiles = (table: string): Part[] =>
  (PARTS[table] ?? []).filter((part) => part.table !== 'attachments');

/**
 * The query of the part of a specification that a row belongs to directly and that the back end does not have yet: its table
 * and uuid. That of the row is bound.
 */
export function newOwnerQuery(table: string): string | undefined {
  const queries = Object.entries(PARTS).flatMap(([owner, parts = []]) =>
    parts
      .filter((part) => part.table === table && owner.startsWith('specification_'))
      .map(
        ({ column, key }) =>
          `SELECT '${owner}', t.uuid FROM ${owner} AS t WHERE t.${key} = (SELECT ${column} FROM ${table} WHERE uuid = ?1) ` +
          `AND t.id IS NULL AND t.deleted_at IS NULL AND ${unsent('t')}`,
      ),
  );
  return queries.length ? queries.join(' UNION ALL ') : undefined;
}

/** The query of all that belongs to the rows of a table whose uuids are bound as a JSON list; rows before their parts. */
export function partsQuery(table: string): string {
  const queries = partsUnder(table, 'uuid IN (SELECT value FROM json_each(?1))').map(({ path, where, ...part }) => {
    const there = part.table === 'attachments' ? 'ifnull(t.remote_uuid, t.uuid)' : 't.uuid';
    const known = `iif(ifnull(t.synced_at, '') = '', NULL, ${there})`;
    return `SELECT '${part.table}', '${path}', t.uuid, ${known} FROM ${part.table} AS t WHERE ${where}`;
  });
  return queries.join(' UNION ALL ');
}

/** For each table whose rows belong directly to a row, the query of those that have something to send. Its uuid is bound. */
export const unsentPartsQueries = (table: string): { table: string; sql: string }[] =>
  (PARTS[table] ?? []).map(({ table: part, column, key }) => ({
    table: part,
    sql:
      `SELECT uuid FROM ${part} AS t WHERE ${column} = (SELECT ${key} FROM ${table} WHERE uuid = ?) ` +
      `AND ${wholeUnsent(part, 't')}`,
  }));

/** The query of what the back end does not have of a row and what belongs to it: tables, and names where they have one. */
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

export const removal = (table: string, uuids: string[]): Statement => ({
  sql: `DELETE FROM ${table} WHERE uuid IN (SELECT value FROM json_each(?))`,
  values: [JSON.stringify(uuids)],
});

/** Tables whose parts have no parts of their own. */
type Shallow = 'direct_orders' | 'visits';

/** Removes what belonged to those of the rows that are gone. What belongs to one that is only marked as deleted stays. */
export const removalOfOrphans = (table: Shallow, uuids: string[]): Statement[] =>
  PARTS[table]!.map(({ table: part, column }) => ({
    sql:
      `DELETE FROM ${part} WHERE ${column} IN (SELECT value FROM json_each(?)) ` +
      `AND ${column} NOT IN (SELECT uuid FROM ${table})`,
    values: [JSON.stringify(uuids)],
  }));

/** Removes rows with all that belongs to them. */
export const removalOfWhole = (table: Shallow, uuids: string[]): Statement[] => [
  removal(table, uuids),
  ...removalOfOrphans(table, uuids),
];
