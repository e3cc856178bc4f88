/*
 * Connects the screen of one order to an `OpenOrder`, which reads and stores it, and to the
 * `OrderSteps` built on that. Adding products and editing remarks take the same path: settle what
 * is still being typed, read the order, open a modal, and store its result through `change`. When
 * the page is left, the order is released, unless `steps.isOver` is set.
 */
import { ChangeDetectionStrategy, Component, computed, DestroyRef, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import {
  addOutline,
  chatboxEllipsesOutline,
  closeCircleOutline,
  sendOutline,
  timeOutline,
  trashOutline,
} from 'ionicons/icons';
import { ApprovalStatus } from '../../../../database/entities/approvals/approval';
import { DIRECT_ORDER } from '../../../../services/approvals/approvables';
import { DirectOrderProductService } from '../../../../services/orders/direct-order-product.service';
import { isCancellable } from '../../../../services/orders/order-status';
import { PricelistService } from '../../../../services/products/pricelist.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { RejectionComponent } from '../../../../shared/approvals/rejection.component';
import { pageVisibility } from '../../../../shared/lists/page-visibility';
import { UnsavedInputService } from '../../../../shared/pages/unsaved-input.service';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { AddProductsModal } from '../add-products/add-products.modal';
import { ApprovalHistoryModal } from './approval-history.modal';
import { OpenOrder } from './open-order';
import { OrderHeaderComponent } from './order-header.component';
import { OrderLinesComponent } from './order-lines.component';
import { OrderSteps } from './order-steps';
import { OrderTotalsComponent } from './order-totals.component';
import { RemarksModal } from './remarks.modal';

/** An order of "Pellix SFA": put together, submitted and followed to its end. Each change is stored at once. */
@Component({
  selector: 'page-order-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    OrderHeaderComponent,
    OrderLinesComponent,
    OrderTotalsComponent,
    PageComponent,
    RejectionComponent,
    TranslatePipe,
  ],
  templateUrl: './order-detail.page.html',
  styles: `
    .lacks {
      margin: 0;
      padding: 8px 16px 0;
      color: var(--minor);
      font-size: 0.875rem;
      list-style: none;
      overflow-wrap: anywhere;
    }
  `,
})
export class OrderDetailPage {
  private readonly currentUser = inject(CurrentUser);
  private readonly lineService = inject(DirectOrderProductService);
  private readonly pickers = inject(PickerService);
  private readonly pricelists = inject(PricelistService);
  private readonly texts = inject(TranslateService);

  /** From the address. */
  readonly uuid = input.required<string>();

  protected readonly DIRECT_ORDER = DIRECT_ORDER;
  protected readonly icons = {
    addOutline,
    chatboxEllipsesOutline,
    closeCircleOutline,
    sendOutline,
    timeOutline,
    trashOutline,
  };
  /**
   * Has to be created in a field, as `OpenOrder` injects its services. The uuid goes in as a
   * function because a required input has no value yet at this point.
   */
  protected readonly opened = new OpenOrder(() => this.uuid());
  /**
   * Shares the `OpenOrder` above, so it must be declared after it.
   */
  protected readonly steps = new OrderSteps(this.opened);

  /** With its number here and in SAP, as soon as it has them. */
  protected readonly title = computed(() => {
    const { id, external_id } = this.opened.order() ?? {};
    // An `id` of 12 and an `external_id` of 77 give "12 (77)". Whichever is missing drops out, and
    // without both the title is null.
    const numbers = [id, external_id && `(${external_id})`].filter(Boolean);
    return numbers.length ? `${this.texts.instant('orderDetail.order')} - ${numbers.join(' ')}` : null;
  });
  protected readonly isInApproval = computed(
    () => this.opened.order()?.approval_status_id === ApprovalStatus.IN_APPROVAL,
  );
  /**
   * False while the order is still loading; after that its state and the user's permission both
   * have to allow it.
   */
  protected readonly canCancel = computed(() => {
    const order = this.opened.order();
    return !!order && isCancellable(order) && this.currentUser.may(Permission.ORDER_INTEGRATION_EMAIL_DIRECT_ORDERS);
  });

  protected readonly adding = singleAction(async () => {
    // Leaving the field stores what was typed, and the order is read only after that write. In the
    // other order, the modal would start from old values.
    await this.opened.settle();
    const order = this.opened.order()!;
    // Its own may be closed since: a new year brings a new one. One that is not here is of a colleague's country, as the order.
    const isClosed = [0, ...(await this.pricelists.findClosedIds())].includes(order.pricelist_id);
    // The 0 in the list above makes an order without a price list count as closed, so it gets
    // today's list as well.
    const today = isClosed ? await this.pricelists.findSfaPricelist() : null;
    // With list 7 closed and 8 valid today this is 8. If 7 is not closed, or there is no list for
    // today, the order keeps its own.
    const pricelist_id = today?.id ?? order.pricelist_id;
    const products = await this.pickers.open(AddProductsModal, {
      orderUuid: order.uuid,
      accountId: order.account_id,
      pricelistId: pricelist_id,
      distributorId: order.distributor_id,
      // One that comes in several colours can be added again in another.
      selectedProducts: this.opened
        .lines()
        .filter((line) => !line.is_benefit && line.colors < 2)
        .map((line) => line.product_id),
    });
    // Closing the modal without a choice leaves the order as it was, its price list included.
    if (!products?.length) return;
    // The new lines and the price list they were chosen from go into one change, so that the order
    // does not name another list than its new lines.
    await this.opened.change({ lines: await this.lineService.newLines(order, products), order: { pricelist_id } });
  }, 'direct-order');

  protected readonly remarking = singleAction(async () => {
    await this.opened.settle();
    const { uuid, logistics_notes, customer_support_notes } = this.opened.order()!;
    // The modal opens for a locked order too; `editable` tells it whether the remarks can be
    // changed.
    const remarks = await this.pickers.open(RemarksModal, {
      orderUuid: uuid,
      remarks: { logistics_notes, customer_support_notes },
      editable: this.opened.canChange(),
    });
    // No result means that nothing is to be stored.
    if (remarks) await this.opened.change({ order: remarks });
  }, 'direct-order');

  constructor() {
    // A text that is still in a field has not been stored yet; settling takes it over before the
    // page is put aside.
    inject(UnsavedInputService).whenPutAside(() => this.opened.settle(), inject(DestroyRef));
    // `isOver` is reset when the page shows again. If it stayed true, changes made after that
    // would not be released on leaving.
    pageVisibility(
      () => (this.steps.isOver = false),
      () => {
        if (!this.steps.isOver) void this.opened.release();
      },
    );
  }

  protected showHistory(): void {
    // The modal gets the number as it is now. It may be null for an order that has none yet, which
    // the modal's input accepts.
    void this.pickers.open(ApprovalHistoryModal, { orderId: this.opened.order()!.id });
  }
}
