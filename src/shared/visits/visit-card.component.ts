import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { BEGUN, type Visit } from '../../database/entities/visits/visit';
import { AccountIconComponent } from '../accounts/account-icon.component';
import { DateFormatPipe } from '../pipes/date-format.pipe';
import { visitBadge } from '../ui/approval-tone';
import { BadgeComponent } from '../ui/badge.component';

/** A visit as the agenda reads it, with its time and its account. */
export type AgendaVisit = Pick<Visit, 'uuid' | 'status_id'> & {
  account_uuid?: string | null;
  account_name?: string | null;
  account_name2?: string | null;
  account_ocf_account_type_3_id?: number | null;
  calendar_event_subject?: string | null;
  calendar_event_start?: string | null;
  calendar_event_is_all_day_event?: number | null;
};

/** Whether the account of a visit is gone that is still to come. One that was begun can be ended, and looked at. */
export const isLost = ({ account_uuid, status_id }: Pick<AgendaVisit, 'account_uuid' | 'status_id'>): boolean =>
  !account_uuid && !BEGUN.includes(status_id!);

/**
 * A visit of the day: when, at which account, how far it is. It is the content of a card row; what else a screen tells
 * of the visit stands in the element. One that is lost says so: its row must not open it.
 */
@Component({
  selector: 'app-visit-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [AccountIconComponent, BadgeComponent, DateFormatPipe, TranslatePipe],
  template: `@let visit = this.visit();
    <app-account-icon [type]="visit.account_ocf_account_type_3_id" />
    <div class="text">
      <div class="head">
        <span class="time">
          @if (visit.calendar_event_is_all_day_event) {
            {{ 'agenda.allDay' | translate }}
          } @else {
            {{ visit.calendar_event_start | dateFormat: 'HH:mm' }}
          }
        </span>
        @if (!lost() && badge(); as badge) {
          <app-badge [tone]="badge.tone">{{ badge.text | translate }}</app-badge>
        }
      </div>
      @if (!lost()) {
        <strong>{{ visit.account_name || visit.account_name2 || visit.calendar_event_subject }}</strong>
        @if (visit.account_name && visit.account_name2) {
          <small>{{ visit.account_name2 }}</small>
        }
      } @else {
        <p>{{ 'visits.ownerChangedOrDeleted' | translate }}</p>
      }
      <ng-content />
    </div>`,
  styles: `
    :host {
      display: flex;
      gap: 12px;
      min-width: 0;
    }
    .text {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    .head {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 8px;
      min-height: 24px;
      margin-bottom: 2px;
    }
    .time {
      color: var(--minor);
      font-size: 0.9375rem;
      font-variant-numeric: tabular-nums;
    }
    p {
      margin: 0;
      color: var(--minor);
      font-size: 0.9375rem;
    }
  `,
})
export class VisitCardComponent {
  readonly visit = input.required<AgendaVisit>();
  protected readonly badge = computed(() => visitBadge(this.visit().status_id));
  protected readonly lost = computed(() => isLost(this.visit()));
}
