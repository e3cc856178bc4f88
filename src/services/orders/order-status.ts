import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { DirectOrderStatus } from '../../database/entities/orders/direct-order';

const text = (name: string) => `stdlistitems.selectionDirectOrderStatus.${name}`;

const WARNING = 'fas fa-exclamation-circle';
const WAITS = 'fas fa-hourglass-half';
const APPROVED = { iconName: 'fas fa-check-circle', approvalStatusI18nKey: text('approved') };

export interface OrderState {
  approvalStatusId: number | null;
  /** Whether a cancellation was sent on. */
  sentCancellationAt: boolean;
  statusId: number;
}

/** How lists and headers show the state of an order. */
export function getIconNameAndI18nKey({ approvalStatusId, sentCancellationAt, statusId }: OrderState) {
  const { OPEN, IN_APPROVAL, REJECTED, IN_CANCELATION } = ApprovalStatus;
  if (statusId === DirectOrderStatus.CANCELLED && sentCancellationAt && approvalStatusId !== IN_CANCELATION) {
    return { iconName: WARNING, approvalStatusI18nKey: text('canceled') };
  }
  switch (approvalStatusId) {
    case OPEN:
      return { iconName: 'fas fa-pencil-alt', approvalStatusI18nKey: text('draft') };
    case IN_APPROVAL:
      return { iconName: WAITS, approvalStatusI18nKey: text('inApproval') };
    case REJECTED:
      // When it was the cancellation that was rejected, the order itself goes on.
      return sentCancellationAt ? APPROVED : { iconName: WARNING, approvalStatusI18nKey: text('rejected') };
    case IN_CANCELATION:
      return { iconName: WAITS, approvalStatusI18nKey: text('incancellation') };
    default:
      return APPROVED;
  }
}
