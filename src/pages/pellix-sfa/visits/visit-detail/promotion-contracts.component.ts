/*
 * Lists the sales promotion contracts of an account with their campaigns and lets the user add
 * one. A live read supplies the list; from it follow the campaigns that still run, which the
 * selector is told to leave out. Adding opens the selector, stores a contract for the chosen
 * campaign, hands it over for sending and reads the list again. The button waits for the first
 * read and is disabled while an addition is under way.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, checkmarkCircle, documentTextOutline } from 'ionicons/icons';
import type { SalesPromoContract } from '../../../../database/entities/orders/sales-promo-contract';
import { joinById } from '../../../../database/where-query';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { SalesPromoContractService } from '../../../../services/orders/sales-promo-contract.service';
import { SalesPromoSelectorModal } from '../../../../shared/campaigns/sales-promo-selector.modal';
import { liveRead } from '../../../../shared/lists/live-read';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { CardComponent } from '../../../../shared/ui/card.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { singleAction } from '../../../../shared/ui/single-action';

/**
 * The name is no field of the contract itself; the join with the campaigns in `contracts` supplies
 * it.
 */
type Contract = SalesPromoContract & { campaign_name?: string | null };

/** The sales promotions in which an account takes part, and the start of another one. */
@Component({
  selector: 'app-promotion-contracts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, IonButton, IonIcon, RowComponent, RowsComponent, TranslatePipe],
  template: `<app-card title="visitPlanningTalu.buttons.teleSalesPromotion">
    <ng-container ngProjectAs="[slot=actions]">
      <ion-button
        size="small"
        fill="clear"
        [disabled]="!contracts.value() || adding.running()"
        (click)="adding.start()"
      >
        <ion-icon slot="start" [icon]="icons.add" aria-hidden="true" />{{ 'buttons.add' | translate }}
      </ion-button>
    </ng-container>
    <app-rows>
      @for (contract of contracts.value(); track contract.uuid) {
        <app-row
          [class.done]="contract.is_complete"
          [link]="['/sfa-talu/visit-detail/sales-promo-contract-info', contract.uuid]"
        >
          <div class="task">
            <strong>{{ contract.campaign_name }}</strong>
            <ion-icon
              [icon]="contract.is_complete ? icons.complete : icons.open"
              [attr.aria-label]="contract.is_complete ? (COMPLETED | translate) : null"
            />
          </div>
        </app-row>
      }
    </app-rows>
  </app-card>`,
  styleUrl: './task-card.scss',
})
export class PromotionContractsComponent {
  private readonly pickers = inject(PickerService);
  private readonly sending = inject(SavedRecordsService);
  private readonly service = inject(SalesPromoContractService);

  readonly accountId = input.required<number>();

  protected readonly COMPLETED = 'stdlistitems.selectionvisitsstatus.completed';
  protected readonly icons = { add: addOutline, complete: checkmarkCircle, open: documentTextOutline };
  /**
   * Watches `campaigns` besides the contracts, because the name shown in a row comes from there.
   */
  protected readonly contracts = liveRead<Contract[]>({
    read: () =>
      this.service.findLocalP({ account_id: this.accountId(), deleted_at: null }, joinById('campaigns', ['campaign'])),
    tables: ['sales_promo_contracts', 'campaigns'],
  });
  /**
   * Campaign ids of the contracts that are not complete. With campaign 3 complete and campaign 4
   * open this gives [4], so campaign 3 can be chosen once more. Before the first read it is empty
   * and would filter nothing, which is why the button is disabled until then.
   */
  private readonly running = computed(() =>
    (this.contracts.value() ?? []).filter((contract) => !contract.is_complete).map(({ campaign_id }) => campaign_id),
  );

  protected readonly adding = singleAction(async () => {
    // Read once before the selector opens, so that the contract goes to the account for which the
    // campaign was chosen, even if the input changes meanwhile.
    const account_id = this.accountId();
    const campaign = await this.pickers.open(SalesPromoSelectorModal, {
      accountId: account_id,
      filterOut: this.running(),
    });
    // Closing the selector without a choice ends here, before anything is stored.
    if (!campaign?.id) return;
    const { uuid } = await this.service.upsertLocalP({ account_id, campaign_id: campaign.id });
    // Unlike a sending "at once", this one is left to the synchronisation; the contract is already
    // in the local table by then.
    await this.sending.send({ table: 'sales_promo_contracts', uuid }, 'with the synchronisation');
    // Brings the new contract into `running` too, so the next selection leaves its campaign out.
    await this.contracts.reload();
  }, 'promotion-contracts');
}
