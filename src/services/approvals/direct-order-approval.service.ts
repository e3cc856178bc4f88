import { inject, Injectable } from '@angular/core';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import type { HttpFailure } from '../../platform/native-http';
import type { ParentRows } from '../../sync/known-parents';
import type { RemoteRow } from '../../sync/remote-api.service';
import { DirectOrderService } from '../orders/direct-order.service';
import { DIRECT_ORDER } from './approvables';
import { ApprovalService, openStepsOf } from './approval.service';

/** The steps by which direct orders are approved. Nobody decides them in the app. */
@Injectable({ providedIn: 'root' })
export class DirectOrderApprovalService extends ApprovalService {
  private readonly directOrderService = inject(DirectOrderService);

  override readonly modelStorageKey = 'direct-orders-approvals';

  protected override async parents(): Promise<ParentRows[]> {
    return [openStepsOf(DIRECT_ORDER)];
  }

  protected override ownRows(): string {
    return `t.approvable_type = '${DIRECT_ORDER.type}'`;
  }

  /** Asks for every order that waits for its approval, and tells the user of those that were decided. */
  async updateOrdersInApproval({ uiFeedback = false } = {}): Promise<void> {
    const section = 'updating-orders-in-approval';
    void this.logger.debug('Fetching for orders with in approval status.', { section });
    const waiting = await this.directOrderService.findLocalP({ approval_status_id: ApprovalStatus.IN_APPROVAL });
    for (const { uuid } of waiting) {
      const order = await this.directOrderService
        .checkForOrderApprovalStatusRemotely(uuid)
        .catch((error: HttpFailure) => {
          // An order that is gone must not keep the others from being asked for.
          if (error.status === 404) return null;
          throw error;
        });
      if (order && uiFeedback) await this.tellDecision(order);
    }
  }

  private async tellDecision(order: RemoteRow): Promise<void> {
    if (order['approval_status_id'] === ApprovalStatus.REJECTED) {
      await this.calls.adoptSteps(DIRECT_ORDER, order['id'] as number);
      return this.calls.tellRejection(DIRECT_ORDER, order['uuid'] as string);
    }
    const account = order['account'] as { data?: { name?: string } } | undefined;
    const parameters = { id: order['id'], accountName: account?.data?.name };
    this.utility.presentI18nToast({ key: 'directOrders.messages.orderApproved', parameters });
  }
}
