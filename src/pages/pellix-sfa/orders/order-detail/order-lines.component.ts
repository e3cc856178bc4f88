import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import type { DirectOrderProduct } from '../../../../database/entities/orders/direct-order-product';
import type { ProductLine } from '../../../../services/orders/order-readiness.service';
import { promoProgress } from '../../../../services/orders/promo-progress';
import { PROMO_TABLES, StackProgressBarService } from '../../../../services/orders/stack-progress-bar.service';
import { drawnInBatches } from '../../../../shared/lists/drawn-in-batches';
import { liveRead } from '../../../../shared/lists/live-read';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { SelectColorModal } from '../colors/select-color.modal';
import { distributorStock } from '../distributors/distributor-stock';
import type { OrderPromo } from '../promotion/line-promo.component';
import type { OpenOrder } from './open-order';
import { OrderLineComponent } from './order-line.component';

/** The products of an order of "Pellix SFA". */
@Component({
  selector: 'app-order-lines',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, ListStateComponent, OrderLineComponent],
  template: `@let order = this.order();
    <app-card title="orderDetail.products">
      @if (order.lines().length) {
        <div role="list">
          @for (line of drawn(); track line.uuid) {
            <app-order-line
              [line]="line"
              [faults]="order.faults()"
              [stock]="stock()"
              [promo]="promo.value()"
              [editable]="order.canChange()"
              [decided]="order.isDecided()"
              (changed)="change(line, $event)"
              (removed)="remove(line)"
              (colorAsked)="chooseColor(line)"
            />
          }
        </div>
      } @else {
        <app-list-state [state]="order.linesState()" text="orderDetail.noProducts" (retry)="order.reload()" />
      }
    </app-card>`,
})
export class OrderLinesComponent {
  private readonly confirm = inject(ConfirmService);
  private readonly pickers = inject(PickerService);
  private readonly promos = inject(StackProgressBarService);

  readonly order = input.required<OpenOrder>();

  protected readonly stock = distributorStock(() => this.order().order()?.distributor_id);
  private readonly campaignId = computed(() => this.order().order()?.campaign_id);
  protected readonly promo = liveRead<OrderPromo | undefined>({
    read: async () => {
      const [campaignId, isOpen] = [this.campaignId(), this.order().isOpen()];
      if (!campaignId) return undefined;
      const promo = await this.promos.readPromo(campaignId, { isOpen });
      return { promo, progress: promoProgress(promo, await this.promos.linesSharing(this.order().uuid())) };
    },
    tables: PROMO_TABLES,
  });
  protected readonly drawn = drawnInBatches(() => this.order().lines());

  protected change({ uuid }: ProductLine, values: Partial<DirectOrderProduct>): void {
    void this.order().change({ lines: [{ uuid, ...values }] });
  }

  protected async remove({ uuid }: ProductLine): Promise<void> {
    const isSure = await this.confirm.askFor('orderDetail.message.dialog.removeProduct', { destructive: true });
    if (isSure) await this.order().change({ removed: [uuid] });
  }

  protected async chooseColor(line: ProductLine): Promise<void> {
    const color = await this.pickers.open(SelectColorModal, { productId: line.product_id });
    if (color && color.id !== line.product_color_id) this.change(line, { product_color_id: color.id });
  }
}
