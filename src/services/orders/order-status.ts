import { clock } from '../../core/clock';
import { DateTimeHelper } from '../../core/date-time-helper';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { DirectOrderStatus, type DirectOrder } from '../../database/entities/orders/direct-order';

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

const DAY = 86_400_000;

/** For a day after its submission an approved order can be cancelled, and only once. */
export function isCancellable({
  approval_status_id,
  submitted_at,
  request_cancellation,
  sent_cancellation_at,
}: Pick<
  DirectOrder,
  'approval_status_id' | 'submitted_at' | 'request_cancellation' | 'sent_cancellation_at'
>): boolean {
  if (approval_status_id !== ApprovalStatus.APPROVED || !submitted_at) return false;
  if (request_cancellation || sent_cancellation_at) return false;
  return clock.now() <= DateTimeHelper.toInstant(submitted_at) + DAY;
}
