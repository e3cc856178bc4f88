import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { syncOutline } from 'ionicons/icons';
import { AppStateService } from '../../../../core/app-state.service';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { DirectOrderProductService } from '../../../../services/orders/direct-order-product.service';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { OrderFiguresService } from '../../../../services/orders/order-figures.service';
import { UserService } from '../../../../services/users/user.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { liveRead } from '../../../../shared/lists/live-read';
import { MoneyPipe } from '../../../../shared/pipes/money.pipe';
import { CardComponent } from '../../../../shared/ui/card.component';
import { DoughnutComponent } from '../../../../shared/ui/doughnut.component';
import { FiguresComponent } from '../../../../shared/ui/figures.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { SegmentsComponent } from '../../../../shared/ui/segments.component';
import { singleAction } from '../../../../shared/ui/single-action';
import type { DashboardUsers } from '../../../../shared/users/dashboard-filter.modal';
import { DashboardUsersComponent, ownTeam } from '../../../../shared/users/dashboard-users.component';
import { DashboardChoice } from './dashboard-choice.service';
import { SegmentFiguresComponent } from './segment-figures.component';

const PERIODS = (['mtd', 'daily'] as const).map((value) => ({ value, label: `orderDashboard.filter.${value}` }));

/** What a representative or a team has sold, this month or today. */
@Component({
  selector: 'order-dashboard',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    DashboardUsersComponent,
    DoughnutComponent,
    FiguresComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    MoneyPipe,
    PageComponent,
    SegmentFiguresComponent,
    SegmentsComponent,
    TranslatePipe,
  ],
  templateUrl: './order-dashboard.page.html',
  styleUrl: './order-dashboard.page.scss',
})
export class OrderDashboardPage {
  private readonly lines = inject(DirectOrderProductService);
  private readonly me = inject(CurrentUser);
  private readonly orderFigures = inject(OrderFiguresService);
  private readonly orders = inject(DirectOrderService);
  private readonly userService = inject(UserService);

  protected readonly PERIODS = PERIODS;
  protected readonly refreshIcon = syncOutline;
  protected readonly isOnline = toSignal(inject(AppStateService).hasInternetConnection$);
  protected readonly choice = inject(DashboardChoice);

  /** The user with everybody under him. His colleagues may arrive after him. */
  private readonly team = liveRead({ read: () => this.readTeam(), tables: ['users'] });
  protected readonly isManager = computed(() => this.team.value()?.type === 'team');
  protected readonly users = computed(() => this.choice.users() ?? this.team.value());

  protected readonly figures = liveRead({
    read: async () => {
      const user = this.me.user();
      const users = this.users();
      const today = DateTimeHelper.utcSqlDateString();
      const first = this.choice.period() === 'daily' ? today : `${today.slice(0, 7)}-01`;
      const withSegments = this.me.may(Permission.ORDERING_DASHBOARD_PRODUCT_SEGMENT_VALUE_PELLIX_SFA_APP);
      if (!user || !users) return undefined;
      const period = { from: `${first} 00:00:00`, to: `${today} 23:59:59` };
      return this.orderFigures.read({ user, userIds: users.userIds, ...period, withSegments });
    },
    tables: ['direct_orders', 'direct_order_products', 'accounts', 'assortment_plans', 'products'],
  });

  /** Without a network the figures stay. */
  protected readonly refresh = singleAction(async () => {
    const read = this.orders.synchronizeOneWayP().then(() => this.lines.synchronizeOneWayP());
    await read.catch(() => undefined);
  }, 'order-dashboard');

  private async readTeam(): Promise<DashboardUsers | undefined> {
    const user = this.me.user();
    return user ? ownTeam(this.userService, user) : undefined;
  }
}
