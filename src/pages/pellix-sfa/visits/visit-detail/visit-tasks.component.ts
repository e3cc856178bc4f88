/*
 * Offers the work of an open visit: rows for checking availability and taking an order, then
 * surveys, campaigns and stock history, and promotion contracts for a visit that was checked in
 * with a call. The rights of the current user decide which rows appear, and the visit handed in
 * through open supplies the ids that the child components get. The account id of that visit also
 * feeds the campaign read and the start of a new order, and both do nothing for a visit without an
 * account.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { cartOutline, listOutline } from 'ionicons/icons';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { liveRead } from '../../../../shared/lists/live-read';
import { NewOrderService } from '../../../../shared/orders/new-order.service';
import { DateFormatPipe } from '../../../../shared/pipes/date-format.pipe';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { AccountStockHistoryComponent } from '../stock-history/account-stock-history.component';
import { AccountCampaignsService } from './account-campaigns.service';
import { CampaignCardComponent } from './campaign-card.component';
import type { OpenVisit } from './open-visit.service';
import { PromotionContractsComponent } from './promotion-contracts.component';
import { SurveyCardComponent } from './survey-card.component';
import type { VisitSurveys } from './visit-surveys';

/** What there is to do at the customer. */
@Component({
  selector: 'app-visit-tasks',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AccountStockHistoryComponent,
    CampaignCardComponent,
    DateFormatPipe,
    IonIcon,
    PromotionContractsComponent,
    RowComponent,
    RowsComponent,
    SurveyCardComponent,
    TranslatePipe,
  ],
  template: `@let visit = open().visit;
    @if (checksAvailability() || takesOrders()) {
      <app-rows>
        @if (checksAvailability()) {
          <app-row [link]="['/sfa-talu/visit-detail/availability-check', visit.uuid]">
            <div class="task">
              <span>
                <strong>{{ 'visitPlanningTalu.buttons.availabilityCheck' | translate }}</strong>
                <small>
                  {{ 'visitPlanningTalu.lastCompleted' | translate }}:
                  {{ open().lastChecked | dateFormat: 'DD-MM-YYYY' }}
                </small>
              </span>
              <ion-icon [icon]="icons.check" aria-hidden="true" />
            </div>
          </app-row>
        }
        @if (takesOrders()) {
          <app-row [disabled]="ordering.running()" (tapped)="ordering.start()">
            <div class="task">
              <span>
                <strong>{{ 'visitPlanningTalu.buttons.orderTaking' | translate }}</strong>
                <small>
                  {{ 'visitPlanningTalu.lastCompleted' | translate }}:
                  {{ open().lastOrdered | dateFormat: 'DD-MM-YYYY' }}
                </small>
              </span>
              <ion-icon [icon]="icons.order" aria-hidden="true" />
            </div>
          </app-row>
        }
      </app-rows>
    }
    <app-survey-card [surveys]="surveys()" [visitId]="visit.id" />
    @for (campaign of campaigns.value(); track campaign.uuid) {
      <app-campaign-card [campaign]="campaign" />
    }
    <app-account-stock-history [accountId]="visit.account_id" [visitUuid]="visit.uuid" />
    @if (visit.checked_in_with_call && visit.account_id && sellsByPhone()) {
      <app-promotion-contracts [accountId]="visit.account_id" />
    }`,
  styleUrl: './task-card.scss',
  styles: `
    app-rows {
      margin-bottom: 16px;
    }
  `,
})
export class VisitTasksComponent {
  private readonly accountCampaigns = inject(AccountCampaignsService);
  private readonly me = inject(CurrentUser);
  private readonly newOrders = inject(NewOrderService);

  readonly open = input.required<OpenVisit>();
  readonly surveys = input.required<VisitSurveys>();

  /**
   * A template reaches only members of its class, so the imported icons are made one here.
   */
  protected readonly icons = { check: listOutline, order: cartOutline };
  protected readonly checksAvailability = computed(() =>
    this.me.may(Permission.VISIT_EXECUTION_AVAILABILITY_CHECK_PELLIX_SFA_APP),
  );
  /**
   * A prospect gets no order row even if the user has the right. The flag comes from the visit, so
   * the row follows whatever open holds.
   */
  protected readonly takesOrders = computed(
    () => this.me.may(Permission.VISIT_EXECUTION_ORDER_TAKING_PELLIX_SFA_APP) && !this.open().visit.account_is_prospect,
  );
  /**
   * One of three conditions: the template also wants a visit checked in with a call and an account
   * id to hand on to the contracts.
   */
  protected readonly sellsByPhone = computed(() => this.me.may(Permission.CREATE_TELE_SALES_ORDER_PELLIX_SFA_APP));

  /**
   * A computed value tells its readers only of a different result, so a new visit object with the
   * same account id does not count as a change for them.
   */
  private readonly accountId = computed(() => this.open().visit.account_id);
  protected readonly campaigns = liveRead({
    // The account id is taken before anything is awaited, because Angular can track a signal only
    // in the synchronous part of a function.
    read: async () => {
      const id = this.accountId();
      // Without an account the result is an empty list: the service is not asked with a missing
      // id, and the loop in the template draws no card.
      return id ? this.accountCampaigns.read(id) : [];
    },
    tables: ['campaigns', 'campaign_targets', 'attachments'],
  });
  /**
   * The template disables the order row while running() holds, so a second tap cannot begin
   * another order beside the first.
   */
  protected readonly ordering = singleAction(async () => {
    const accountId = this.accountId();
    // The row is drawn by right and prospect flag alone, so it can be tapped for a visit without
    // an account; the tap then starts nothing.
    if (accountId) await this.newOrders.start({ accountId });
  }, 'visit-detail');
}
