/*
 * Shows the promotion of an order and lets the user choose another one where the order is
 * editable. The campaign_id of the order leads to a live read of the campaign, whose name drives
 * the template: without a name there is a placeholder and no way to the details. A choice is not
 * kept here but saved to the order, so its name appears once the order input brings the new id.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { UtilityService } from '../../../../core/utility.service';
import type { DirectOrder } from '../../../../database/entities/orders/direct-order';
import { CampaignService } from '../../../../services/campaigns/campaign.service';
import { SalesPromoContractOrderService } from '../../../../services/orders/sales-promo-contract-order.service';
import { SalesPromoSelectorModal } from '../../../../shared/campaigns/sales-promo-selector.modal';
import { liveRead } from '../../../../shared/lists/live-read';
import { OrderChangesService } from '../../../../shared/orders/order-changes.service';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { FieldComponent } from '../../../../shared/ui/field.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { PromoDetailsModal } from './promo-details.modal';

/** The fields with the promotion of an order, which can change while the order is open, and the way to its details. */
@Component({
  selector: 'app-order-promo',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FieldComponent, TranslatePipe],
  template: `<app-field label="orderDetail.salesPromo.label" [value]="name() || ('common.na' | translate)">
      @if (editable()) {
        <button type="button" [class.none]="!name()" [disabled]="choosing.running()" (click)="choosing.start()">
          {{ name() || ('common.na' | translate) }}
        </button>
      }
    </app-field>
    @if (name()) {
      <app-field label="orderDetail.salesPromo.infoPopUp.label">
        <button type="button" class="link" (click)="showDetails()">
          {{ 'orderDetail.salesPromo.showDetails' | translate }}
        </button>
      </app-field>
    }`,
  styles: `
    :host {
      display: contents;
    }
    .none {
      color: var(--bad) !important;
    }
  `,
})
export class OrderPromoComponent {
  private readonly campaigns = inject(CampaignService);
  private readonly changes = inject(OrderChangesService);
  private readonly links = inject(SalesPromoContractOrderService);
  private readonly pickers = inject(PickerService);
  private readonly utility = inject(UtilityService);

  readonly order = input.required<Pick<DirectOrder, 'uuid' | 'account_id' | 'campaign_id'>>();
  readonly editable = input(false, { transform: booleanAttribute });

  /**
   * A new order object with the same campaign_id leaves this value unchanged, so signals that
   * depend on it are not computed again.
   */
  private readonly campaignId = computed(() => this.order().campaign_id);
  private readonly campaign = liveRead({
    read: async () => {
      const id = this.campaignId();
      // An order without a campaign skips the query and gives null, which leaves the name
      // undefined.
      return id ? this.campaigns.findOneLocalP({ id }) : null;
    },
    tables: ['campaigns'],
  });
  protected readonly name = computed(() => this.campaign.value()?.name);

  protected readonly choosing = singleAction(async () => {
    // Taken once before the first wait, so that the check, the picker and the save concern the
    // same order even if the input changes meanwhile.
    const { uuid, account_id: accountId, campaign_id } = this.order();
    // An order with a contract link that is not deleted keeps its promotion: the user gets a
    // warning and the picker does not open.
    if (await this.links.findOneLocalP({ order_uuid: uuid, deleted_at: null })) {
      this.utility.presentI18nToast({
        key: 'orderDetail.salesPromo.selectorPopUp.belongsToContract',
        color: 'warning',
      });
      return;
    }
    const chosen = await this.pickers.open(SalesPromoSelectorModal, { accountId });
    // Leaving the picker without a choice, or choosing the same promotion again, saves nothing.
    // With campaign 7 on the order, an answer of 7 ends here and one of 9 is saved.
    if (chosen?.id && chosen.id !== campaign_id) {
      await this.changes.save(uuid, { order: { campaign_id: chosen.id } });
    }
  }, 'sales-promo');

  /**
   * The template offers this only while the campaign has a name.
   */
  protected showDetails(): void {
    void this.pickers.open(PromoDetailsModal, { orderUuid: this.order().uuid });
  }
}
