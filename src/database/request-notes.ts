import { DateTimeHelper } from '../core/date-time-helper';
import type { Statement } from './connection';
import { quoted, type TableInfo } from './table-info';

/** What was there when its user asked for the approval of a record: only that is what he has asked for. */
const REQUEST_NOTES = 'CREATE TABLE IF NOT EXISTS request_notes(uuid TEXT PRIMARY KEY, seen TEXT) WITHOUT ROWID';

export const requestsTable: Statement = { sql: REQUEST_NOTES };

/** What a user sees in a record whose approval he asks for. Uuids are no part of it, since they may change on their way. */
const SEEN: Record<string, { each: string; from: string } | undefined> = {
  direct_orders: {
    each:
      'product_id, product_color_id, quantity, price, iif(is_benefit, total_discount_percentage, ' +
      'ifnull(pricing_rule_discount_percentage, 0) + ifnull(user_discount_percentage, 0))',
    from: 'direct_order_products WHERE direct_order_uuid',
  },
  visit_plans: {
    each: 'account_id, (SELECT min(start) FROM calendar_events WHERE eventable_uuid = visits.uuid AND deleted_at IS NULL)',
    from: 'visits WHERE visit_plan_uuid',
  },
};

/** What is seen of the record with this uuid, as a text for `isSameSeen`; null where nothing is compared. Fixed SQL. */
export function seenOf(table: string, uuid: string): string {
  const seen = SEEN[table];
  if (!seen) return 'NULL';
  const rows = `SELECT json_array(${seen.each}) AS part FROM ${seen.from} = ${uuid} AND deleted_at IS NULL`;
  return `(SELECT json_group_array(json(part) ORDER BY part) FROM (${rows}))`;
}

/** Smaller differences come from back ends that keep fewer decimals of a price than its price list has. */
const LEAST_CHANGE = 0.0075;

/** The day of its user on which a time is. The back end may work out the hour of a visit that takes the whole day. */
const dayOf = (value: unknown): unknown =>
  typeof value === 'string' && /^\d{4}-\d\d-\d\d[ T]/.test(value)
    ? DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString: value }).slice(0, 10)
    : value;

export function isSameSeen(before: string | null, now: string | null): boolean {
  const [values, others] = [before, now].map((seen) => (JSON.parse(seen ?? '[]') as unknown[]).flat());
  const isSame = (value: unknown, other: unknown) =>
    dayOf(value) === dayOf(other) || Math.abs(Number(value) - Number(other)) < LEAST_CHANGE;
  return values.length === others.length && values.every((value, place) => isSame(value, others[place]));
}

/** The statements that make the database note what is seen of a record whenever its approval is asked for, whoever writes. */
export function noteOfRequests({ name }: TableInfo): string[] {
  if (!SEEN[name]) return [];
  const trigger = quoted(`${name}_request`);
  return [
    `DROP TRIGGER IF EXISTS ${trigger}`,
    // It is 1 until the request is sent, and 2 while its answer is awaited: of these two the second is no new request.
    `CREATE TRIGGER ${trigger} AFTER UPDATE OF request_approval ON ${quoted(name)} ` +
      'WHEN (ifnull(NEW.request_approval, 0) = 0) <> (ifnull(OLD.request_approval, 0) = 0) BEGIN ' +
      'DELETE FROM request_notes WHERE uuid = NEW.uuid; ' +
      `INSERT INTO request_notes SELECT NEW.uuid, ${seenOf(name, 'NEW.uuid')} WHERE NEW.request_approval > 0; END`,
  ];
}
