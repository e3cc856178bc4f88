import type { BackendData } from './data';
import { relation } from './known-relations';
import { rowTest, type RemoteQuery, type RemoteRule } from './query';
import type { Row, Table } from './table';

/**
 * A field of a related table ("visits.id") gives one row for each related row that the query asked for, with the value
 * under the field's own name.
 */
export function joinedRows(
  rows: readonly Row[],
  fields: string[],
  query: RemoteQuery | undefined,
  table: Table,
  data: BackendData,
): readonly Row[] {
  return fields.reduce((joined, field) => {
    const [name, column] = field.split('.');
    const { of, table: relatedName } = relation(table, name, data);
    const rules = (query?.rules ?? []) as RemoteRule[];
    const asked = rules.filter((rule) => rule.field === field).map((rule) => ({ ...rule, field: column }));
    const isAsked = rowTest({ condition: 'AND', rules: asked }, data.table(relatedName), data);
    return joined.flatMap((row) =>
      of(row, data)
        .filter(isAsked)
        .map((related) => ({ ...row, [field]: related[column] })),
    );
  }, rows);
}
