import { alphabetical } from './alphabetical';
import { DatabaseError } from './database-error';
import { like } from './like';
import { declaredColumn, quoted, type ColumnValue, type TableInfo } from './table-info';

export interface WhereRule {
  /** A column of the model's table, or `<alias>.<column>` of a joined one. */
  property: string;
  operator: string;
  /** A list for "in" and "not in". */
  value?: unknown;
  /** Marks the list of an "in" or "not in" rule as a list of texts. */
  type?: 'string';
}

/** The short form, for queries of several rules. */
export const where = (property: string, operator: string, value: unknown): WhereRule => ({ property, operator, value });

export const NOT_DELETED = where('deleted_at', '=', null);

export interface WhereGroup {
  condition: 'AND' | 'OR';
  rules: (WhereRule | WhereGroup)[];
}

export interface WhereOrderBy {
  /** Fixed text of the calling code: columns separated by commas, or an expression. Never user input. */
  sort: string;
  order?: 'ASC' | 'DESC';
  nulls?: 'FIRST' | 'LAST';
  /** As in the alphabet: whatever the case, and accents too. */
  caseInsensitive?: boolean;
}

export interface WhereQuery extends WhereGroup {
  orderBy?: WhereOrderBy;
  limit?: number;
  offset?: number;
  groupBy?: string;
  selection?: string[];
}

export interface JoinRelation {
  table: string;
  alias: string;
  /** Column of the joined table that is compared with `joinProperty`. */
  property: string;
  /** Column of the model's table, or `<alias>.<column>` of an earlier join. */
  joinProperty: string;
  /** Further join condition: fixed text of the calling code. Never user input. */
  onExtraQuery?: string;
}

/** Joins the rows of a table that the model's row names by id, each in the column `<alias>_id`. */
export const joinById = (table: string, aliases: string[]): JoinRelation[] =>
  aliases.map((alias) => ({ table, alias, property: 'id', joinProperty: `${alias}_id` }));

/** Column names to values; null selects the rows in which the column is empty. */
export type WhereObject = Record<string, unknown>;

/** A condition written by the calling code, with its values bound. */
export interface Condition {
  sql: string;
  values: ColumnValue[];
}

/** The model's table under its alias, and the joined tables by theirs. */
export interface Scope {
  table: TableInfo;
  alias: string;
  joined: Map<string, TableInfo>;
}

const COMPARISONS = new Set(['=', '!=', '<>', '>', '>=', '<', '<=', 'like']);
const EVERY_ROW: Condition = { sql: '1=1', values: [] };

/** Whether any rule looks for a text within values. */
export const searchesWithin = ({ rules }: WhereGroup): boolean =>
  rules.some((rule) =>
    'property' in rule
      ? rule.operator.toLowerCase() === 'like' && String(rule.value).startsWith('%')
      : 'condition' in rule && searchesWithin(rule),
  );

/** The condition of a whole query; a query that asks for nothing selects every row. */
export function whereCondition(scope: Scope, group: WhereGroup): Condition {
  return groupCondition(scope, group) ?? EVERY_ROW;
}

export function objectCondition(scope: Scope, where: WhereObject): Condition {
  const conditions = Object.entries(where).map(([property, value]) =>
    ruleCondition(scope, { property, operator: '=', value })!,
  );
  return joinConditions(conditions, 'AND') ?? EVERY_ROW;
}

function groupCondition(scope: Scope, { condition, rules }: WhereGroup): Condition | undefined {
  if (condition !== 'AND' && condition !== 'OR') {
    throw new DatabaseError('bad-input', `A group of rules is joined by AND or OR, not by "${condition}"`);
  }
  const conditions = rules.flatMap((rule) => {
    if ('property' in rule) return ruleCondition(scope, rule) ?? [];
    return 'condition' in rule ? (groupCondition(scope, rule) ?? []) : [];
  });
  const joined = joinConditions(conditions, condition);
  return joined && { ...joined, sql: `(${joined.sql})` };
}

function ruleCondition(scope: Scope, rule: WhereRule): Condition | undefined {
  const column = columnSql(scope, rule.property);
  const operator = rule.operator.toLowerCase();
  if (operator === 'in' || operator === 'not in') return listCondition(column, operator, rule);
  if (operator !== 'is not' && !COMPARISONS.has(operator)) {
    throw new DatabaseError('bad-input', `Unknown operator "${rule.operator}" for ${rule.property}`);
  }
  const asksForOthers = ['!=', '<>', 'is not'].includes(operator);
  if (rule.value === null) {
    if (operator === '=') return { sql: `${column} IS NULL`, values: [] };
    return asksForOthers ? { sql: `${column} IS NOT NULL`, values: [] } : undefined;
  }
  if (rule.value === undefined) {
    // A missing value is no test for empty: nothing equals it, and whatever holds a value differs from it.
    return { sql: asksForOthers ? `${column} IS NOT NULL` : '1=0', values: [] };
  }
  if (operator === 'like') return like(column, String(bound(rule.value)));
  return { sql: `${column} ${operator} ?`, values: [bound(rule.value)] };
}

/** A list of any length is one bound JSON text: there is a limit on the number of bound values. */
function listCondition(column: string, operator: string, rule: WhereRule): Condition {
  if (!Array.isArray(rule.value)) {
    throw new DatabaseError('bad-input', `Operator "${rule.operator}" of ${rule.property} takes a list`);
  }
  const list = rule.type === 'string' ? rule.value.map(String) : rule.value.filter(Boolean);
  // The sign makes plain values of the list's column: a number then equals the same text, as it does with "=".
  return { sql: `${column} ${operator} (SELECT +value FROM json_each(?))`, values: [JSON.stringify(list)] };
}

function joinConditions(conditions: Condition[], word: string): Condition | undefined {
  if (!conditions.length) return undefined;
  return {
    sql: conditions.map(({ sql }) => sql).join(` ${word} `),
    values: conditions.flatMap(({ values }) => values),
  };
}

function bound(value: unknown): ColumnValue {
  if (typeof value === 'boolean') return value ? 1 : 0;
  if (typeof value === 'string' || typeof value === 'number') return value;
  throw new DatabaseError(
    'bad-input',
    `A condition compares with a number or a text, not with ${JSON.stringify(value)}`,
  );
}

/** Every name that becomes part of a statement is looked up in the declarations. */
export function columnSql({ table, alias, joined }: Scope, name: string): string {
  const dot = name.indexOf('.');
  const owner = dot < 0 ? alias : name.slice(0, dot);
  const of = owner === alias ? table : joined.get(owner);
  if (!of) throw new DatabaseError('bad-input', `No table is joined as "${owner}"`);
  return `${quoted(owner)}.${quoted(declaredColumn(of, name.slice(dot + 1)).name)}`;
}

/**
 * The ORDER BY text. Own columns are qualified, since a joined table may have a column of the same name;
 * `<alias>_<column>` names a joined one.
 */
export function orderSql(scope: Scope, { sort, order = 'ASC', nulls, caseInsensitive }: WhereOrderBy): string {
  const qualified = sort.replace(
    /'[^']*'|"[^"]*"|([A-Za-z_]\w*\.[A-Za-z_]\w*)|(?<![\w.])([A-Za-z_]\w*)(?!\w*\s*\()/g,
    (whole, dotted?: string, name?: string) =>
      dotted ? columnSql(scope, dotted) : (name && resolved(scope, name)) || whole,
  );
  const parts = splitAtOuterCommas(qualified).map((part) => part.trim());
  const last = parts.length - 1;
  return parts
    .map((part, place) => {
      const direction = place === last ? ` ${order === 'DESC' ? 'DESC' : 'ASC'}` : '';
      if (!caseInsensitive) return part + direction;
      const [, expression, own] = /^(.*?)(\s+(?:asc|desc))?$/is.exec(part)!;
      return `${alphabetical(expression)}${own ?? ''}${direction}`;
    })
    .join(', ')
    .concat(nulls ? ` NULLS ${nulls === 'FIRST' ? 'FIRST' : 'LAST'}` : '');
}

function resolved({ table, alias, joined }: Scope, name: string): string | undefined {
  if (table.places.has(name)) return `${quoted(alias)}.${quoted(name)}`;
  for (const [joinAlias, info] of joined) {
    const column = name.startsWith(`${joinAlias}_`) ? name.slice(joinAlias.length + 1) : '';
    if (info.places.has(column)) return `${quoted(joinAlias)}.${quoted(column)}`;
  }
  return undefined;
}

function splitAtOuterCommas(text: string): string[] {
  const parts = [''];
  let depth = 0;
  let quote = '';
  for (const character of text) {
    if (quote) quote = character === quote ? '' : quote;
    else if (character === "'" || character === '"') quote = character;
    else if (character === '(') depth++;
    else if (character === ')') depth--;
    if (character === ',' && !depth && !quote) parts.push('');
    else parts[parts.length - 1] += character;
  }
  return parts;
}
