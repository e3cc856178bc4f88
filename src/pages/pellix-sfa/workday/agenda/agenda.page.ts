/*
 * Lets the user switch between the week and the month of his visits and plan a new one on the
 * chosen day. Mode and day are held by AgendaService, which this page shares with both views, so a
 * day chosen in one is the day of the other. The page also keeps the service's idea of today up to
 * date, on which it depends whether a visit can still be planned. The button is drawn only for
 * users with the right to plan, and it is disabled for a day that is over.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, untracked } from '@angular/core';
import { addOutline } from 'ionicons/icons';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { pageVisibility } from '../../../../shared/lists/page-visibility';
import { ResyncDataComponent } from '../../../../shared/lists/resync-data.component';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { currentDay } from '../../../../shared/ui/current-day';
import { PageComponent } from '../../../../shared/ui/page.component';
import { SegmentsComponent, type Segment } from '../../../../shared/ui/segments.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { SyncSection } from '../../../../sync/sync-section';
import { AdhocVisitModal } from '../adhoc-visit/adhoc-visit.modal';
import { AgendaMonthComponent } from './agenda-month.component';
import { AgendaWeekComponent } from './agenda-week.component';
import { AgendaService, type AgendaMode } from './agenda.service';

const MODES: Segment<AgendaMode>[] = [
  { value: 'week', label: 'agenda.week' },
  { value: 'month', label: 'agenda.month' },
];

/** The user's own visits, day by day or a month at a time. */
@Component({
  selector: 'app-agenda',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    AgendaMonthComponent,
    AgendaWeekComponent,
    PageComponent,
    ResyncDataComponent,
    SegmentsComponent,
  ],
  template: `<app-page title="agenda.label">
    <app-resync-data slot="actions" [syncType]="syncType" />
    <app-segments slot="top" [segments]="modes" [(value)]="agenda.mode" />
    @if (agenda.mode() === 'week') {
      <app-agenda-week />
    } @else {
      <app-agenda-month />
    }
    @if (plansVisits()) {
      <app-action-bar slot="footer">
        <app-action
          label="agenda.tabs.adhocVisit"
          [icon]="addIcon"
          [disabled]="agenda.isOver() || newVisit.running()"
          (tapped)="newVisit.start()"
        />
      </app-action-bar>
    }
  </app-page>`,
})
export class AgendaPage {
  private readonly me = inject(CurrentUser);
  private readonly pickers = inject(PickerService);
  protected readonly agenda = inject(AgendaService);

  protected readonly addIcon = addOutline;
  protected readonly modes = MODES;
  protected readonly syncType = SyncSection.VISITS;
  protected readonly plansVisits = computed(() => this.me.may(Permission.VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP));

  /**
   * The button is also disabled while this runs, so a second modal cannot be opened on top of the
   * first.
   */
  protected readonly newVisit = singleAction(async () => {
    // Midnight may have passed since the button was drawn. If the agenda was on today, it moves to
    // the new day first and the modal opens for that one.
    this.agenda.renewToday();
    // Asked again after the renewal, because a day that was chosen can have become a past one in
    // that moment.
    if (!this.agenda.isOver()) await this.pickers.open(AdhocVisitModal, { day: this.agenda.day() });
  }, 'agenda');

  constructor() {
    const today = currentDay();
    // today() is called only so that the effect runs again when the date changes. The renewal
    // itself reads the chosen day, and without untracked every choice of a day would run the
    // effect too.
    effect(() => {
      today();
      untracked(() => this.agenda.renewToday());
    });
    // Renews through the first callback as well, so that the date does not depend on the effect
    // alone; the second callback has nothing to do.
    pageVisibility(
      () => this.agenda.renewToday(),
      () => undefined,
    );
  }
}
