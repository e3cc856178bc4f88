import { inject, Injectable } from '@angular/core';
import { AppName } from '../core/app-state.service';
import { TranslationService } from '../core/translation.service';
import { columnValues } from '../database/connection';
import { DatabaseService } from '../database/database.service';
import { ApprovalStatus } from '../database/entities/approvals/approval';
import type { DirectOrder } from '../database/entities/orders/direct-order';
import { DIRECT_ORDER } from '../services/approvals/approvables';
import { ApprovalCalls } from '../services/approvals/approval-calls.service';
import { ApprovalRequests } from '../services/approvals/approval-requests.service';
import { ApprovalService } from '../services/approvals/approval.service';
import { DirectOrderProductService } from '../services/orders/direct-order-product.service';
import { DirectOrderService } from '../services/orders/direct-order.service';
import { OrderReadiness } from '../services/orders/order-readiness.service';
import { saveOrder } from '../services/orders/save-order';
import { SalesPromoContractOrderService } from '../services/orders/sales-promo-contract-order.service';
import { SalesPromoContractService } from '../services/orders/sales-promo-contract.service';
import { wholeUnsent } from '../services/record-parts';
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
  private readonly readiness = inject(OrderReadiness);
  private readonly requests = inject(ApprovalRequests);
  private readonly syncUser = inject(SyncUserService);
  private readonly translation = inject(TranslationService);

  /** One whose approval is still to be asked for has something to send, too. */
  unsentUuids(): Promise<string[]> {
    const sql = `SELECT uuid FROM direct_orders AS t WHERE ${wholeUnsent('direct_orders', 't')} OR (request_approval > 0 AND deleted_at IS NULL)`;
    return columnValues(this.database, { sql });
  }

  async push(uuid: string, sending: SendingJob): Promise<PushResult> {
    const isRepeated = !!sending.options['isRepeated'];
    const options = { uuid, logSection: SyncSection.SINGLE_ENTITY, showUiFeedback: true, isRepeated };
    if (!(await this.calls.settleAsked(DIRECT_ORDER, options))) sending.isSilent = true;
    const order = (await this.orders.findOneLocalP({ uuid }))!;
    if (order.request_cancellation && !order.deleted_at) {
      return (await this.orders.cancelOrder(order)) ? 'sent' : 'nothing to send';
    }
    const isDraft = order.approval_status_id === ApprovalStatus.OPEN && !order.deleted_at;
    const failures = new PartFailures();
    if (isDraft) await this.joinLines(order, failures);
    if (isDraft && order.request_approval && !(await this.isStillReady(order))) sending.isSilent = true;
    const result = await failures.attempt(() => this.orders.push(uuid));
    if (result === 'removed') return result;
    await this.sendLines(failures, uuid);
    if (isDraft) {
      // A changed line that another device had removed went only now, and its price with it.
      await this.countPrice(uuid);
      if (result) await failures.attempt(() => this.orders.push(uuid));
    }
    await this.sendContract(failures, uuid);
    // What is missing there must not be missing from what is submitted.
    failures.tell();
    if (!(await this.approvals.synchronizeDirectOrderApprovals(options))) sending.isSilent = true;
    // For users whose full synchronisation does not hand orders over.
    await this.orders.sendOrdersToHandling();
    return result!;
  }

  /** Another device may have changed other lines meanwhile. Whoever sends last knows what all of them cost. */
  private async joinLines({ id, uuid }: DirectOrder, failures: PartFailures): Promise<void> {
    if (id) await failures.attempt(() => this.lines.readLinesAgain(uuid));
    await this.countPrice(uuid);
  }

  /** In "Quorvane" the back end sets the prices. Benefits of a promotion that has ended go with it. */
  private async countPrice(uuid: string): Promise<void> {
    if ((await this.syncUser.current()).edition !== AppName.SFA) return;
    const { takenBack } = await saveOrder(this.database, uuid, {});
    for (const each of takenBack) await this.requests.tellChanged(DIRECT_ORDER, each);
  }

  /** Submitted is only what could be submitted by a tap now. Else the request is taken back, and its user hears why. */
  private async isStillReady(order: DirectOrder): Promise<boolean> {
    const lacks = await this.readiness.lacksStored(order.uuid);
    if (!lacks.length) return true;
    const texts = lacks.slice(0, 3).map(({ key, parameters }) => this.translation.translate(key, parameters));
    const missing = (await Promise.all(texts)).join(' ');
    await this.requests.takeBack(DIRECT_ORDER, order.uuid, null);
    await this.requests.tellNotSubmitted(DIRECT_ORDER, order.uuid, 'orderDetail.message.info.notSubmitted', {
      missing,
    });
    return false;
  }

  /** A line that somebody deleted there comes back as a new one where its order waits for it: then that leaves, too. */
  private async sendLines(failures: PartFailures, uuid: string): Promise<void> {
    const tried = await this.lines.unsentUuids(uuid);
    await this.lines.readBeforeSending(tried);
    await failures.attemptEach(tried, (line) => this.lines.push(line));
    const renewed = (await this.lines.unsentUuids(uuid)).filter((line) => !tried.includes(line));
    await failures.attemptEach(renewed, (line) => this.lines.push(line));
  }

  private async sendContract(failures: PartFailures, orderUuid: string): Promise<void> {
    const link = await this.contractOrders.findOneLocalP({ order_uuid: orderUuid });
    if (!link) return;
    await failures.attempt(() => this.contractOrders.push(link.uuid));
    await failures.attempt(() => this.contracts.push(link.contract_uuid));
  }
}
