/*
 * Generates direct orders with their lines, amounts and approval steps. An order is added before
 * its lines because these store its id and uuid, and its price is filled in once the lines are
 * known. That works because the collector returns the very object it keeps, so a later change to
 * an order reaches the table. A second entry point derives a new order with a benefit from an
 * existing one, and both ways share the function that adds a line.
 */
import { ApprovalStatus } from '../../src/database/entities/approvals/approval';
import { DirectOrderSendStatus, DirectOrderStatus } from '../../src/database/entities/orders/direct-order';
import { discountOf, orderTotal, type PricedLine } from '../../src/services/orders/order-amounts';
import type { RowValues } from '../table';
import type { NewRow } from './accounts';
import { approvalSteps, type Submitter } from './approvals';
import type { Catalogue } from './catalogue';
import type { NewRows } from './new-rows';

const { OPEN, IN_APPROVAL, APPROVED, REJECTED, IN_CANCELATION } = ApprovalStatus;

/** What an order went through: its state, and since when in days. */
const STATES: { state: ApprovalStatus; ago: number; isSent?: boolean; isCanceled?: boolean }[] = [
  { state: OPEN, ago: 0 },
  { state: OPEN, ago: 3 },
  { state: IN_APPROVAL, ago: 1 },
  { state: APPROVED, ago: 0 },
  { state: APPROVED, ago: 2, isSent: true },
  { state: APPROVED, ago: 9, isSent: true },
  { state: APPROVED, ago: 35, isSent: true },
  { state: REJECTED, ago: 6 },
  { state: IN_CANCELATION, ago: 1 },
  { state: APPROVED, ago: 12, isCanceled: true },
];

/** Two orders in each state, with lines from the market's price list. */
export function orders(rows: NewRows, market: Catalogue, { owner, manager }: Submitter, accounts: NewRow[]): NewRow[] {
  // Going through the list twice makes 20 orders: places 0 and 10 share a state but differ in
  // their lines.
  return [...STATES, ...STATES].map(({ state, ago, isSent, isCanceled }, place) => {
    const { time } = rows;
    const at = time.ago(ago);
    const order = rows.add('direct_orders', {
      created_at: at,
      updated_at: at,
      owner_id: owner,
      created_by_id: owner,
      account_id: accounts[place % accounts.length].id,
      pricelist_id: market.pricelist.id,
      campaign_id: 0,
      order_date: at,
      requested_delivery_date: time.day(ago - 5),
      status_id: isCanceled
        ? DirectOrderStatus.CANCELLED
        : isSent
          ? DirectOrderStatus.COMPLETED
          : DirectOrderStatus.OPEN,
      approval_status_id: state,
      send_status_id: isSent ? DirectOrderSendStatus.SENT : DirectOrderSendStatus.UNSENT,
      ...(state !== OPEN && { submitted_at: at }),
      ...(isSent && { sent_to_external_at: at, external_id: String(5_000_000 + place).padStart(10, '0') }),
      ...(state === IN_CANCELATION && { cancellation_reason: 'Ordered twice' }),
      ...(isCanceled && { sent_cancellation_at: at, cancellation_reason: 'Customer has no space' }),
    });
    // Two to five lines. Steps of five keep the line places of different orders apart: order 3
    // uses 15 to 19 and order 4 starts at 20.
    const lines = Array.from({ length: 2 + (place % 4) }, (_, line) => lineOf(rows, market, order, place * 5 + line));
    // The total is computed from the stored lines, so it has to come after them and before the
    // order is used elsewhere.
    order['price'] = orderTotal(lines as unknown as PricedLine[]);
    approvalSteps(rows, 'DirectOrder', order, manager, 'The discount is too high.');
    return order;
  });
}

function lineOf(rows: NewRows, { products }: Catalogue, order: NewRow, place: number): NewRow {
  // Steps of seven spread the lines over the price list, and the remainder wraps around at its
  // end: with 10 products, place 3 takes the product at index 1.
  const product = products[(place * 7) % products.length];
  // Quantities are whole packs: a pack size of 6 gives 6 to 36. Place 9 gets both discounts, place
  // 3 only that of the user and place 1 only that of the rule.
  return addLine(rows, order, product, {
    quantity: (product['pack_size'] as number) * rows.random.between(1, 6),
    user_discount_percentage: place % 3 === 0 ? 5 : 0,
    pricing_rule_discount_percentage: place % 4 === 1 ? 2.5 : 0,
  });
}

/** An open order that has earned benefits by its litres, and takes them. */
export function benefitOrder(rows: NewRows, { products }: Catalogue, order: NewRow, criteria: NewRow): NewRow {
  // The id and uuid are left out because the collector lets given values win, so a copy would take
  // over the identity of the first order. The dates, account and campaign are kept on purpose by
  // the spread.
  const { id: _, uuid: __, ...values } = order;
  // These values must follow the spread, as they undo the approval and sending of the order that
  // is copied.
  const other = rows.add('direct_orders', {
    ...values,
    status_id: DirectOrderStatus.OPEN,
    approval_status_id: OPEN,
    send_status_id: DirectOrderSendStatus.UNSENT,
    submitted_at: null,
    sent_to_external_at: null,
    external_id: null,
  });
  // The benefit is the last product but one, so the catalogue needs at least two. Its 99 percent
  // goes into the discount calculation, and the row stores what comes out.
  const lines = [
    addLine(rows, other, criteria, { quantity: 12 }),
    addLine(rows, other, products.at(-2)!, { quantity: 2, is_benefit: 1, total_discount_percentage: 99 }),
  ];
  // Replaces the price that was copied along with the other values.
  other['price'] = orderTotal(lines as unknown as PricedLine[]);
  return other;
}

function addLine(rows: NewRows, order: NewRow, product: NewRow, values: RowValues): NewRow {
  // Takes the first colour linked to the product, or null below if it has none. The table of links
  // must have been filled before, even if with no match for this product.
  const color = rows.tables['product_product_colors'].find((link) => link['product_id'] === product.id);
  // The defaults come first, so a caller passes only what differs. The discount is computed from
  // this merged line.
  const line = {
    price: product['listprice'] as number,
    user_discount_percentage: 0,
    pricing_rule_discount_percentage: 0,
    ...values,
  } as unknown as PricedLine;
  // Dates and owner are taken over from the order instead of being generated, so a line is as old
  // as its order.
  return rows.add('direct_order_products', {
    created_at: order['created_at'],
    updated_at: order['updated_at'],
    owner_id: order['owner_id'],
    direct_order_id: order.id,
    direct_order_uuid: order.uuid,
    product_id: product.id,
    product_color_id: color?.['product_color_id'] ?? null,
    ...line,
    total_discount_percentage: discountOf(line),
  });
}
