import { inject, Injectable } from '@angular/core';
import { AppName } from '../core/app-state.service';
import { DatabaseService } from '../database/database.service';
import { ApprovalStatus } from '../database/entities/approvals/approval';
import { DIRECT_ORDER } from '../services/approvals/approvables';
import { ApprovalCalls } from '../services/approvals/approval-calls.service';
import { ApprovalService } from '../services/approvals/approval.service';
import { DirectOrderProductService } from '../services/orders/direct-order-product.service';
import { DirectOrderService } from '../services/orders/direct-order.service';
import { saveOrder } from '../services/orders/save-order';
import { SalesPromoContractOrderService } from '../services/orders/sales-promo-contract-order.service';
import { SalesPromoContractService } from '../services/orders/sales-promo-contract.service';
import { PartFailures } from '../sync/part-failures';
import type { PushResult } from '../sync/row-push';
import { SyncSection } from '../sync/sync-section';
import type { RecordSender, SendingJob } from './record-sender';
import { SyncUserService } from './sync-user.service';

/** Sends an order with its lines and its contract, and submits it once the back end has all of it. */
@Injectable({ providedIn: 'root' })
export class DirectOrderCascade implements RecordSender {
  private readonly approvals = inject(ApprovalService);
  private readonly calls = inject(ApprovalCalls);
  private readonly database = inject(DatabaseService);
  private readonly contractOrders = inject(SalesPromoContractOrderService);
  private readonly contracts = inject(SalesPromoContractService);
  private readonly lines = inject(DirectOrderProductService);
  private readonly orders = inject(DirectOrderService);
  private readonly syncUser = inject(SyncUserService);

  unsentUuids(): Promise<string[]> {
    return this.orders.unsentUuids();
  }

  async push(uuid: string, { job }: SendingJob): Promise<PushResult> {
    const options = { uuid, logSection: SyncSection.SINGLE_ENTITY, showUiFeedback: true };
    if (!(await this.calls.settleAsked(DIRECT_ORDER, options))) job.finish_message = null;
    const order = (await this.orders.findOneLocalP({ uuid }))!;
    if (order.request_cancellation && !order.deleted_at) {
      return (await this.orders.cancelOrder(order)) ? 'sent' : 'nothing to send';
    }
    // Lines may have arrived since its user asked, and the price is that of all of them.
    if (order.request_approval) await saveOrder(this.database, uuid, {});
    const failures = new PartFailures();
    const result = await failures.attempt(() => this.orders.push(uuid));
    if (result === 'removed') return result;
    await failures.attemptEach(await this.lines.unsentUuids(uuid), (line) => this.lines.push(line));
    await this.sendContract(failures, uuid);
    // What is missing there must not be missing from what is submitted.
    failures.tell();
    if (order.request_approval) {
      if (result === 'nothing to send') await this.orders.syncLocalAndRemote(order);
      await this.lines.syncLocalAndRemote(order);
    } else if (order.approval_status_id === ApprovalStatus.OPEN && !order.deleted_at) {
      await this.sendWholePrice(uuid);
    }
    if (!(await this.approvals.synchronizeDirectOrderApprovals(options))) job.finish_message = null;
    // For users whose full synchronisation does not hand orders over.
    await this.orders.sendOrdersToHandling();
    return result!;
  }

  /** Another device may have changed other lines meanwhile. Whoever sends last knows what all of them cost. */
  private async sendWholePrice(uuid: string): Promise<void> {
    // In the other edition the back end sets the prices.
    if ((await this.syncUser.current()).edition !== AppName.SFA) return;
    await this.lines.readLinesAgain(uuid);
    await saveOrder(this.database, uuid, {});
    await this.orders.push(uuid);
  }

  private async sendContract(failures: PartFailures, orderUuid: string): Promise<void> {
    const link = await this.contractOrders.findOneLocalP({ order_uuid: orderUuid });
    if (!link) return;
    await failures.attempt(() => this.contractOrders.push(link.uuid));
    await failures.attempt(() => this.contracts.push(link.contract_uuid));
  }
}
