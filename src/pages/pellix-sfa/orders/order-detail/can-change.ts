import { computed, type Signal } from '@angular/core';
import { ApprovalStatus } from '../../../../database/entities/approvals/approval';
import type { DirectOrder } from '../../../../database/entities/orders/direct-order';
import { ASKED } from '../../../../services/approvals/approvables';
import { jobRunning } from '../../../../shared/ui/job-running';

type Changing = Pick<DirectOrder, 'uuid' | 'approval_status_id' | 'request_approval'>;

/**
 * Whether an order can be changed: it is open. While its submission travels, or may have arrived, what is changed would
 * not be part of it. For field initialisers.
 */
export function canChange(order: () => Changing | null | undefined): Signal<boolean> {
  const job = jobRunning('single_sync_direct_orders');
  return computed(() => {
    const { uuid, approval_status_id, request_approval } = order() ?? {};
    const isOnItsWay = request_approval === ASKED || (!!request_approval && job()?.record === uuid);
    return approval_status_id === ApprovalStatus.OPEN && !isOnItsWay;
  });
}
