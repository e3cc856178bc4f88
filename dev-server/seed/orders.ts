import { ApprovalStatus } from '../../src/database/entities/approvals/approval';
import { DirectOrderSendStatus, DirectOrderStatus } from '../../src/database/entities/orders/direct-order';
import type { RowValues } from '../table';
import type { NewRow } from './accounts';
import { approvalSteps, type Submitter } from './approvals';
import { round, type Catalogue } from './catalogue';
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
    const lines = Array.from({ length: 2 + (place % 4) }, (_, line) => lineOf(rows, market, order, place * 5 + line));
    order['price'] = round(lines.reduce((sum, line) => sum + (line['total_price'] as number), 0));
    approvalSteps(rows, 'DirectOrder', order, manager, 'The discount is too high.');
    return order;
  });
}

function lineOf(rows: NewRows, { products }: Catalogue, order: NewRow, place: number): NewRow {
  const product = products[(place * 7) % products.length];
  const price = product['listprice'] as number;
  const quantity = (product['pack_size'] as number) * rows.random.between(1, 6);
  const discount = place % 3 === 0 ? 5 : 0;
  const dates: RowValues = { created_at: order['created_at'], updated_at: order['updated_at'] };
  return rows.add('direct_order_products', {
    ...dates,
    owner_id: order['owner_id'],
    direct_order_id: order.id,
    direct_order_uuid: order.uuid,
    product_id: product.id,
    quantity,
    price,
    user_discount_percentage: discount,
    total_discount_percentage: discount,
    total_price: round((quantity * price * (100 - discount)) / 100),
  });
}
