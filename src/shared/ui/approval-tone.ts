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
  590005: { tone: 'wait', text: `${TEXTS}.incancelation` },
};

/** How the approval status of a record is shown; nothing for a record without one. */
export function approvalTone(statusId: number | null | undefined): StatusBadge | undefined {
  return statusId == null ? undefined : TONES[statusId];
}

/** A plan whose approval was asked for waits, though its status changes only when the back end has heard of it. */
export function planBadge({
  approval_status_id,
  request_approval,
}: Pick<VisitPlan, 'approval_status_id' | 'request_approval'>): StatusBadge | undefined {
  const isDecided = approval_status_id === VisitPlanStatus.APPROVED || approval_status_id === VisitPlanStatus.REJECTED;
  return approvalTone(request_approval && !isDecided ? VisitPlanStatus.IN_APPROVAL : approval_status_id);
}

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

/** An order shows its approval and its cancellation as one status. */
export function orderBadge(
  order: Pick<DirectOrder, 'approval_status_id' | 'sent_cancellation_at' | 'status_id'>,
): StatusBadge {
  const { approvalStatusI18nKey: text } = getIconNameAndI18nKey({
    approvalStatusId: order.approval_status_id,
    sentCancellationAt: !!order.sent_cancellation_at,
    statusId: order.status_id,
  });
  return { tone: ORDER_TONES[text.split('.').at(-1)!] ?? 'bad', text };
}
