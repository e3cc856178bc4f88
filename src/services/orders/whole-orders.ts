import { unsent } from '../../sync/row-markers';

/** The condition that a line of the order has changes that the back end does not have: fixed SQL. */
export const hasUnsentLines = (order: string): string =>
  `EXISTS (SELECT 1 FROM direct_order_products AS line WHERE line.direct_order_uuid = ${order}.uuid ` +
  `AND ${unsent('line')})`;

/** An order and its lines are one thing: unsent when any part is. */
export const orderUnsent = (order: string): string => `(${unsent(order)} OR ${hasUnsentLines(order)})`;
