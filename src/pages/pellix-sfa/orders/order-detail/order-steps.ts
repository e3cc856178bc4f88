import { computed, inject } from '@angular/core';
import { TranslationService } from '../../../../core/translation.service';
import { UtilityService } from '../../../../core/utility.service';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { DIRECT_ORDER, REQUEST_APPROVAL } from '../../../../services/approvals/approvables';
import { ApprovalRequests } from '../../../../services/approvals/approval-requests.service';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { isCancellable } from '../../../../services/orders/order-status';
import { StackProgressBarService } from '../../../../services/orders/stack-progress-bar.service';
import { wayBack } from '../../../../shared/pages/way-back';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { singleAction } from '../../../../shared/ui/single-action';
import type { OpenOrder, ShownOrder } from './open-order';

const DIALOGS = 'orderDetail.message.dialog';
const WARNINGS = 'orderDetail.message.warning';

/** What brings an order on in its life. Call it where a field is declared. */
export class OrderSteps {
  private readonly confirm = inject(ConfirmService);
  private readonly orders = inject(DirectOrderService);
  private readonly promotions = inject(StackProgressBarService);
  private readonly requests = inject(ApprovalRequests);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly translation = inject(TranslationService);
  private readonly utility = inject(UtilityService);
  private readonly goBack = wayBack();

  /** The order is on its way or gone: leaving its screen has nothing more to send. */
  isOver = false;

  readonly isReady = computed(() => this.opened.lines().length > 0 && !this.opened.lacks().length);

  readonly submitting = singleAction(async () => {
    await this.opened.settle();
    // The question is about what will be submitted.
    if (!(await this.opened.change({ endsSurplus: true })) || !this.isReady()) return;
    const order = this.opened.order()!;
    if (await this.promotions.isHeldBack(order.uuid)) {
      this.utility.presentI18nToast({ key: `${DIALOGS}.submitOrder.benefitOrder`, color: 'warning' });
      return;
    }
    const seen = await this.requests.seen(DIRECT_ORDER, order.uuid);
    if (!(await this.askToSubmit(order)) || !(await this.requests.mayRequest(DIRECT_ORDER, order.uuid, seen))) return;
    if (!(await this.opened.change({ order: REQUEST_APPROVAL }))) return;
    await this.savedRecords.send({ table: order.table, uuid: order.uuid }, 'at once');
    this.leave();
  }, 'direct-order');

  readonly cancelling = singleAction(async () => {
    const { uuid, table, id } = this.opened.order()!;
    const reason = await this.confirm.askText(`${DIALOGS}.cancelOrder`, {
      label: `${DIALOGS}.cancelOrder.comment`,
      rows: 3,
      keptFor: uuid,
    });
    if (reason === undefined) return;
    await this.opened.reload();
    if (!isCancellable(this.opened.order()!)) {
      // Somebody has cancelled it meanwhile.
      this.utility.presentI18nToast({ key: 'orderDetail.message.info.changeNotSaved', color: 'warning' });
      return;
    }
    await this.orders.upsertLocalP({ uuid, cancellation_reason: reason, request_cancellation: 1 });
    await this.savedRecords.send({ table, uuid }, 'at once');
    await this.opened.reload();
    this.utility.presentI18nToast({
      key: 'orderDetail.message.info.orderCancelRequested',
      parameters: { orderNumber: id },
    });
  }, 'direct-order');

  readonly deleting = singleAction(async () => {
    const order = this.opened.order()!;
    if (!(await this.confirm.askFor(`${DIALOGS}.deleteOrder`, { destructive: true }))) return;
    await this.opened.settle();
    if (!(await this.requests.mayChange(DIRECT_ORDER, order.uuid, null))) return;
    await this.orders.deleteP(order);
    await this.savedRecords.send({ table: order.table, uuid: order.uuid }, 'at once');
    this.leave();
  }, 'direct-order');

  constructor(private readonly opened: OpenOrder) {}

  private leave(): void {
    this.isOver = true;
    this.goBack();
  }

  private async askToSubmit(order: ShownOrder): Promise<boolean> {
    const { allowedBenefits, orderedBenefits } = await this.promotions.ofOrder(order);
    const warnings = [
      !order.logistics_notes && `${WARNINGS}.emptyLogisticsNotes`,
      !order.customer_support_notes && `${WARNINGS}.emptyCustomerSupportNotes`,
      orderedBenefits < allowedBenefits && `${WARNINGS}.notMaxBenefitsAdded`,
    ].filter((key) => key !== false);
    const text = (key: string, parameters?: object) => this.translation.translate(key, parameters);
    // An order taken offline has no number yet.
    const message = `orderDetail.submitOrderPopup.${order.id ? 'message' : 'messageWithoutNumber'}`;
    return this.confirm.ask({
      title: await text('orderDetail.submitOrderPopup.label'),
      warnings: await Promise.all(warnings.map((key) => text(key))),
      message: await text(message, { orderNumber: order.id }),
      buttons: { no: await text('buttons.cancel'), yes: await text('buttons.submit') },
    });
  }
}
