/*
 * Shows a bar with the seven days of a week and, below it, the visits of the chosen day as cards.
 * The day lives in the shared AgendaService: the bar writes to it, and both the heading and the
 * read follow it. What was read passes through drawnInBatches before the template loops over it.
 * Until the read is ready, a list state stands in for the cards and offers another try.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Visit } from '../../../../database/entities/visits/visit';
import { VisitLists } from '../../../../services/visits/visit-lists.service';
import { HasPermissionDirective } from '../../../../session/has-permission.directive';
import { Permission } from '../../../../session/permission';
import { drawnInBatches } from '../../../../shared/lists/drawn-in-batches';
import { emptyText } from '../../../../shared/lists/empty-text';
import { liveRead } from '../../../../shared/lists/live-read';
import { CustomDateTimeFormatPipe } from '../../../../shared/pipes/custom-date-time-format.pipe';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { WeekBarComponent } from '../../../../shared/ui/week-bar.component';
import { isLost, VisitCardComponent, type AgendaVisit } from '../../../../shared/visits/visit-card.component';
import { AgendaService } from './agenda.service';

/**
 * Adds the account values that a card shows beside those of the visit. Each may be null or absent,
 * and the template leaves all three out when the visit has no account_uuid.
 */
type VisitOfDay = Visit &
  AgendaVisit & {
    account_sap_id?: string | null;
    account_external_id?: string | null;
    /**
     * A key and not a text: the template translates it only when there is one and otherwise hands
     * the empty value on as it is.
     */
    specifier_local_segmentation_three_i18n_key?: string | null;
  };

/** A week to choose a day from, and the visits of that day. */
@Component({
  selector: 'app-agenda-week',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CustomDateTimeFormatPipe,
    FactComponent,
    HasPermissionDirective,
    ListStateComponent,
    RowComponent,
    RowsComponent,
    TranslatePipe,
    VisitCardComponent,
    WeekBarComponent,
  ],
  template: `<app-week-bar [days]="agenda.week()" [(day)]="agenda.day" (moved)="agenda.moveWeeks($event)" />
    <h2>{{ agenda.day() | customDateTimeFormat: 'DDDD' }}</h2>
    @if (visits.state() === 'ready') {
      <app-rows cards>
        @for (visit of drawn(); track visit.uuid) {
          <app-row [link]="isLost(visit) ? null : ['/sfa-talu/visit-detail', visit.uuid]">
            <app-visit-card [visit]="visit">
              @if (visit.account_uuid) {
                <app-fact
                  *hasPermission="[permissions.ACCOUNT_SHOW_EXTERNAL_ID_PELLIX_SFA_APP]"
                  label="agenda.externalId"
                  [value]="visit.account_external_id"
                />
                <app-fact label="agenda.sapId" [value]="visit.account_sap_id" />
                @let segment = visit.specifier_local_segmentation_three_i18n_key;
                <app-fact label="agenda.accountSegment" [value]="segment && (segment | translate)" />
              }
              <div class="location">{{ visit.location }}</div>
            </app-visit-card>
          </app-row>
        }
      </app-rows>
    } @else {
      <app-list-state
        [state]="visits.state()"
        [text]="visits.state() === 'empty' ? emptyText() : ''"
        (retry)="visits.reload()"
      />
    }`,
  styles: `
    h2 {
      margin: 20px 4px 10px;
      font-size: 1.0625rem;
      font-weight: 650;
    }
    .location {
      margin-top: 2px;
      color: var(--minor);
      font-size: 0.875rem;
    }
  `,
})
export class AgendaWeekComponent {
  private readonly service = inject(VisitLists);
  protected readonly agenda = inject(AgendaService);

  /**
   * Made a member so that the template can call it. A lost visit gets null as its link and cannot
   * be opened from here, while its card is still drawn.
   */
  protected readonly isLost = isLost;
  /**
   * The template needs the enum itself to name the right that guards the external id.
   */
  protected readonly permissions = Permission;
  /**
   * Reads a single day, so choosing another day of the same week means another read, unlike in the
   * month. Accounts are among the tables because the cards show values of the account as well.
   */
  protected readonly visits = liveRead<VisitOfDay[]>({
    read: () => this.service.findSfaPeriodAgenda({ date: this.agenda.day() }),
    tables: ['visits', 'calendar_events', 'accounts'],
  });
  /**
   * The value is undefined before the first result, hence the empty list. The day is passed as the
   * signal itself and not as its current value, so that the helper can see when another day, and
   * with it another list, is chosen.
   */
  protected readonly drawn = drawnInBatches(() => this.visits.value() ?? [], { list: this.agenda.day });
  /**
   * Used only in the state "empty"; in the other states the template passes an empty text.
   */
  protected readonly emptyText = emptyText(() => 'agenda.message.info.noVisitsToday');
}
