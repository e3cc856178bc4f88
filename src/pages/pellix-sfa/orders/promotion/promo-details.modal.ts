/*
 * Lets somebody view and change the quantities of one order's promotion in a modal. `readStart`
 * loads the promotion and the lines of the orders that share it, and puts them into one
 * `PromoQuantities`. Both product lists write to that object, while the progress display, the save
 * button and the guard against losing input read from it. Saving compares it with the order's
 * lines as they are at that moment and hands over all differences in one call. `order` is read
 * apart from `start`, and the lists appear once both are there.
 */
import { ChangeDetectionStrategy, Component, computed, DestroyRef, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { ApprovalStatus } from '../../../../database/entities/approvals/approval';
import type { DirectOrder } from '../../../../database/entities/orders/direct-order';
import { joinById, NOT_DELETED, type JoinRelation } from '../../../../database/where-query';
import { DirectOrderProductService } from '../../../../services/orders/direct-order-product.service';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { StackProgressBarService } from '../../../../services/orders/stack-progress-bar.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { UnsavedInputService, type OpenForm } from '../../../../shared/pages/unsaved-input.service';
import { guardOwnModal } from '../../../../shared/pickers/guarded-modal';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { ModalFrameComponent } from '../../../../shared/ui/modal-frame.component';
import { SegmentsComponent } from '../../../../shared/ui/segments.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { distributorStock } from '../distributors/distributor-stock';
import { SelectDistributorComponent } from '../distributors/select-distributor.component';
import { OrderChangesService } from '../order-changes.service';
import { canChange } from '../order-detail/can-change';
import { PromoProductsComponent } from './promo-products.component';
import { PromoProgressComponent } from './promo-progress.component';
import { PromoQuantities, type PromoKind } from './promo-quantities';

/**
 * The cast in `order` adds these two fields. Either may be missing: the card title then falls back
 * to an empty text.
 */
type PromoOrder = DirectOrder & { campaign_name?: string | null; currency_i18n_key?: string | null };

/**
 * The currency is joined through `account.currency_id`, so it depends on the account join and
 * stands after it.
 */
const RELATIONS: JoinRelation[] = [
  ...joinById('accounts', ['account']),
  ...joinById('campaigns', ['campaign']),
  { table: 'std_list_items', alias: 'currency', property: 'id', joinProperty: 'account.currency_id' },
];

/**
 * Gives the order of the segments and also of the product lists. Both lists are rendered and the
 * one not chosen is hidden, so changing the tab does not build a list anew.
 */
const TABS: { value: PromoKind; label: string }[] = [
  { value: 'criteria', label: 'orderDetail.salesPromo.infoPopUp.criteriaProducts' },
  { value: 'benefits', label: 'orderDetail.salesPromo.infoPopUp.benefitsProducts' },
];

/** Shows how far the promotion of an order has come, and changes what it asks for and gives. */
@Component({
  selector: 'app-sales-promo-info',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    IonButton,
    ListStateComponent,
    ModalFrameComponent,
    PromoProductsComponent,
    PromoProgressComponent,
    SegmentsComponent,
    SelectDistributorComponent,
    TranslatePipe,
  ],
  template: `@let order = this.order.value();
    @let start = this.start.value();
    <app-modal wide title="orderDetail.salesPromo.infoPopUp.label" (closed)="leave()">
      @if (start) {
        <div slot="top" class="top">
          @if (start.promo) {
            <app-promo-progress
              [promo]="start.promo"
              [progress]="start.quantities.progress()"
              [currency]="order?.currency_i18n_key"
            />
          }
          <app-segments [segments]="TABS" [(value)]="tab" />
        </div>
      }
      @if (order && start) {
        <app-card [title]="order.campaign_name ?? ''">
          <app-select-distributor [order]="order" />
        </app-card>
        @for (kind of TABS; track kind.value) {
          <app-promo-products
            [hidden]="tab() !== kind.value"
            [kind]="kind.value"
            [productIds]="start.productIds[kind.value]"
            [quantities]="start.quantities"
            [stock]="stock()"
            [editable]="canChange()"
          />
        }
      } @else {
        <app-list-state [state]="this.start.state()" (retry)="this.start.reload()" />
      }
      @if (canChange()) {
        <ion-button
          slot="footer"
          expand="block"
          [disabled]="start?.quantities?.isWrong() || saving.running()"
          (click)="saving.start()"
        >
          {{ 'buttons.save' | translate }}
        </ion-button>
      }
    </app-modal>`,
  styles: `
    .top {
      display: grid;
      gap: 12px;
      padding-bottom: 8px;
    }
    app-segments {
      margin: 0;
    }
    app-select-distributor {
      padding-bottom: 8px;
    }
    [hidden] {
      display: none;
    }
  `,
})
export class PromoDetailsModal {
  private readonly changes = inject(OrderChangesService);
  private readonly lines = inject(DirectOrderProductService);
  private readonly orders = inject(DirectOrderService);
  /**
   * Supplies the promotion itself and the lines of all orders that count towards it.
   */
  private readonly promos = inject(StackProgressBarService);

  readonly orderUuid = input.required<string>();
  /**
   * Closes directly, without the guard that `leave` puts in front.
   */
  readonly close = closeOwnModal();

  protected readonly TABS = TABS;
  protected readonly tab = signal<PromoKind>('criteria');
  /**
   * Names its uuid in `uuids`, which `start` does not: this value may follow the stored order
   * while the quantities keep their starting point.
   */
  protected readonly order = liveRead({
    read: () => this.orders.findOneLocalP({ uuid: this.orderUuid() }, RELATIONS) as Promise<PromoOrder | null>,
    uuids: () => [this.orderUuid()],
  });
  /**
   * Takes a function, so the answer follows the order. It decides whether the steppers can be used
   * and whether there is a save button at all.
   */
  protected readonly canChange = canChange(() => this.order.value());
  /**
   * Follows the distributor of the order. Both lists receive it, but the benefits do not show it.
   */
  protected readonly stock = distributorStock(() => this.order.value()?.distributor_id);
  /** Read once: what somebody types is measured from there. */
  protected readonly start = liveRead({ read: () => this.readStart(this.orderUuid()) });

  /**
   * What the guard and the unsaved input service see of this modal. Before `start` has loaded,
   * nothing counts as changed and cancelling does nothing.
   */
  protected readonly form: OpenForm = {
    isChanged: computed(() => !!this.start.value()?.quantities.isChanged()),
    isSaving: computed(() => this.saving.running()),
    // Drops what was typed, so the quantities fall back to those of the order as it was read.
    cancel: () => this.start.value()?.quantities.cancel(),
  };
  protected readonly leave = guardOwnModal(() => this.form);

  protected readonly saving = singleAction(async () => {
    // The tap itself may have ended what was typed last.
    if (!this.start.value() || this.start.value()!.quantities.isWrong()) return;
    // Awaited before closing: if saving fails, the modal stays open and what was typed is still
    // there.
    await this.save();
    // Not `leave`: the quantities are still measured from the lines read at the start, so the form
    // counts as changed even after it was saved.
    this.close();
  }, 'sales-promo');

  /**
   * The `DestroyRef` of this component goes along, so that the watch can be tied to the life of
   * the modal.
   */
  constructor() {
    inject(UnsavedInputService).watch(this.form, inject(DestroyRef));
  }

  /**
   * The steps depend on each other: the order names the campaign, and the promotion is needed to
   * build the quantities. `PromoQuantities` then divides the shared lines by `uuid` into those of
   * this order and those of others.
   */
  private async readStart(uuid: string) {
    const order = await this.orders.findOneLocalP({ uuid });
    // An order that is not found counts as not open.
    const isOpen = order?.approval_status_id === ApprovalStatus.OPEN;
    const promo = await this.promos.readPromo(order?.campaign_id, { isOpen });
    const quantities = new PromoQuantities(promo, await this.promos.linesSharing(uuid), uuid);
    // What the promotion gives no more can still be taken off the order.
    const benefits = [...(promo?.benefits ?? []), ...quantities.orderedIds('benefits')];
    // An id can stand twice in `benefits`, once from the promotion and once from the order. This
    // does no harm, as the ids end up in an `in` rule. Without a promotion, the criteria are empty
    // and the benefits are those already ordered.
    const productIds = { criteria: [...(promo?.criteria.keys() ?? [])], benefits };
    return { promo, quantities, productIds };
  }

  /** All at once: with less of what the promotion asks for alone, the benefits would go that were chosen anew for it. */
  private async save(): Promise<void> {
    const uuid = this.orderUuid();
    const order = this.order.value()!;
    // Read again, because the lines may have changed since the modal opened. The order by
    // `created_at` matters: `spreadQuantity` begins with the first line. With lines of 2 and 4, a
    // new quantity of 12 makes the first 8, while 3 removes the first and leaves 3 on the second.
    const own = await this.lines.findLocalWhereP({
      condition: 'AND',
      rules: [{ property: 'direct_order_uuid', operator: '=', value: uuid }, NOT_DELETED],
      orderBy: { sort: 'created_at', order: 'DESC' },
    });
    // Holds just the products whose quantity differs from the start. Those without a line on the
    // order come back in `added`, as they first need a new one.
    const { lines, removed, added } = this.start.value()!.quantities.changesOf(own);
    // Two calls, because benefits have to be marked as such. A product that is both asked for and
    // given thus gets a line of each kind.
    const newLines = [
      ...(await this.lines.newLines(order, added.criteria)),
      ...(await this.lines.newLines(order, added.benefits, { isBenefit: true })),
    ];
    await this.changes.save(uuid, { lines: [...lines, ...newLines], removed });
  }
}
