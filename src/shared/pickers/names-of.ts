import { NOT_DELETED, type WhereRule } from '../../database/where-query';
import { nameColumn } from '../lists/list-column';
import { pagedList, type ListSource } from '../lists/paged-list';

interface NamesOptions<Row> {
  /** The column that holds the name. */
  name?: keyof Row & string;
  /** Rules that narrow the choice. */
  rules?: () => WhereRule[];
  /** Rows of a page. */
  limit?: number;
}

/** What a picker offers that shows names: the rows that are not deleted, sorted by name, found by name or id. */
export function namesOf<Row extends object>(
  service: ListSource<Row>,
  { name = 'name' as keyof Row & string, rules, limit }: NamesOptions<Row> = {},
) {
  return {
    columns: nameColumn<Row>((row) => row[name] as string),
    list: pagedList<Row>({
      service,
      where: () => ({ condition: 'AND', rules: [NOT_DELETED, ...(rules?.() ?? [])], orderBy: { sort: name }, limit }),
      searchColumns: ['id', name],
    }),
  };
}
