import type { Statement } from './connection';
import { quoted, type ColumnValue, type TableInfo } from './table-info';

/** The values of a row by column. */
export type Values = Record<string, ColumnValue>;

/**
 * For each unsent row that the back end has: the row as it was there before the first edit here (`base`), and what has
 * left since without an answer (`sent`), since any of it may have arrived. With these a read tells what somebody else has
 * changed from what was changed here.
 */
const ROW_NOTES =
  'CREATE TABLE IF NOT EXISTS row_notes(table_name TEXT, uuid TEXT, base TEXT NOT NULL, ' +
  "sent TEXT NOT NULL DEFAULT '[]', PRIMARY KEY(table_name, uuid)) WITHOUT ROWID";

/** Stands in `base` for the value of a column that was changed here before anybody noted what it was. */
export const UNKNOWN_VALUE = '\u001funknown';

/** Notes which columns of four tables had been edited: earlier versions had such triggers, and this table of theirs. */
const FORMER_NOTES = 'edited_columns';
const FORMER_TRIGGERS = [
  'specifications_edits',
  'specification_section_edits',
  'specification_surfaces_edits',
  'specification_nen2767_scores_edits',
];

export const notesTable: Statement = { sql: ROW_NOTES };

/** Only rows that the synchronisation may send have notes. */
const isSynchronised = ({ places, generatedKey }: TableInfo) => places.has('synced_at') && !generatedKey;

/** A row of the table as JSON: fixed SQL. */
export const rowJson = ({ columns }: Pick<TableInfo, 'columns'>, row: string): string =>
  `json_object(${columns.map(({ name }) => `'${name}', ${row}.${quoted(name)}`).join(', ')})`;

/** The statements that make the database note a row by itself when it is first edited, whoever writes. */
export function noteOfEdits(table: TableInfo): string[] {
  if (!isSynchronised(table)) return [];
  const [trigger, key] = [quoted(`${table.name}_note`), `'${table.name}', NEW.uuid`];
  return [
    `DROP TRIGGER IF EXISTS ${trigger}`,
    // The synchronisation moves `synced_at`, an edit does not.
    `CREATE TRIGGER ${trigger} AFTER UPDATE ON ${quoted(table.name)} ` +
      "WHEN NEW.synced_at IS OLD.synced_at AND NEW.synced_at < NEW.updated_at AND OLD.synced_at >= ifnull(OLD.updated_at, '') BEGIN " +
      `DELETE FROM row_notes WHERE (table_name, uuid) = (${key}); ` +
      `INSERT INTO row_notes(table_name, uuid, base) VALUES (${key}, ${rowJson(table, 'OLD')}); END`,
  ];
}

/**
 * What an older version left unsent has no note. Which of its columns were edited is only known in four tables; elsewhere
 * all of them count as edited, apart from those that this upgrade adds.
 */
export function notesOfOlderEdits(table: TableInfo, existing: ReadonlyMap<string, Set<string>>): Statement[] {
  const present = existing.get(table.name);
  if (!isSynchronised(table) || !present?.has('synced_at')) return [];
  const columns = table.columns.filter(({ name }) => present.has(name));
  const edited = existing.has(FORMER_NOTES)
    ? `SELECT name FROM ${FORMER_NOTES} AS n WHERE n.table_name = '${table.name}' AND n.uuid = t.uuid`
    : 'SELECT NULL WHERE false';
  const isEdited = `(NOT EXISTS (${edited}) OR '*' IN (${edited}) OR key IN (${edited}))`;
  return [
    {
      sql:
        `INSERT OR IGNORE INTO row_notes(table_name, uuid, base) SELECT '${table.name}', t.uuid, ` +
        `(SELECT json_group_object(key, iif(${isEdited}, ?, value)) FROM json_each(${rowJson({ columns }, 't')})) ` +
        `FROM ${quoted(table.name)} AS t WHERE t.id IS NOT NULL AND t.synced_at <> '' AND t.synced_at < t.updated_at`,
      values: [UNKNOWN_VALUE],
    },
  ];
}

/** The older notes have been taken over. */
export const withoutFormerNotes = (existing: ReadonlyMap<string, unknown>): Statement[] =>
  existing.has(FORMER_NOTES)
    ? [
        ...FORMER_TRIGGERS.map((name) => ({ sql: `DROP TRIGGER IF EXISTS ${name}` })),
        { sql: `DELETE FROM ${FORMER_NOTES}` },
      ]
    : [];
