import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { VisitLists } from '../../services/visits/visit-lists.service';
import { liveRead } from '../../shared/lists/live-read';
import { LANGUAGE_TAG } from '../../shared/pipes/language-tag';
import { CardComponent } from '../../shared/ui/card.component';
import { DoughnutComponent } from '../../shared/ui/doughnut.component';
import { FieldComponent } from '../../shared/ui/field.component';
import { ListStateComponent } from '../../shared/ui/list-state.component';
import { periodOf, plannedFor, visitFigures } from './visit-figures';

/** How far the visits of the team are: today, this week and this month. */
@Component({
  selector: 'app-visits-overview',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, DoughnutComponent, FieldComponent, ListStateComponent, TranslatePipe],
  template: `<app-card title="dashboard.widgets.visitsOverview.title">
    @if (visits.value(); as visits) {
      <div class="overview">
        <div class="today">
          <app-doughnut
            color="var(--achieved)"
            [percent]="percent()"
            [rest]="visits.day.totalAmount ? 'var(--left)' : null"
          />
          <div>
            <p>{{ texts + 'target' | translate }}: {{ visits.day.totalAmount }}</p>
            <p>{{ texts + 'visited' | translate }}: {{ visits.day.complete }}</p>
            <small class="achieved">{{ texts + 'visitsAchieved' | translate }}</small>
            <small class="left">{{ texts + 'visitsLeft' | translate }}</small>
          </div>
        </div>
        <div class="periods">
          <app-field [label]="texts + 'visitedWeek'" [value]="visits.week.complete" />
          <app-field [label]="texts + 'visitedMonth'" [value]="visits.month.complete" />
          <app-field [label]="texts + 'targetWeek'" [value]="visits.week.totalAmount" />
          <app-field [label]="texts + 'targetMonth'" [value]="visits.month.totalAmount" />
        </div>
      </div>
    } @else {
      <app-list-state [state]="visits.state()" (retry)="visits.reload()" />
    }
  </app-card>`,
  styles: `
    :host {
      --achieved: rgb(54 162 235 / 60%);
      --left: rgb(255 74 82 / 60%);
    }
    .overview {
      display: flex;
      flex-wrap: wrap;
      gap: 20px 48px;
      align-items: center;
    }
    .today {
      display: flex;
      gap: 24px;
      align-items: center;
    }
    .periods {
      display: grid;
      flex: 1 1 260px;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: 16px 24px;
    }
    p {
      margin: 0 0 4px;
      font-weight: 600;
    }
    small {
      display: flex;
      gap: 8px;
      align-items: center;
      margin-top: 6px;
      color: var(--minor);
      font-size: 0.8125rem;
    }
    small::before {
      flex: none;
      width: 12px;
      height: 12px;
      border-radius: 3px;
      background: var(--achieved);
      content: '';
    }
    .left::before {
      background: var(--left);
    }
  `,
})
export class VisitsOverviewComponent {
  private readonly language = inject(LANGUAGE_TAG);
  private readonly service = inject(VisitLists);

  readonly day = input.required<string>();

  protected readonly texts = 'dashboard.widgets.visitsOverview.';
  protected readonly visits = liveRead({
    read: async () => {
      const day = this.day();
      this.language();
      const read = (unit: 'week' | 'month') => this.service.getVisitSchedule(...periodOf(day, unit));
      const [week, month] = await Promise.all([read('week'), read('month')]);
      return { day: visitFigures(plannedFor(day, week)), week: visitFigures(week), month: visitFigures(month) };
    },
    tables: ['visits', 'calendar_events'],
  });
  protected readonly percent = computed(() => {
    const { complete = 0, totalAmount = 0 } = this.visits.value()?.day ?? {};
    return totalAmount ? Math.round((100 * complete) / totalAmount) : 0;
  });
}
