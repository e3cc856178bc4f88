import { unsent } from '../../sync/row-markers';

/** The condition that a line of the order has changes that the back end does not have: fixed SQL. */
export const hasUnsentLines = (order: string): string =>
  `EXISTS (SELECT 1 FROM direct_order_products AS line WHERE line.direct_order_uuid = ${order}.uuid ` +
  `AND ${unsent('line')})`;

/** An order and its lines are one thing: unsent when any part is. */
export const orderUnsent = (order: string): string => `(${unsent(order)} OR ${hasUnsentLines(order)})`;

/**
 * The condition of order `t` that it is the order ?1 or was taken under the same contract: these reach the targets of
 * their promotion together. Fixed SQL.
 */
export const SHARING_PROMO =
  '(t.uuid = ?1 OR t.uuid IN (SELECT other.order_uuid FROM sales_promo_contract_orders AS own ' +
  'JOIN sales_promo_contract_orders AS other ON other.contract_uuid = own.contract_uuid ' +
  'WHERE own.order_uuid = ?1 AND own.deleted_at IS NULL AND other.deleted_at IS NULL))';
