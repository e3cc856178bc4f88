import { integer, real, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';
import { ApprovalStatus } from '../approvals/approval';

export enum DirectOrderStatus {
  OPEN = 6930001,
  COMPLETED = 6930002,
  ORDERPROCESSING = 6930003,
  CANCELLED = 6930004,
}

export enum DirectOrderSendStatus {
  UNSENT = 9980001,
  IN_PROGRESS = 9980002,
  SENT = 9980003,
  ERROR = 9980004,
}

export const directOrders = syncableTable(
  'direct_orders',
  {
    account_id: integer().notNull(),
    /** 0 until one is chosen. */
    pricelist_id: integer().notNull(),
    campaign_id: integer(),
    /** A day, a UTC time or what the date picker gave: read it through `orderDate`. */
    order_date: text().notNull(),
    price: real().default(0),
    requested_delivery_date: text(),
    status_id: integer().notNull(),
    delivery_address_id: integer(),
    wholesaler_id: integer(),
    send_to_order_handling: integer().default(0),
    send_email_related_account: integer().default(0),
    approval_status_id: integer().default(ApprovalStatus.OPEN),
    send_status_id: integer().default(DirectOrderSendStatus.UNSENT),
    request_approval: integer().default(0),
    recall_approval: integer().default(0),
    submitted_at: text(),
    logistics_notes: text(),
    customer_support_notes: text(),
    customer_reference: text(),
    sap_credit_status: text(),
    sap_sales_order_status: text(),
    sap_delivery_status: text(),
    /** The order's number in SAP. Text, because its leading zeros count. */
    external_id: text(),
    cancellation_reason: text(),
    sent_cancellation_at: text(),
    sent_to_external_at: text(),
    request_cancellation: integer().default(0),
    distributor_id: integer(),
  },
  ['account_id'],
);

export class DirectOrder extends entity(directOrders) {
  /** What it refers to, in words: there only when a read joined it or a picker gave it. */
  declare account_name?: string | null;
  declare account_name2?: string | null;
  declare campaign_name?: string | null;
  declare pricelist_name?: string | null;
  declare wholesaler_name?: string | null;

  /** The day as it was written: converting it between time zones could move it. */
  get orderDate(): string {
    return this.order_date?.slice(0, 10) ?? '';
  }

  set orderDate(date: string) {
    this.order_date = date;
  }

  /** When the order was submitted, or created as long as it is open. */
  get date(): string | null {
    const isSubmitted = this.approval_status_id && this.approval_status_id !== ApprovalStatus.OPEN;
    return isSubmitted ? this.submitted_at : this.created_at;
  }
}
