/*
 * Lists the campaigns that ask for stock counts at an account and opens the count modal for the
 * one that is tapped. The modal gets the campaign together with the place of the count, put
 * together from the two inputs and the row.
 */
import { ChangeDetectionStrategy, Component, inject, input, signal } from '@angular/core';
import type { TargetWithCampaign } from '../../../../services/campaigns/campaign.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { CardComponent } from '../../../../shared/ui/card.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { StockCountModal } from './stock-count.modal';
import { StockCountsService } from './stock-counts.service';

/** The campaigns that want the shelf of the visited account counted; nothing where there are none. */
@Component({
  selector: 'app-account-stock-history',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, RowComponent, RowsComponent],
  template: `@if (campaigns.value(); as campaigns) {
    @if (campaigns.length) {
      <app-card title="visitPlanningTalu.buttons.stockInfo" [count]="campaigns.length" [(open)]="isOpen">
        <app-rows>
          @for (campaign of campaigns; track campaign.uuid) {
            <app-row (tapped)="count(campaign)">
              <span>{{ campaign.campaign_name }}</span>
            </app-row>
          }
        </app-rows>
      </app-card>
    }
  }`,
})
export class AccountStockHistoryComponent {
  private readonly counts = inject(StockCountsService);
  private readonly pickers = inject(PickerService);

  readonly accountId = input.required<number | null>();
  readonly visitUuid = input.required<string>();

  /**
   * `undefined` is part of the type because the signal is bound both ways to `open` of the card.
   * The card starts open.
   */
  protected readonly isOpen = signal<boolean | undefined>(true);
  protected readonly campaigns = liveRead({
    read: async () => {
      const accountId = this.accountId();
      // Without an account there is nothing to ask the database for: `null` gives an empty list,
      // and the template then leaves out the whole card.
      return accountId ? this.counts.campaigns(accountId) : [];
    },
    tables: ['campaign_targets', 'campaigns'],
  });

  protected count(campaign: TargetWithCampaign): void {
    void this.pickers.open(StockCountModal, {
      campaign,
      place: { accountId: this.accountId()!, campaignId: campaign.campaign_id, visitUuid: this.visitUuid() },
    });
  }
}
