/*
 * Draws a dashboard card with the open campaign targets, linking each to its account and campaign
 * and showing whether a visit is planned. The rows come from openTargets, and isPlanned decides
 * between the badges. The button hands its row to planning, which starts a new visit for that
 * account and campaign and, where needed, notes the result at the target.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { CampaignTargetStatus } from '../../database/entities/campaigns/campaign-target';
import { CampaignTargetService } from '../../services/campaigns/campaign-target.service';
import { PagedListComponent } from '../../shared/lists/paged-list.component';
import { RowDirective } from '../../shared/lists/row.directive';
import { recordAddress } from '../../shared/pages/record-address';
import { DateFormatPipe } from '../../shared/pipes/date-format.pipe';
import { BadgeComponent } from '../../shared/ui/badge.component';
import { CardComponent } from '../../shared/ui/card.component';
import { singleAction } from '../../shared/ui/single-action';
import { NewVisitService } from '../../shared/visits/new-visit.service';
import { isPlanned, openTargets, type TargetRow } from './campaign-targets';

/** The accounts at which running campaigns are aimed. From here a visit is planned, or the planned one opened. */
@Component({
  selector: 'app-campaign-activities',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BadgeComponent,
    CardComponent,
    DateFormatPipe,
    IonButton,
    PagedListComponent,
    RouterLink,
    RowDirective,
    TranslatePipe,
  ],
  template: `<app-card [title]="texts + 'label'">
    <div class="head" aria-hidden="true">
      @for (header of headers; track header) {
        <span>{{ texts + 'headers.' + header | translate }}</span>
      }
    </div>
    <app-paged-list
      loadingMore="message.info.loading"
      [empty]="texts + 'info.noActivities'"
      [list]="list"
      [searchable]="false"
    >
      <div class="target" role="listitem" *appRow="let target of list">
        <a [routerLink]="['/accounts/detail']" [queryParams]="{ account: address(target.account_uuid) }">
          <strong>{{ target.account_name }}</strong>
        </a>
        <a [routerLink]="['/campaigns/detail']" [queryParams]="{ campaign: address(target.campaign_uuid) }">
          {{ target.campaign_name }}
          <span class="days">
            ({{ target.campaign_start_date | dateFormat: 'YYYY-MM-DD' : false }} -
            {{ target.campaign_end_date | dateFormat: 'YYYY-MM-DD' : false }})
          </span>
        </a>
        <div class="visits">
          <span class="label">{{ texts + 'headers.openVisitActivities' | translate }}</span>
          @if (target.hasOpenVisitActivities() && !isPlanned(target)) {
            <app-badge tone="bad">1</app-badge>
            <ion-button fill="clear" size="small" [disabled]="planning.running()" (click)="planning.start(target)">
              {{ texts + 'buttons.planVisit' | translate }}
            </ion-button>
          } @else {
            <app-badge tone="good">0</app-badge>
          }
        </div>
        <div class="visits">
          <span class="label">{{ texts + 'headers.plannedVisits' | translate }}</span>
          @if (isPlanned(target)) {
            <app-badge tone="wait">1</app-badge>
          } @else {
            <app-badge tone="bad">0</app-badge>
          }
          @if (target.calendar_event_uuid) {
            <a [routerLink]="['/activities/visit-detail', target.visit_uuid]">
              {{ target.calendar_event_subject }}
              <span class="days">
                ({{ target.calendar_event_start | dateFormat: 'YYYY-MM-DD' }} -
                {{ target.calendar_event_end | dateFormat: 'YYYY-MM-DD' }})
              </span>
            </a>
          }
        </div>
      </div>
    </app-paged-list>
  </app-card>`,
  styleUrl: './campaign-activities.component.scss',
})
export class CampaignActivitiesComponent {
  private readonly newVisits = inject(NewVisitService);
  private readonly targets = inject(CampaignTargetService);

  /**
   * Ends in a dot because the template appends the rest: 'headers.' and 'campaign' make
   * 'dashboard.widgets.campaignActivities.headers.campaign'.
   */
  protected readonly texts = 'dashboard.widgets.campaignActivities.';
  /**
   * The order has to match the cells of a row in the template, since the head is drawn separately
   * from the rows. The last two names are also used there as labels within the row.
   */
  protected readonly headers = ['accountName', 'campaign', 'openVisitActivities', 'plannedVisits'];
  /**
   * Gives undefined for a row without the uuid, as the joined uuids are optional in TargetRow.
   */
  protected readonly address = (uuid?: string) => uuid && recordAddress({ uuid });

  /**
   * openTargets calls inject, so it must run here, while the fields are set up.
   */
  protected readonly list = openTargets();
  /**
   * Makes the two badges exclude each other: a planned row shows 0 open and 1 planned, and has no
   * button. A target with two visits still to come fills two rows, each of them with its own 1.
   */
  protected readonly isPlanned = isPlanned;

  /**
   * One action serves the whole list, so while it runs the button is disabled in every row, not
   * just in the one that was pressed.
   */
  protected readonly planning = singleAction(async ({ uuid, account_id, campaign_id }: TargetRow) => {
    // May yield nothing, and then the target stays as it is. A visit that carries the campaign is
    // found by the join on visits, which fills visit_uuid and makes isPlanned true without a
    // write. Where the visit is without that link, the status PLANNED is written to the target
    // instead; the uuid says which target, and no other column is passed.
    const created = await this.newVisits.start({ accountId: account_id, campaignId: campaign_id });
    // Any other row is planned as long as it has its visit.
    if (created?.isWithoutLink) await this.targets.upsertLocalP({ uuid, status_id: CampaignTargetStatus.PLANNED });
  }, 'dashboard');
}
