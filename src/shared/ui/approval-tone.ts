import { ApprovalStatus } from '../../database/entities/approvals/approval';
import type { DirectOrder } from '../../database/entities/orders/direct-order';
import { VisitStatus } from '../../database/entities/visits/visit';
import { VisitPlanStatus, type VisitPlan } from '../../database/entities/visits/visit-plan';
import { getIconNameAndI18nKey } from '../../services/orders/order-status';
import type { BadgeTone } from './badge.component';

export interface StatusBadge {
  tone: BadgeTone;
  /** A translation key. */
  text: string;
}

const TEXTS = 'stdlistitems.selectioncommonapprovalstatus';
const TONES: Record<number, StatusBadge> = {
  590001: { tone: 'open', text: `${TEXTS}.open` },
  590002: { tone: 'wait', text: `${TEXTS}.inapproval` },
  590003: { tone: 'good', text: `${TEXTS}.approved` },
  590004: { tone: 'bad', text: `${TEXTS}.rejected` },
  590005: { tone: 'open', text: `${TEXTS}.incancelation` },
};

/** How the approval status of a record is shown; nothing for a record without one. */
export function approvalTone(statusId: number | null | undefined): StatusBadge | undefined {
  return statusId == null ? undefined : TONES[statusId];
}

type Submitted = Pick<VisitPlan, 'approval_status_id' | 'request_approval'>;

/** Submitted, but nobody who could approve it can know: the request still waits here, or the back end refused it. */
const NOT_SENT: StatusBadge = { tone: 'open', text: 'common.approvalNotSent' };

/** A plan whose approval was asked for waits, though its status changes only when the back end has heard of it. */
export function planBadge({ approval_status_id, request_approval }: Submitted): StatusBadge | undefined {
  const isOpen = !approval_status_id || approval_status_id === VisitPlanStatus.DRAFT;
  if (isOpen && request_approval === 1) return NOT_SENT;
  return approvalTone(isOpen && request_approval ? VisitPlanStatus.IN_APPROVAL : approval_status_id);
}

/** The same of a specification, whose approval can be asked for again after it was rejected. */
export const specificationBadge = (specification: Submitted): StatusBadge | undefined =>
  specification.approval_status_id === ApprovalStatus.REJECTED && specification.request_approval === 1
    ? NOT_SENT
    : planBadge(specification);

const VISIT_TEXTS = 'stdlistitems.selectionvisitsstatus';
const VISITS: Record<number, StatusBadge> = {
  [VisitStatus.PLANNED]: { tone: 'open', text: `${VISIT_TEXTS}.planned` },
  [VisitStatus.IN_PROGRESS]: { tone: 'wait', text: `${VISIT_TEXTS}.inprogress` },
  [VisitStatus.COMPLETED]: { tone: 'good', text: `${VISIT_TEXTS}.completed` },
  [VisitStatus.CANCELED]: { tone: 'bad', text: `${VISIT_TEXTS}.canceled` },
  [VisitStatus.REJECTED]: { tone: 'bad', text: `${VISIT_TEXTS}.rejected` },
  [VisitStatus.DRAFT]: { tone: 'open', text: `${VISIT_TEXTS}.draft` },
};

export function visitBadge(statusId: number | null | undefined): StatusBadge | undefined {
  return statusId == null ? undefined : VISITS[statusId];
}

const ORDER_TONES: Record<string, BadgeTone> = {
  draft: 'open',
  inApproval: 'wait',
  incancellation: 'wait',
  approved: 'good',
};

/** An order shows its approval and its cancellation as one status. Submitted, it waits, as a plan does. */
export function orderBadge(
  order: Pick<DirectOrder, 'approval_status_id' | 'request_approval' | 'sent_cancellation_at' | 'status_id'>,
): StatusBadge {
  const { approval_status_id: status, request_approval } = order;
  if (status === ApprovalStatus.OPEN && request_approval === 1) return NOT_SENT;
  const { approvalStatusI18nKey: text } = getIconNameAndI18nKey({
    approvalStatusId: status === ApprovalStatus.OPEN && request_approval ? ApprovalStatus.IN_APPROVAL : status,
    sentCancellationAt: !!order.sent_cancellation_at,
    statusId: order.status_id,
  });
  return { tone: ORDER_TONES[text.split('.').at(-1)!] ?? 'bad', text };
}
