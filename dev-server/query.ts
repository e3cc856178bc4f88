import type { BackendData } from './data';
import { Refusal } from './refusal';
import { relation } from './known-relations';
import type { Row, Table } from './table';

/** One condition of a list read. */
export interface RemoteRule {
  id?: string;
  field: string;
  operator: string;
  value: unknown;
}

/** A group of conditions; with `relation` they are asked of the related rows. */
export interface RemoteQuery {
  condition: 'AND' | 'OR';
  rules: (RemoteRule | RemoteQuery)[];
  relation?: { name: string; table: string };
}

export type RowTest = (row: Row) => boolean;
type Value = string | number | null;

/** As in SQL, an empty column fits nothing, and "not" does not reach it either. */
const OPERATORS: Record<string, (asked: Value[]) => (value: Value) => boolean> = {
  equal:
    ([asked]) =>
    (value) =>
      value === asked,
  not_equal:
    ([asked]) =>
    (value) =>
      value !== asked,
  greater_or_equal:
    ([asked]) =>
    (value) =>
      asked !== null && value !== null && value >= asked,
  in: (asked) => {
    const wanted = new Set(asked);
    return (value) => wanted.has(value);
  },
  not_in: (asked) => {
    const unwanted = new Set(asked);
    return (value) => !unwanted.has(value);
  },
};

const isGroup = (rule: RemoteRule | RemoteQuery): rule is RemoteQuery => 'rules' in rule;

/** `path` names the relations already walked: fields inside a relation group may repeat them. */
export function rowTest(query: RemoteQuery, table: Table, data: BackendData, path: string[] = []): RowTest {
  if (!Array.isArray(query.rules) || !['AND', 'OR'].includes(query.condition)) {
    throw new Refusal(422, 'A query has a condition "AND" or "OR" and a list of rules.');
  }
  if (query.relation) {
    const { relation: step, ...group } = query;
    const related = relation(table, step.name, data);
    if (related.table !== step.table) throw new Refusal(422, `"${step.name}" is no relation to ${step.table}.`);
    const test = rowTest(group, data.table(related.table), data, [...path, step.name]);
    return (row) => related.of(row, data).some(test);
  }
  const tests = query.rules.map((rule) =>
    isGroup(rule) ? rowTest(rule, table, data, path) : ruleTest(rule, table, data, withoutPath(rule.field, path)),
  );
  if (tests.length === 0) return () => true;
  return query.condition === 'AND'
    ? (row) => tests.every((test) => test(row))
    : (row) => tests.some((test) => test(row));
}

function ruleTest(rule: RemoteRule, table: Table, data: BackendData, field: string): RowTest {
  const point = field.indexOf('.');
  if (point >= 0) {
    const related = relation(table, field.slice(0, point), data);
    const test = ruleTest(rule, data.table(related.table), data, field.slice(point + 1));
    return (row) => related.of(row, data).some(test);
  }
  if (!table.has(field)) throw new Refusal(422, `${table.name} has no column "${field}".`);
  if (rule.operator === 'is_null') return (row) => row[field] === null;
  if (!Object.hasOwn(OPERATORS, rule.operator)) throw new Refusal(422, `There is no operator "${rule.operator}".`);
  const fits = OPERATORS[rule.operator](askedValues(rule, table, field));
  return (row) => {
    const value = row[field] as Value;
    return value !== null && fits(value);
  };
}

/**
 * Rows among which all that fit are found, through an index where the query names keys: reading the children of some
 * accounts must not walk the whole table each time.
 */
export function candidates(query: RemoteQuery, table: Table): readonly Row[] {
  const rule =
    query.relation || query.condition !== 'AND' ? undefined : query.rules.find((each) => isKeyRule(each, table));
  if (!rule) return table.rows();
  const { field } = rule as RemoteRule;
  const values = new Set(askedValues(rule as RemoteRule, table, field));
  return [...values].flatMap((value) => table.where(field, value)).sort((a, b) => a.id - b.id);
}

const isKeyRule = (rule: RemoteRule | RemoteQuery, table: Table): boolean =>
  !isGroup(rule) &&
  ['equal', 'in'].includes(rule.operator) &&
  /^(id|uuid|\w+_id|\w+_uuid)$/.test(rule.field) &&
  table.has(rule.field);

/** Numbers may come as text and the other way round; the column decides, where the app declares it. */
function askedValues({ value }: RemoteRule, table: Table, field: string): Value[] {
  const kind = table.info.columns[table.info.places.get(field) ?? -1]?.kind;
  const convert = !kind ? (each: unknown) => each as Value : kind === 'text' || kind === 'json' ? String : Number;
  return [value].flat().map((each) => (each === null || each === undefined ? null : convert(each)));
}

function withoutPath(field: string, path: string[]): string {
  if (typeof field !== 'string') throw new Refusal(422, 'A rule names a field.');
  const prefix = `${path.join('.')}.`;
  return path.length && field.startsWith(prefix) ? field.slice(prefix.length) : field;
}
