import { ChangeDetectionStrategy, Component, computed, inject, Injector, linkedSignal } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { ViewDidEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { calendarOutline, cartOutline } from 'ionicons/icons';
import { AppName } from '../../core/app-state.service';
import { SplashScreen } from '../../platform/splash-screen';
import { CurrentUser } from '../../session/current-user';
import { Permission } from '../../session/permission';
import { SetAsideDirective } from '../../shared/lists/set-aside.directive';
import { dayInWords } from '../../shared/pipes/day-in-words';
import { LANGUAGE_TAG } from '../../shared/pipes/language-tag';
import { formatWallTime } from '../../shared/pipes/wall-time';
import { ActionBarComponent } from '../../shared/ui/action-bar.component';
import { ActionComponent } from '../../shared/ui/action.component';
import { currentDay } from '../../shared/ui/current-day';
import { jobRunning } from '../../shared/ui/job-running';
import { ListStateComponent } from '../../shared/ui/list-state.component';
import { PageComponent } from '../../shared/ui/page.component';
import { singleAction } from '../../shared/ui/single-action';
import { AgendaTodayComponent } from './agenda-today.component';
import { CampaignActivitiesComponent } from './campaign-activities.component';
import { NewVersionComponent } from './new-version.component';
import { VisitsOverviewComponent } from './visits-overview.component';

/** Where everybody begins: what is on today. Each section loads its code when it is drawn. */
@Component({
  selector: 'app-page-dashboard',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    AgendaTodayComponent,
    CampaignActivitiesComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    NewVersionComponent,
    PageComponent,
    RouterLink,
    SetAsideDirective,
    TranslatePipe,
    VisitsOverviewComponent,
  ],
  template: `<app-page [untitled]="!isSfa()" [titleText]="('dashboard.home' | translate) + ': ' + date()">
    @if (isSfa()) {
      <ion-button
        slot="actions"
        fill="clear"
        size="small"
        routerLink="/sfa-talu/agenda"
        [attr.aria-label]="'dashboard.navigation.agenda' | translate"
      >
        <ion-icon slot="icon-only" [icon]="icons.calendar" aria-hidden="true" />
      </ion-button>
    }
    @defer (on immediate) {
      <app-new-version />
    }
    @if (isSfa()) {
      @defer (on immediate) {
        <app-agenda-today [day]="today()" />
      }
    } @else if (seesVisits() || seesCampaigns()) {
      @if (job()) {
        <p class="updating" role="status">{{ 'dashboard.updating' | translate }}</p>
      }
      @if (wasIdle()) {
        <div [appSetAside]="!!job()">
          @if (seesVisits()) {
            @defer (on immediate) {
              <app-visits-overview [day]="today()" />
            }
          }
          @if (seesCampaigns()) {
            @defer (on immediate) {
              <app-campaign-activities />
            }
          }
        </div>
      }
    } @else {
      <app-list-state state="empty" text="dashboard.empty" />
    }
    @if (isSfa()) {
      <app-action-bar slot="footer">
        <app-action label="dashboard.navigation.agenda" link="/sfa-talu/agenda" [icon]="icons.calendar" />
        @if (takesOrders()) {
          <app-action
            label="dashboard.navigation.createOrder"
            [icon]="icons.cart"
            [disabled]="newOrder.running()"
            (tapped)="newOrder.start()"
          />
        }
      </app-action-bar>
    }
  </app-page>`,
  styleUrl: './dashboard.page.scss',
})
export class DashboardPage implements ViewDidEnter {
  private readonly injector = inject(Injector);
  private readonly language = inject(LANGUAGE_TAG);
  private readonly me = inject(CurrentUser);
  private readonly splashScreen = inject(SplashScreen);

  protected readonly icons = { calendar: calendarOutline, cart: cartOutline };
  protected readonly today = currentDay();
  protected readonly date = computed(() =>
    this.language() === 'en' ? formatWallTime(this.today(), 'MMMMDo') : dayInWords(this.today(), this.language()),
  );
  protected readonly isSfa = computed(() => this.me.edition() === AppName.SFA);

  /** While it runs the sections would show half of the data, and read it again and again. */
  protected readonly job = jobRunning();
  /** Once no job runs the sections are drawn. Later jobs only hide them, so that they keep their state. */
  protected readonly wasIdle = linkedSignal<unknown, boolean>({
    source: this.job,
    computation: (job, before) => !job || !!before?.value,
  });
  protected readonly seesVisits = computed(() =>
    this.me.may(Permission.VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP, Permission.VISIT_PLAN_APPROVAL_PELLIX_SFA_APP),
  );
  protected readonly seesCampaigns = computed(() =>
    this.me.may(Permission.READ_ACTIVE_CAMPAIGNS_AND_ACTIVITIES_DASHBOARD_WIDGETS),
  );
  protected readonly takesOrders = computed(
    () =>
      this.me.may(Permission.ORDERING_PELLIX_SFA_APP) &&
      !this.me.may(Permission.HIDE_CREATE_ORDER_BUTTON_PELLIX_SFA_APP),
  );

  protected readonly newOrder = singleAction(async () => {
    const { CreateOrderService } = await import('./create-order.service');
    await this.injector.get(CreateOrderService).start();
  }, 'dashboard');

  /** The start of the app ends here: the splash screen has covered it until now. */
  ionViewDidEnter(): void {
    void this.splashScreen.hide();
  }
}
