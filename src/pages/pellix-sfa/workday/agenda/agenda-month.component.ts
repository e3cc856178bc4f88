/*
 * Draws a month in which the cells of its own days show up to three visit titles. The month
 * follows from the day of the shared AgendaService; the visits between the first and the last day
 * on display are read, narrowed to those of the user and turned into calendar events. Tapping a
 * time sends its day back to that service, which also switches the agenda to the week. A failed
 * read puts a retry in place of the calendar.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { VisitStatus } from '../../../../database/entities/visits/visit';
import { VisitLists } from '../../../../services/visits/visit-lists.service';
import { CurrentUser } from '../../../../session/current-user';
import { liveRead } from '../../../../shared/lists/live-read';
import { daysShown } from '../../../../shared/ui/calendar-days';
import { CalendarComponent } from '../../../../shared/ui/calendar.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { shownVisits } from '../../../../shared/visits/shown-visits';
import { AgendaService } from './agenda.service';

const { CANCELED, DRAFT } = VisitStatus;

/** A month with the first visits of each day. */
@Component({
  selector: 'app-agenda-month',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CalendarComponent, ListStateComponent],
  template: `<ng-template #first let-day>
      @if (!day.isOtherMonth) {
        @for (visit of day.events.slice(0, 3); track $index) {
          <span class="visit" [class.all-day]="visit.allDay">{{ visit.title }}</span>
        }
      }
    </ng-template>
    @if (visits.state() === 'failed') {
      <app-list-state state="failed" (retry)="visits.reload()" />
    } @else {
      <app-calendar
        [firstWeekday]="0"
        [events]="visits.value() ?? []"
        [selected]="agenda.day()"
        [cell]="first"
        [(day)]="agenda.day"
        (timeSelected)="agenda.showDay($event.time.slice(0, 10))"
      />
    }`,
  styles: `
    .visit {
      box-sizing: border-box;
      width: calc(100% - 4px);
      margin-bottom: 2px;
      padding: 1px 4px;
      overflow: hidden;
      border-radius: 4px;
      background: var(--open-soft);
      color: var(--open);
      font-size: 0.75rem;
      text-align: start;
      white-space: nowrap;
    }
    .all-day {
      background: var(--ion-color-primary);
      color: #fff;
    }
  `,
})
export class AgendaMonthComponent {
  private readonly me = inject(CurrentUser).user;
  private readonly service = inject(VisitLists);
  protected readonly agenda = inject(AgendaService);

  /** Another day of the same month reads nothing. */
  private readonly month = computed(() => `${this.agenda.day().slice(0, 7)}-01`);
  protected readonly visits = liveRead({
    read: async () => {
      // User and month are both read before the await, the only part of the function in which
      // signals can be tracked.
      const user = this.me()?.id;
      // The 0 has to match firstWeekday in the template, or the days read and the days drawn would
      // begin on different weekdays.
      const days = daysShown('month', this.month(), 0);
      const visits = await this.service.findCalendarVisits(days[0], days.at(-1)!);
      // The query is given nothing but a range of days, so owner and status are checked here.
      // Canceled visits and drafts would otherwise take up some of the three places in a cell.
      return shownVisits(
        visits.filter(({ owner_id, status_id }) => owner_id === user && status_id !== CANCELED && status_id !== DRAFT),
      );
    },
    tables: ['visits', 'calendar_events'],
  });
}
