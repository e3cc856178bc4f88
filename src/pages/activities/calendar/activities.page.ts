/*
 * Shows visits in a month, week or day calendar with the chosen day's visits as a list, and
 * starts, opens and deletes visits from there. Two signals steer it: `day` is where the calendar
 * stands and decides which month is read, while `time` is what was tapped last and decides which
 * day is listed and when a new visit begins. The read covers the whole month view, so changing the
 * mode or moving within a month needs no new read. Times are kept as wall time and turned back
 * when a visit is created.
 */
import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, trashOutline } from 'ionicons/icons';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { UtilityService } from '../../../core/utility.service';
import { Visit } from '../../../database/entities/visits/visit';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { VisitLists } from '../../../services/visits/visit-lists.service';
import { VisitService } from '../../../services/visits/visit.service';
import { CurrentUser } from '../../../session/current-user';
import { drawnInBatches } from '../../../shared/lists/drawn-in-batches';
import { emptyText } from '../../../shared/lists/empty-text';
import { liveRead } from '../../../shared/lists/live-read';
import { DateFormatPipe } from '../../../shared/pipes/date-format.pipe';
import { fromWallTime, toWallTime } from '../../../shared/pipes/wall-time';
import { visitBadge } from '../../../shared/ui/approval-tone';
import { BadgeComponent } from '../../../shared/ui/badge.component';
import { daysShown, eventsByDay, type CalendarMode } from '../../../shared/ui/calendar-days';
import { CalendarComponent, type CalendarTime } from '../../../shared/ui/calendar.component';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { dayFromToday } from '../../../shared/ui/current-day';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent } from '../../../shared/ui/rows.component';
import { SegmentsComponent, type Segment } from '../../../shared/ui/segments.component';
import { singleAction } from '../../../shared/ui/single-action';
import { NewVisitService } from '../../../shared/visits/new-visit.service';
import { shownVisits, type ShownVisit } from '../../../shared/visits/shown-visits';

const MODES: Segment<CalendarMode>[] = [
  { value: 'month', label: 'activities.calendar.month' },
  { value: 'week', label: 'activities.calendar.week' },
  { value: 'day', label: 'activities.calendar.day' },
];

/** How many visits of a day are shown at first: a manager's day may hold a hundred. */
const FIRST_VISITS = 20;

/** The visits on the device in a calendar, and those of one day as a list. */
@Component({
  selector: 'page-activities',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BadgeComponent,
    CalendarComponent,
    DateFormatPipe,
    IonButton,
    IonIcon,
    ListStateComponent,
    PageComponent,
    RowComponent,
    RowsComponent,
    SegmentsComponent,
    TranslatePipe,
  ],
  templateUrl: './activities.component.html',
  styleUrl: './activities.page.scss',
})
export class ActivitiesPage {
  private readonly confirm = inject(ConfirmService);
  private readonly me = inject(CurrentUser);
  private readonly newVisits = inject(NewVisitService);
  private readonly router = inject(Router);
  private readonly sending = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);
  private readonly visitLists = inject(VisitLists);
  private readonly visitService = inject(VisitService);

  protected readonly modes = MODES;
  protected readonly icons = { add: addOutline, delete: trashOutline };
  protected readonly badge = visitBadge;

  protected readonly mode = signal<CalendarMode>('month');
  /** What was chosen last: where a new visit begins. */
  protected readonly time = dayFromToday(() => toWallTime(DateTimeHelper.utcSqlDateTimeString()));
  /**
   * Where the calendar stands, apart from `time`: tapping an entry sets `time` alone and so does
   * not move the calendar.
   */
  protected readonly day = dayFromToday();
  /**
   * The first ten characters of the wall time are its date; the clock time is cut off.
   */
  protected readonly selectedDay = computed(() => this.time().slice(0, 10));

  /** The weeks of a month hold every week and day of it, so that only another month is read. */
  private readonly month = computed(() => `${this.day().slice(0, 7)}-01`);
  protected readonly visits = liveRead({
    // `month` is read before the first await, where signal reads can still be tracked.
    read: async () => {
      // The month view also holds days of the neighbouring months. Its first and last day bound
      // the query, so the visits at those edges are found as well.
      const days = daysShown('month', this.month(), 1);
      return shownVisits(await this.visitLists.findCalendarVisits(days[0], days.at(-1)!));
    },
    tables: ['visits', 'calendar_events'],
  });
  /**
   * Asks for a single day. The `!` relies on `eventsByDay` making an entry for a requested day
   * even if it has no visits; before the first read the empty array takes the same path.
   */
  protected readonly visitsOfDay = computed(() => {
    const day = this.selectedDay();
    return eventsByDay(this.visits.value() ?? [], [day]).get(day)!;
  });

  /** Another day begins with its first ones. */
  protected readonly shown = linkedSignal({ source: this.selectedDay, computation: () => FIRST_VISITS });
  /**
   * Two limits work one after the other: of 45 visits the slice lets 20 through, or all 45 after
   * `showAll`, and these are then drawn in batches. The day is given as `list` to tell one list
   * from the next.
   */
  protected readonly drawn = drawnInBatches(() => this.visitsOfDay().slice(0, this.shown()), {
    list: this.selectedDay,
  });
  protected readonly emptyText = emptyText(() => 'activities.calendar.noVisits');

  /**
   * Wraps the private `delete`, so that the template starts a deletion through the action.
   */
  protected readonly deletion = singleAction((visit: ShownVisit) => this.delete(visit), 'activities');

  /**
   * `slice(0, Infinity)` takes the whole list. This lasts until another day is selected, which
   * sets `shown` back to 20.
   */
  protected showAll(): void {
    this.shown.set(Infinity);
  }

  /**
   * The rows are plain objects, so a `Visit` is built to ask the entity's own rule. While no user
   * is known, 0 is passed as the user id.
   */
  protected canDelete(visit: ShownVisit): boolean {
    return new Visit(visit).canDelete(this.me.user()?.id ?? 0);
  }

  protected open({ uuid }: ShownVisit): void {
    void this.router.navigate(['/activities/visit-detail', uuid]);
  }

  /**
   * In the month a tap merely selects. In a week or day, a tap on a time without visits also
   * starts a new one; `time` has to be set first, because `addVisit` takes the start from it.
   */
  protected select({ time, events }: CalendarTime<ShownVisit>): void {
    this.time.set(time);
    if (this.mode() !== 'month' && !events.length) void this.addVisit();
  }

  /** Visits that stand too close in a week or day: the list of the day has room for all of them. */
  protected showList({ time }: CalendarTime<ShownVisit>): void {
    // Must come first: `selectedDay` is computed from `time`, and the next line reads it to bring
    // the calendar to that day.
    this.time.set(time);
    this.day.set(this.selectedDay());
    this.mode.set('month');
  }

  /**
   * `time` is what the user's clock shows, so it is converted back before it becomes the start of
   * the visit.
   */
  protected async addVisit(): Promise<void> {
    await this.newVisits.start({ start: fromWallTime(this.time()) });
  }

  /**
   * The steps depend on their order: without a yes nothing happens, and an error in one step keeps
   * the later ones from running, so the success message appears only when all of them went
   * through.
   */
  private async delete(visit: ShownVisit): Promise<void> {
    if (!(await this.confirm.askFor('visits.message.dialog.deleteVisit', { destructive: true }))) return;
    // The shown row is turned back into an entity, since the service deletes a `Visit`.
    await this.visitService.deleteP(new Visit(visit));
    await this.sending.send({ table: 'visits', uuid: visit.uuid }, 'with the synchronisation');
    // Awaited, so that the visits have been read again before the message appears.
    await this.visits.reload();
    this.utility.presentI18nToast({ key: 'visits.message.info.deletedSucceed' });
  }
}
