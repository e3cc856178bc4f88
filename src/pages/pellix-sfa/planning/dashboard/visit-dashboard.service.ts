import { computed, inject, Injectable, signal } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { LoggerService } from '../../../../core/logger.service';
import { UtilityService } from '../../../../core/utility.service';
import { KeyValueStore } from '../../../../platform/key-value-store';
import { VisitPlanService, type VisitDashboardFigures } from '../../../../services/visits/visit-plan.service';
import { AuthService } from '../../../../session/auth.service';
import type { ListState } from '../../../../shared/ui/list-state.component';
import type { DashboardUsers } from '../../../../shared/users/dashboard-filter.modal';

/** The figures as the back end gave them, and when: UTC. */
export interface StoredFigures {
  dashboardData: VisitDashboardFigures[];
  lastFetched: string;
}

/** In hours: older figures are renewed when the dashboard is first opened. */
const FRESH = 2;
const FAILED = 'visitPlanDashboard.messages.failed';

/** The figures of the month, kept on the device, and whose of them are shown. Whoever comes back finds both. */
@Injectable({ providedIn: 'root' })
export class VisitDashboardService {
  private readonly auth = inject(AuthService);
  private readonly logger = inject(LoggerService);
  private readonly plans = inject(VisitPlanService);
  private readonly storage = inject(KeyValueStore);
  private readonly utility = inject(UtilityService);
  private readonly kept = signal<StoredFigures | null>(null);
  private readonly fetching = signal(false);
  private readonly failed = signal(false);
  private opened = false;

  readonly stored = this.kept.asReadonly();
  readonly isRefreshing = this.fetching.asReadonly();
  /** Without figures there is nothing to count: a 0 would say that nobody was visited. */
  readonly state = computed<ListState>(() => (this.kept() ? 'ready' : this.failed() ? 'failed' : 'loading'));
  /** Nobody was chosen yet. */
  readonly users = signal<DashboardUsers | null>(null);

  /** Old figures are shown until there are new ones, and as long as there are none. */
  async open(): Promise<void> {
    if (this.opened) return;
    this.opened = true;
    const stored = await this.storage.get<StoredFigures>(this.key).catch(() => null);
    if (stored) this.kept.set(stored);
    if (stored && DateTimeHelper.hoursDifferenceFromNow({ utcDateTimeString: stored.lastFetched }) <= FRESH) return;
    // With old figures and their time on the screen, nobody has to be told that there are no newer ones.
    await this.refresh({ isQuiet: !!stored });
  }

  /** Never fails: the user is told. */
  async refresh({ isQuiet = false } = {}): Promise<void> {
    if (this.fetching()) return;
    this.fetching.set(true);
    this.failed.set(false);
    try {
      const dashboardData = await this.plans.getDashboardData();
      const stored = { dashboardData, lastFetched: DateTimeHelper.utcSqlDateTimeString() };
      this.kept.set(stored);
      await this.storage.set(this.key, stored);
      this.utility.endNotices([FAILED]);
    } catch (error) {
      this.failed.set(true);
      void this.logger.warn('The visit dashboard got no figures.', {
        section: 'visit-dashboard',
        error: String(error),
      });
      if (!isQuiet) this.utility.presentI18nToast({ key: FAILED, color: 'danger' });
    } finally {
      this.fetching.set(false);
    }
  }

  private get key(): string {
    return `${this.auth.loggedUser()?.username}.visit-dashboard.data`;
  }
}
