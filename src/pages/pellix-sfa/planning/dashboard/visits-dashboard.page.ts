/*
 * Shows the visits of the month from the figures that `VisitDashboardService` keeps. The page
 * fetches nothing itself: it starts the service when it is created, and its button and the retry
 * ask for a refresh. Whose figures are shown is the choice kept in the service, or else the user's
 * own team. Counters, adherences and team bars are computed from these two, so another choice
 * needs no new fetch.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { syncOutline } from 'ionicons/icons';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { UserService } from '../../../../services/users/user.service';
import { CurrentUser } from '../../../../session/current-user';
import { liveRead } from '../../../../shared/lists/live-read';
import { LANGUAGE_TAG } from '../../../../shared/pipes/language-tag';
import { CardComponent } from '../../../../shared/ui/card.component';
import { everyMinute } from '../../../../shared/ui/current-day';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { FiguresComponent } from '../../../../shared/ui/figures.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { DashboardUsersComponent, ownTeam } from '../../../../shared/users/dashboard-users.component';
import { AdherenceComponent } from './adherence.component';
import { monthFigures } from './month-figures';
import { TeamBarsComponent } from './team-bars.component';
import { VisitDashboardService } from './visit-dashboard.service';

/** How the visits of the month stand, for a representative or a whole team. */
@Component({
  selector: 'app-visits-dashboard',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AdherenceComponent,
    CardComponent,
    DashboardUsersComponent,
    FactComponent,
    FiguresComponent,
    IonButton,
    IonIcon,
    IonSpinner,
    ListStateComponent,
    PageComponent,
    TeamBarsComponent,
    TranslatePipe,
  ],
  template: `<app-page title="visitPlanDashboard.label">
    <ion-button
      slot="actions"
      fill="clear"
      [attr.aria-label]="'lists.resync' | translate"
      [disabled]="dashboard.isRefreshing()"
      (click)="dashboard.refresh()"
    >
      <ion-icon slot="icon-only" [icon]="refreshIcon" aria-hidden="true" />
    </ion-button>
    <app-fact class="age" label="visitPlanDashboard.fetch.latestFetched" [value]="age()" />
    @if (team.value()?.type === 'team') {
      <app-dashboard-users [users]="users()" (usersChange)="dashboard.users.set($event ?? null)" />
    }
    <app-list-state
      text="visitPlanDashboard.messages.failed"
      [state]="dashboard.state()"
      (retry)="dashboard.refresh()"
    />
    @if (dashboard.stored() && users(); as users) {
      @let figures = this.figures();
      @if (!figures.hasPlan) {
        <p role="status">
          @if (isMe()) {
            {{ 'visitPlanDashboard.youHaveNoApprovedVPForThisMonth' | translate }}
          } @else {
            {{ users.user.fullname }} {{ 'visitPlanDashboard.noApprovedVPForThisMonth' | translate }}
          }
        </p>
      }
      <app-card><app-figures [figures]="figures.counters" /></app-card>
      <div class="adherences">
        <app-adherence
          title="visitPlanDashboard.adherenceEngagementStrategy"
          color="rgb(0 120 185)"
          [figures]="figures.engagement"
        />
        <app-adherence title="visitPlanDashboard.adherenceVisitPlan" color="#019a58" [figures]="figures.visitPlan" />
      </div>
      @if (users.type === 'team') {
        <app-team-bars [figures]="dashboard.stored()?.dashboardData ?? []" [userIds]="users.userIds" />
      }
    }
    @if (dashboard.isRefreshing()) {
      <div class="fetching" role="status">
        <ion-spinner aria-hidden="true" />{{ 'visitPlanDashboard.messages.downloadingDashBoardData' | translate }}
      </div>
    }
  </app-page>`,
  styles: `
    .age {
      margin: 0 4px 8px;
    }
    p {
      margin: 0 4px 16px;
      color: var(--wait);
      font-weight: 600;
    }
    .adherences {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 340px), 1fr));
      gap: 0 16px;
    }
    /* The figures can be used meanwhile, also those below it. */
    .fetching {
      position: sticky;
      bottom: 16px;
      display: flex;
      align-items: center;
      gap: 14px;
      max-width: 360px;
      margin: 16px auto 0;
      padding: 14px 18px;
      border-radius: var(--radius);
      background: var(--card);
      box-shadow: 0 8px 32px rgb(16 32 48 / 22%);
      font-size: 0.875rem;
      pointer-events: none;
      animation: appear 0.15s 0.2s both;
    }
    ion-spinner {
      flex: none;
    }
    @keyframes appear {
      from {
        opacity: 0;
      }
    }
  `,
})
export class VisitsDashboardPage {
  private readonly language = inject(LANGUAGE_TAG);
  private readonly me = inject(CurrentUser).user;
  private readonly userService = inject(UserService);
  /**
   * Lives in the root injector, so figures and chosen users outlast the page. While a refresh runs
   * the button is disabled, but the figures stay on the screen.
   */
  protected readonly dashboard = inject(VisitDashboardService);

  protected readonly refreshIcon = syncOutline;
  /** His colleagues may arrive after the user. */
  protected readonly team = liveRead({
    // Gives undefined as long as no user is known, and the page then shows neither the choice of
    // users nor figures.
    read: async () => {
      const user = this.me();
      return user ? ownTeam(this.userService, user) : undefined;
    },
    tables: ['users'],
  });
  /**
   * A choice goes before the own team, and a choice that is cleared is stored as null, which leads
   * back to the team. The template asks `team`, not `users`, whether to offer the choice:
   * otherwise a manager who picked one person could not get back to the others.
   */
  protected readonly users = computed(() => this.dashboard.users() ?? this.team.value());
  /**
   * Decides between "you have no plan" and the same sentence with a name. For a team it is false,
   * even when the user heads it. The type is compared first, so two ids that are both undefined do
   * not count as a match.
   */
  protected readonly isMe = computed(() => this.users()?.type === 'user' && this.users()?.user.id === this.me()?.id);
  /**
   * Empty lists stand in until figures and users are there; the template shows the result just
   * when both are. Without a plan the counters and adherences are still drawn, below a note.
   */
  protected readonly figures = computed(() =>
    monthFigures(this.dashboard.stored()?.dashboardData ?? [], this.users()?.userIds ?? []),
  );

  /**
   * Serves as a beat for `age`, which does not use its value.
   */
  private readonly minute = everyMinute(() => DateTimeHelper.utcSqlDateTimeString());
  /**
   * The time of the last fetch as seen from now. The text grows old without the figures changing,
   * and it depends on the language, so both signals are read just to have it computed again. They
   * are read first, before anything can end the expression early. Before the first fetch there is
   * no time, and the value stays undefined.
   */
  protected readonly age = computed(() => {
    this.minute();
    this.language();
    const utcDateTimeString = this.dashboard.stored()?.lastFetched;
    return utcDateTimeString && DateTimeHelper.relativeFromNow({ utcDateTimeString });
  });

  /**
   * Not awaited: the page is drawn at once and follows the signals of the service. `open` does its
   * work at the first call after a start of the app. When the page is created again later, the
   * kept figures are there immediately, and newer ones come with the button.
   */
  constructor() {
    void this.dashboard.open();
  }
}
