/*
 * Shows one visit plan with a week bar to choose the day, the visits of that day and a footer. The
 * plan comes from a live read by uuid, and nearly everything else is computed from it: its status
 * decides what may be edited, its dates give the period, and the period gives the first chosen
 * day. The week bar writes the chosen day back, and the visit list and footer follow it. Until a
 * plan is there, the list state is shown instead.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { swapVerticalOutline } from 'ionicons/icons';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { ASKED } from '../../../../services/approvals/approvables';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { planBadge } from '../../../../shared/ui/approval-tone';
import { currentDay } from '../../../../shared/ui/current-day';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { WeekBarComponent } from '../../../../shared/ui/week-bar.component';
import { dayInWeek, firstDay, planWeek } from './plan-days';
import { PlanFooterComponent } from './plan-footer.component';
import { PlanVisitsComponent } from './plan-visits.component';

/** The plan of a month, day by day. */
@Component({
  selector: 'app-visit-plan',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    IonButton,
    IonIcon,
    ListStateComponent,
    PageComponent,
    PlanFooterComponent,
    PlanVisitsComponent,
    TranslatePipe,
    WeekBarComponent,
  ],
  template: `<app-page title="visitPlanningTalu.visitPlan" [titleText]="name()" [badge]="badge()">
    @if (plan.value()) {
      <app-week-bar
        slot="top"
        [days]="week().days"
        [disabled]="week().disabled"
        [back]="week().back"
        [forward]="week().forward"
        [(day)]="day"
        (moved)="changeWeek($event)"
      />
    }
    @if (plan.value(); as plan) {
      <div class="about">
        <span>{{ 'visitPlanningTalu.plannedVisits' | translate }}: {{ visits.count() }}</span>
        @if (isDraft()) {
          <ion-button
            size="small"
            [fill]="isReordering() ? 'solid' : 'clear'"
            [attr.aria-label]="'visitPlanningTalu.reorder' | translate"
            [attr.aria-pressed]="isReordering()"
            (click)="isReordering.set(!isReordering())"
          >
            <ion-icon slot="icon-only" [icon]="icon" aria-hidden="true" />
          </ion-button>
        }
      </div>
      <app-plan-visits
        #visits
        [plan]="plan"
        [day]="day()!"
        [editable]="canChange()"
        [reordering]="canChange() && isReordering()"
      />
    } @else {
      <app-list-state
        [state]="plan.state()"
        [text]="plan.state() === 'empty' ? 'records.missing' : ''"
        (retry)="plan.reload()"
      />
    }
    @if (plan.value(); as plan) {
      <app-plan-footer
        slot="footer"
        [plan]="plan"
        [day]="day()!"
        [isDraft]="isDraft()"
        [editable]="canChange()"
        [isOver]="day()! < earliest()"
      />
    }
  </app-page>`,
  styles: `
    .about {
      display: flex;
      align-items: center;
      justify-content: space-between;
      min-height: 44px;
      margin: 0 4px 8px;
      color: var(--minor);
      font-size: 0.9375rem;
    }
  `,
})
export class VisitPlanPage {
  private readonly texts = inject(TranslateService);
  private readonly plans = inject(VisitPlanService);

  readonly uuid = input.required<string>();

  protected readonly icon = swapVerticalOutline;
  private readonly today = currentDay();
  /**
   * A deleted plan is not found, so the page then shows its missing text as for an unknown uuid.
   */
  protected readonly plan = liveRead({
    read: () => this.plans.findOneLocalP({ uuid: this.uuid(), deleted_at: null }),
    uuids: () => [this.uuid()],
  });
  /**
   * Undefined until the plan is read. A plan without a name gives the translated words alone, with
   * no trailing dash.
   */
  protected readonly name = computed(() => {
    const plan = this.plan.value();
    return plan && [this.texts.instant('visitPlanningTalu.visitPlan'), plan.name].filter(Boolean).join(' - ');
  });
  /**
   * While there is no plan, the badge is worked out from an empty status and no request.
   */
  protected readonly badge = computed(() =>
    planBadge(this.plan.value() ?? { approval_status_id: null, request_approval: 0 }),
  );
  /** A plan that the back end has not taken yet has no status. One that is only asked for can still be changed. */
  protected readonly isDraft = computed(
    () => (this.plan.value()?.approval_status_id ?? VisitPlanStatus.DRAFT) === VisitPlanStatus.DRAFT,
  );
  /**
   * Narrower than isDraft: a draft whose approval is asked for keeps its reorder button, but
   * neither editing nor reordering reaches the visit list.
   */
  protected readonly canChange = computed(() => this.isDraft() && this.plan.value()?.request_approval !== ASKED);
  /** Nobody plans into the past, but what was planned can be looked up. */
  protected readonly earliest = computed(() => (this.isDraft() ? this.today() : ''));
  protected readonly isReordering = signal(false);

  /**
   * Each new read of the plan may bring a new object. Comparing the two dates keeps the period
   * unchanged then; otherwise any stored change to the plan would set the chosen day back to the
   * first.
   */
  private readonly period = computed(
    () => {
      const { start_date, end_date } = this.plan.value() ?? {};
      return start_date && end_date ? { start_date, end_date } : undefined;
    },
    { equal: (a, b) => a?.start_date === b?.start_date && a?.end_date === b?.end_date },
  );
  /** What was chosen stays when a day ends. */
  protected readonly day = linkedSignal<{ start_date: string; end_date: string } | undefined, string | undefined>({
    source: this.period,
    // Reading today untracked leaves the period as the only trigger, so midnight does not move the
    // user to another day.
    computation: (period) => period && firstDay(period, untracked(this.today)),
  });
  /**
   * The template reads this only inside the check for a plan, and the assertions count on that
   * plan having both dates. When the plan is no draft, earliest is an empty string, which sorts
   * before every date, so no day comes out as over.
   */
  protected readonly week = computed(() => planWeek(this.period()!, this.day()!, this.earliest()));

  /**
   * Takes one week forward (1) or back (-1), with the same period and earliest day that week()
   * uses, so the bar and the chosen day agree.
   */
  protected changeWeek(by: 1 | -1): void {
    this.day.update((day) => dayInWeek(this.period()!, day!, by, this.earliest()));
  }
}
