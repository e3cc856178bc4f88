/*
 * Shows the promotion of an open order by name, lets the user choose another one while the order
 * can change, and opens its details. The order holds just the id of the campaign, and a live read
 * fetches the name for it. A new choice is written to the order and comes back to the field
 * through that id. Both actions wait for the order to settle first, so that they work with what is
 * stored.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { UtilityService } from '../../../../core/utility.service';
import { CampaignService } from '../../../../services/campaigns/campaign.service';
import { SalesPromoContractOrderService } from '../../../../services/orders/sales-promo-contract-order.service';
import { SalesPromoSelectorModal } from '../../../../shared/campaigns/sales-promo-selector.modal';
import { liveRead } from '../../../../shared/lists/live-read';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { FieldComponent } from '../../../../shared/ui/field.component';
import { singleAction } from '../../../../shared/ui/single-action';
import type { OpenOrder } from '../order-detail/open-order';
import { PromoDetailsModal } from './promo-details.modal';

/** The fields with the promotion of an order, which can change while the order is open, and the way to its details. */
@Component({
  selector: 'app-order-promo',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FieldComponent, TranslatePipe],
  template: `<app-field label="orderDetail.salesPromo.label" [value]="name() || ('common.na' | translate)">
      @if (opened().canChange()) {
        <button type="button" [class.none]="!name()" [disabled]="choosing.running()" (click)="choosing.start()">
          {{ name() || ('common.na' | translate) }}
        </button>
      }
    </app-field>
    @if (name()) {
      <app-field label="orderDetail.salesPromo.infoPopUp.label">
        <button type="button" class="link" [disabled]="showing.running()" (click)="showing.start()">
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
  private readonly links = inject(SalesPromoContractOrderService);
  private readonly pickers = inject(PickerService);
  private readonly utility = inject(UtilityService);

  readonly opened = input.required<OpenOrder>();

  /**
   * A signal of its own, so changes to the order that leave the campaign alone do not lead to
   * another read.
   */
  private readonly campaignId = computed(() => this.opened().order()?.campaign_id);
  private readonly campaign = liveRead({
    read: async () => {
      const id = this.campaignId();
      // Without a campaign there is nothing to look up, and the null leaves the name undefined,
      // for which the template shows "common.na".
      return id ? this.campaigns.findOneLocalP({ id }) : null;
    },
    tables: ['campaigns'],
  });
  protected readonly name = computed(() => this.campaign.value()?.name);

  protected readonly choosing = singleAction(async () => {
    await this.opened().settle();
    // Taken after settling, so that account and campaign are those the order has once its pending
    // changes are done.
    const { uuid, account_id: accountId, campaign_id } = this.opened().order()!;
    // An order linked to a contract cannot be given another promotion here. The user gets a
    // warning and the selector does not open.
    if (await this.links.findOneLocalP({ order_uuid: uuid, deleted_at: null })) {
      this.utility.presentI18nToast({
        key: 'orderDetail.salesPromo.selectorPopUp.belongsToContract',
        color: 'warning',
      });
      return;
    }
    const chosen = await this.pickers.open(SalesPromoSelectorModal, { accountId });
    // Closing the selector without a choice, or picking the campaign the order already has, writes
    // nothing.
    if (chosen?.id && chosen.id !== campaign_id) {
      await this.opened().change({ order: { campaign_id: chosen.id } });
    }
  }, 'sales-promo');

  /** They count what is stored, so what somebody has just typed comes first. */
  protected readonly showing = singleAction(async () => {
    await this.opened().settle();
    // The modal gets the uuid and not the order, so pending changes have to be stored before it
    // opens.
    await this.pickers.open(PromoDetailsModal, { orderUuid: this.opened().uuid() });
  }, 'sales-promo');
}
