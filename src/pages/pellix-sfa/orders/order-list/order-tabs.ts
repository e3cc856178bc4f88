/*
 * Decides which orders belong to each tab and which tabs are offered for orders that go out by
 * e-mail or to SAP. The rules of one tab are joined with AND by whoever calls ordersOf, as the
 * list and its count do. The names of the tabs are derived from the table of rules, so a segment
 * cannot name a tab that has none. Tabs may overlap, so an order can show up under more than one.
 */
import { ApprovalStatus } from '../../../../database/entities/approvals/approval';
import { DirectOrderSendStatus, DirectOrderStatus } from '../../../../database/entities/orders/direct-order';
import { where, type WhereGroup, type WhereRule } from '../../../../database/where-query';
import type { Segment } from '../../../../shared/ui/segments.component';

const { OPEN, IN_APPROVAL, APPROVED, REJECTED, IN_CANCELATION } = ApprovalStatus;

type Rules = (WhereRule | WhereGroup)[];

const approval = (status: ApprovalStatus) => where('approval_status_id', '=', status);
/**
 * Approved and completed differ only in this operator. With "is not", an order whose send status
 * is null counts as not sent, whereas a plain SQL != would leave it out.
 */
const sendStatus = (operator: string) => where('send_status_id', operator, DirectOrderSendStatus.SENT);
/**
 * This pair tells whether a cancellation was asked for, not how it ended. That is why the tabs
 * combine it with the approval or the order status.
 */
const notCancelled = where('sent_cancellation_at', '=', null);
const cancelled = where('sent_cancellation_at', '!=', null);

/** The orders of each tab. */
const TABS = {
  all: [],
  draft: [approval(OPEN)],
  submitted: [approval(IN_APPROVAL)],
  rejected: [approval(REJECTED)],
  approved: [approval(APPROVED), sendStatus('is not')],
  completed: [approval(APPROVED), sendStatus('=')],
  // An order whose cancellation was rejected goes on.
  mailed: [
    {
      condition: 'OR',
      rules: [
        { condition: 'AND', rules: [notCancelled, approval(APPROVED)] },
        { condition: 'AND', rules: [cancelled, approval(REJECTED)] },
      ],
    },
  ],
  cancelled: [
    cancelled,
    where('status_id', '=', DirectOrderStatus.CANCELLED),
    where('approval_status_id', 'is not', IN_CANCELATION),
  ],
  inCancellation: [approval(IN_CANCELATION)],
} satisfies Record<string, Rules>;

/**
 * Works because TABS is checked with satisfies; annotated as a Record of strings, its keys would
 * widen to string.
 */
export type OrderTab = keyof typeof TABS;

/**
 * Hands out the array of the table itself, so callers spread it into their own and must not change
 * it. For "all" it is empty.
 */
export const ordersOf = (tab: OrderTab): Rules => TABS[tab];

/**
 * The second argument is for a label that differs from the tab: segment('mailed', 'submitted')
 * picks the mailed orders under the label orderList.filterBy.submitted.
 */
const segment = (value: OrderTab, text: string = value): Segment<OrderTab> => ({
  value,
  label: `orderList.filterBy.${text}`,
});

/** Orders that leave by e-mail are not approved here, and nobody tells when they are completed. */
export const MAIL_TABS = [segment('all'), segment('draft'), segment('mailed', 'submitted'), segment('cancelled')];
/**
 * Without "as const" the entries would be plain strings, which segment does not accept.
 */
export const SAP_TABS = (['all', 'draft', 'submitted', 'rejected', 'approved', 'completed'] as const).map((tab) =>
  segment(tab),
);
/** Stands there only while there are such orders. */
export const IN_CANCELLATION = segment('inCancellation');
