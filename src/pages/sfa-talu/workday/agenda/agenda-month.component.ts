/*
 * Draws one month of visits as a calendar. The day in AgendaService is shared with the calendar
 * through a two-way binding; its month drives the read, and asEvents turns the rows found into
 * calendar events. A tapped time goes back to the agenda as a day, cut from its first ten
 * characters. A failed read puts a retry in place of the calendar, while a read without a value
 * yet leaves the calendar standing without events.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import type { Visit } from '../../../../database/entities/visits/visit';
import { VisitService } from '../../../../services/visits/visit.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { rememberWallTimes } from '../../../../shared/pipes/wall-time';
import { CalendarComponent } from '../../../../shared/ui/calendar.component';
import type { CalendarEvent } from '../../../../shared/ui/calendar-days';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { AgendaService } from './agenda.service';

/**
 * The read adds columns of the calendar event to the visit. They may be missing or null, which
 * asEvents has to cover.
 */
type VisitOfMonth = Visit & {
  calendar_event_subject?: string | null;
  calendar_event_start?: string | null;
  calendar_event_is_all_day_event?: number | null;
};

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
  private readonly service = inject(VisitService);
  protected readonly agenda = inject(AgendaService);

  /** Another day of the same month reads nothing. */
  private readonly month = computed(() => `${this.agenda.day().slice(0, 7)}-01`);
  /**
   * The 17th and the 30th of a month both become its 01, so moving between them leaves the
   * computed month, and with it this read, unchanged.
   */
  protected readonly visits = liveRead({
    read: async () => asEvents(await this.service.findSfaPeriodAgenda({ date: this.month(), period: 'month' })),
    tables: ['visits', 'calendar_events'],
  });
}

/** A visit stands on the day on which it begins. */
function asEvents(visits: VisitOfMonth[]): CalendarEvent[] {
  const wallTime = rememberWallTimes();
  return visits.map((visit) => {
    const start = wallTime(visit.calendar_event_start);
    // Null, a missing column and 0 all count as an event with a time.
    const allDay = !!visit.calendar_event_is_all_day_event;
    // An empty subject also becomes N/A, which ?? would let through. The end repeats the start, so
    // a visit that runs past midnight is not handed over as one of two days.
    return { title: visit.calendar_event_subject || 'N/A', start, end: start, allDay };
  });
}
