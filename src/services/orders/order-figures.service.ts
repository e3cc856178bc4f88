/*
 * Works out a team's sales figures for a period from the local database. `read` runs its queries
 * side by side, adds up prices as whole millionths and derives the average and the share of the
 * target from that total. If segments are wanted, the approved rows go on to `segments`, which
 * loads their lines and groups them by product segment. Queries and code are tied by position: the
 * values must follow the numbered placeholders, and the columns are unpacked in the order they are
 * selected.
 */
import { inject, Injectable } from '@angular/core';
import { DatabaseService } from '../../database/database.service';
import type { DirectOrderProduct } from '../../database/entities/orders/direct-order-product';
import type { User } from '../../database/entities/users/user';
import type { ColumnValue } from '../../database/table-info';
import { joinById, NOT_DELETED } from '../../database/where-query';
import { AssortmentPlanService } from '../accounts/assortment-plan.service';
import { StandardListService } from '../system/standard-list.service';
import { DirectOrderProductService } from './direct-order-product.service';
import { amountOf, exact, orderTotal } from './order-amounts';

export interface FiguresOf {
  /** Only accounts of his currency count. */
  user: User;
  /** Whose orders count. */
  userIds: number[];
  /** UTC times, both included. */
  from: string;
  to: string;
  withSegments?: boolean;
}

export interface SegmentFigures {
  code: string;
  color: string;
  total: number;
  /** In percent of all orders. */
  share: number;
}

export interface OrderFigures {
  /** A translation key. */
  currency: string;
  orders: number;
  accounts: number;
  total: number;
  /**
   * Is 0 without orders, as the total is then divided by 1.
   */
  average: number;
  /**
   * Cancelled orders are chosen by when they were created, not submitted, and are in none of the
   * figures above.
   */
  cancelled: number;
  cancelledTotal: number;
  /** What the plans of the whole month come to. */
  target: number;
  /** How much of it is reached, in whole percent. */
  reached: number;
  /** By segment of the products, those without orders left out. */
  segments: SegmentFigures[];
}

type OrderedLine = DirectOrderProduct & { product_segment_id?: number | null };

/**
 * Also takes the lines whose product is not found, has no segment or has one that is not listed
 * below.
 */
const OTHERS = 410018;
/** Codes and colours of the segments, by id. */
const SEGMENTS = new Map([
  [410007, ['PIP', '#fd7f6f']],
  [410008, ['PEP', '#7eb0d5']],
  [410009, ['WMC', '#b2e061']],
  [410010, ['MIP', '#bd7ebe']],
  [410011, ['MEP', '#ffb55a']],
  [410012, ['ECN', '#ffee65']],
  [410013, ['DST', '#beb9db']],
  [410014, ['PTY', '#fdcce5']],
  [410015, ['OPD', '#8bd3c7']],
  [410016, ['WTP', '#b30000']],
  [410017, ['PCO', '#7c1158']],
  [OTHERS, ['OTH', '#4421af']],
]);

/**
 * The user ids come as one JSON array, so a list of any length needs a single placeholder, and an
 * empty one matches nothing. `IS` also matches null with null, where `=` would not.
 */
const OF_USERS = 'a.currency_id IS ?1 AND o.owner_id IN (SELECT value FROM json_each(?2)) AND o.deleted_at IS NULL';
/**
 * Read by position: uuid, account, price. The inner join drops orders whose account is not on the
 * device.
 */
const ORDERS = 'SELECT o.uuid, o.account_id, o.price FROM direct_orders AS o JOIN accounts AS a ON a.id = o.account_id';
/**
 * Without `ifnull`, a null would make this condition null, and `NOT` of it too, so orders never
 * cancelled would be missing from the approved ones.
 */
const IS_CANCELLED = "ifnull(o.sent_cancellation_at, '') <> ''";
const APPROVED = `${ORDERS} WHERE ${OF_USERS} AND o.approval_status_id = 590003 AND NOT ${IS_CANCELLED} AND o.submitted_at BETWEEN ?3 AND ?4`;
const CANCELLED = `${ORDERS} WHERE ${OF_USERS} AND ${IS_CANCELLED} AND o.created_at BETWEEN ?3 AND ?4`;
/**
 * Here the owner of the account counts, not that of an order. `total` gives 0 when no plan
 * matches, where `sum` would give null.
 */
const PLANNED =
  'SELECT total(plan.total_value) FROM assortment_plans AS plan JOIN accounts AS a ON a.id = plan.account_id AND a.deleted_at IS NULL ' +
  'WHERE a.currency_id IS ?1 AND a.owner_id IN (SELECT value FROM json_each(?2)) AND plan.deleted_at IS NULL ' +
  'AND plan.month = ?3 AND plan.year = ?4';

/** Adds up what a team has sold, from the orders on this device. */
@Injectable({ providedIn: 'root' })
export class OrderFiguresService {
  private readonly database = inject(DatabaseService);
  private readonly lines = inject(DirectOrderProductService);
  private readonly plans = inject(AssortmentPlanService);
  private readonly standardLists = inject(StandardListService);

  async read({ user, userIds, from, to, withSegments }: FiguresOf): Promise<OrderFigures> {
    const who = [user.currency_id, JSON.stringify(userIds)];
    // '2024-05-01 00:00:00' gives 2024 and 5. Only the month in which the period begins decides
    // which plans are the target.
    const [year, month] = from.split('-').map(Number);
    // `[[target]]` relies on the aggregate query giving one row even when there are no plans.
    const [currency, approved, cancelled, [[target]]] = await Promise.all([
      this.standardLists.findOneLocalP({ id: user.currency_id }),
      this.rows(APPROVED, ...who, from, to),
      this.rows(CANCELLED, ...who, from, to),
      this.rows(PLANNED, ...who, this.plans.getMonthId(month - 1), year),
    ]);
    const total = sumOfPrices(approved);
    return {
      currency: currency?.i18n_key ?? '',
      orders: approved.length,
      accounts: new Set(approved.map(([, account]) => account)).size,
      total,
      average: total / (approved.length || 1),
      cancelled: cancelled.length,
      cancelledTotal: sumOfPrices(cancelled),
      target: target as number,
      reached: target ? Math.round((total / (target as number)) * 100) : 0,
      segments: withSegments ? await this.segments(approved, total) : [],
    };
  }

  /**
   * `all` is the sum of the order prices, while the segments are priced from their lines. Shares
   * are rounded one by one, so three of 33.33 add up to 99.99.
   */
  private async segments(orders: ColumnValue[][], all: number): Promise<SegmentFigures[]> {
    const ordered = { property: 'direct_order_uuid', operator: 'in', value: orders.map(([uuid]) => uuid) };
    const lines: OrderedLine[] = await this.lines.findLocalWhereP(
      { condition: 'AND', rules: [NOT_DELETED, ordered] },
      joinById('products', ['product']),
    );
    const segmentOf = ({ product_segment_id: id }: OrderedLine) => (id && SEGMENTS.has(id) ? id : OTHERS);
    // An empty array vanishes in `flatMap`, which leaves out segments without lines. The rest keep
    // the order of the map.
    return [...SEGMENTS].flatMap(([id, [code, color]]) => {
      const own = lines.filter((line) => segmentOf(line) === id);
      const total = orderTotal(own);
      // Tests for lines rather than for an amount, so a segment given away for nothing still
      // appears. `all &&` makes the share 0 instead of dividing by zero; 100 of 300 gives 3333 /
      // 100 = 33.33.
      return own.length ? { code, color, total, share: all && Math.round((total / all) * 10_000) / 100 } : [];
    });
  }

  private rows(sql: string, ...values: ColumnValue[]): Promise<ColumnValue[][]> {
    return this.database.rows({ sql, values });
  }
}

/**
 * Sums in bigint: 0.1 and 0.2 are 100000 and 200000 millionths, so the result is 0.3 exactly as
 * written. A null price counts as 0.
 */
const sumOfPrices = (orders: ColumnValue[][]) =>
  amountOf(orders.reduce((sum, [, , price]) => sum + exact(price as number), 0n));
