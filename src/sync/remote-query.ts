export interface RemoteRule {
  id: string;
  field: string;
  type: 'date' | 'integer' | 'string' | 'text';
  input: 'text' | 'select';
  operator: 'equal' | 'not_equal' | 'greater_or_equal' | 'in' | 'not_in' | 'is_null';
  value: unknown;
}

/** The rules of a list read; with `relation` they are asked of the related rows. */
export interface RemoteQuery {
  condition: 'AND' | 'OR';
  rules: (RemoteRule | RemoteQuery)[];
  relation?: { name: string; table: string };
}

export interface RemoteFindParams {
  query?: RemoteQuery;
  include?: string[];
  fields?: string[];
  appends?: string[];
  limit?: number;
  page?: number;
  sort?: string;
  filter?: string;
}

/** Longer lists of values would make addresses that the back end turns down. */
export const MAX_ITEMS_PER_RULE = 50;

export const and = (...rules: RemoteQuery['rules']): RemoteQuery => ({ condition: 'AND', rules });
export const or = (...rules: RemoteQuery['rules']): RemoteQuery => ({ condition: 'OR', rules });

export function rule(
  field: string,
  operator: RemoteRule['operator'],
  value: unknown,
  type: RemoteRule['type'] = 'integer',
): RemoteRule {
  return { id: field, field, type, input: 'text', operator, value };
}

/** Rows created or changed since a date; `also` names further date fields, such as one of a parent. */
export const changedSince = (date: string, ...also: string[]): RemoteQuery =>
  or(...['created_at', 'updated_at', ...also].map((field) => rule(field, 'greater_or_equal', date, 'date')));

/** The parameters as the back end takes them: what is empty is left out, lists are joined, the rest is JSON. */
export function toRequestParams(params: RemoteFindParams): Record<string, string> {
  const texts = Object.entries(params)
    .map(([name, value]) => [name, Array.isArray(value) ? value.join(',') : value && JSON.stringify(value)])
    .filter(([, text]) => text);
  return { ...Object.fromEntries(texts), 'no-owner': '' };
}

/** One read for every fifty values of the first long "in" rule. */
export function splitLongLists(params: RemoteFindParams): RemoteFindParams[] {
  const long = params.query && longRules(params.query);
  if (!long?.length) return [params];
  if (long.length > 1) {
    console.warn(
      'Attention, two or more IN operation with more than 50 elements is not recommended, it could lead to 414 error. Please break it in two or more requests.',
    );
  }
  const [first] = long;
  if (first.operator !== 'in') return [params];
  return chunks(first.value as unknown[], MAX_ITEMS_PER_RULE).map((value) => ({
    ...params,
    query: replaceRule(params.query!, first, { ...first, value }),
  }));
}

function longRules(query: RemoteQuery): RemoteRule[] {
  return query.rules.flatMap((entry) => {
    if ('rules' in entry) return longRules(entry);
    return Array.isArray(entry.value) && entry.value.length > MAX_ITEMS_PER_RULE ? entry : [];
  });
}

function replaceRule(query: RemoteQuery, old: RemoteRule, by: RemoteRule): RemoteQuery {
  const rules = query.rules.map((entry) => {
    if (entry === old) return by;
    return 'rules' in entry ? replaceRule(entry, old, by) : entry;
  });
  return { ...query, rules };
}

export function chunks<Item>(list: Item[], size: number): Item[][] {
  const parts: Item[][] = [];
  for (let start = 0; start < list.length; start += size) parts.push(list.slice(start, start + size));
  return parts;
}
