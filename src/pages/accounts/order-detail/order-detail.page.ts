/*
 * Binds the record editor, the order's lines and order handling together on one page. The uuid
 * taken from the address drives both the editor, which an effect loads, and the line store, which
 * is given the same signal. The lines are saved as a companion of the order, and `isChanged`
 * collects what was stored since the last hand-over. The editor's `saved` callback leads to
 * `release`, which passes the order and that flag on to order handling. Campaigns and price lists
 * are read locally to feed the cards.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, input, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { UtilityService } from '../../../core/utility.service';
import type { DirectOrder } from '../../../database/entities/orders/direct-order';
import { CampaignService } from '../../../services/campaigns/campaign.service';
import { DirectOrderService, ORDER_RELATIONS } from '../../../services/orders/direct-order.service';
import { PricelistService } from '../../../services/products/pricelist.service';
import { liveRead } from '../../../shared/lists/live-read';
import { addressedRecord } from '../../../shared/pages/record-address';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { EditedLines } from './edited-lines';
import { orderCards } from './order-cards';
import { OrderHandling } from './order-handling.service';
import { OrderLinesComponent } from './order-lines.component';

/** An order of "Quorvane", where it belongs to an account, with its lines. It can always be changed, and Save stores all of it at once. */
@Component({
  selector: 'page-direct-order-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [OrderLinesComponent, RecordCardsComponent, RecordPageComponent, TranslatePipe],
  template: `@let order = editor.record();
    <app-record-page
      title="directOrders.singular"
      [editor]="editor"
      [name]="order && ('directOrders.for' | translate) + ' ' + (order.account_name || order.account_name2 || '')"
    >
      @if (order) {
        @if (order.account_name && order.account_name2 !== order.account_name) {
          <p>{{ order.account_name2 }}</p>
        }
        <app-record-cards [editor]="editor" [cards]="cards" />
        <app-order-lines [order]="order" [lines]="lines" (added)="isChanged = true" />
      }
    </app-record-page>`,
  styles: `
    p {
      margin: 0 4px 12px;
      color: var(--muted);
    }
  `,
})
export class OrderDetailPage {
  private readonly campaignService = inject(CampaignService);
  private readonly handling = inject(OrderHandling);
  private readonly pricelistService = inject(PricelistService);
  private readonly utility = inject(UtilityService);

  /** The order to show, as the address names it. */
  readonly directOrder = input<string>();

  private readonly uuid = computed(() => addressedRecord(this.directOrder()).uuid);
  private readonly campaigns = liveRead({
    read: () => this.campaignService.findLocalP({ deleted_at: null }, [], ['id', 'name', 'pricelist_id']),
    tables: ['campaigns'],
  });
  private readonly pricelists = liveRead({
    read: () => this.pricelistService.findLocalP({ deleted_at: null }, [], ['id', 'name']),
    tables: ['pricelists'],
  });

  /** Something of the order was stored that order handling has not heard of. */
  protected isChanged = false;
  /**
   * Takes the signal itself and not its present value, so that the lines can follow when the
   * address names another order.
   */
  protected readonly lines = new EditedLines(this.uuid);
  protected readonly editor = recordEditor<DirectOrder>({
    service: inject(DirectOrderService),
    relations: ORDER_RELATIONS,
    alwaysEdited: true,
    companions: {
      input: this.lines,
      // The flag is raised after the lines' save has resolved; if that save throws, it stays as it
      // was.
      save: async (order) => {
        await this.lines.save(order);
        this.isChanged = true;
      },
    },
    leaves: 'by the screen',
    // Not awaited here: `release` catches a failed hand-over itself and reports it.
    saved: (order) => void this.release(order),
  });
  protected readonly cards = orderCards({
    // Empty until the first read has delivered; the same holds for the price lists.
    campaigns: () => this.campaigns.value() ?? [],
    pricelists: () => this.pricelists.value() ?? [],
    canBeHandled: (order) => this.handling.canTake(order),
  });

  constructor() {
    // Only the uuid is tracked. Whatever signals `load` reads stay out of the effect, since a
    // change in one of them would otherwise load the order again while it is being edited. The
    // flag is cleared because it spoke of the order shown before.
    effect(() => {
      const uuid = this.uuid();
      this.isChanged = false;
      untracked(() => void this.editor.load(uuid));
    });
  }

  private async release(order: DirectOrder): Promise<void> {
    // Taken and cleared before the await, so that a line added while the hand-over runs raises the
    // flag anew and counts for the next one.
    const { isChanged } = this;
    this.isChanged = false;
    try {
      await this.handling.release(order, isChanged);
    } catch (error) {
      // Gives the flag back after a failure without losing a newer one: taken as true, it is true
      // again and the next save retries; taken as false, it keeps the true that a line added
      // meanwhile has set.
      this.isChanged ||= isChanged;
      await this.utility.handleError(error, 'direct-order');
    }
  }
}
