/*
 * Lists the plans of those who report to the user, one status at a time, and opens the review of a
 * tapped one. The query draws on the user, the chosen status and the chosen report; the status in
 * turn depends on the tabs, and these on a permission. Owners are joined from the users table as
 * sales_rep, which is how a plan is matched to its manager.
 */
import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { dayjs } from '../../../../core/time-zone';
import type { User } from '../../../../database/entities/users/user';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { NOT_DELETED, where } from '../../../../database/where-query';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { FilterActionComponent } from '../../../../shared/ui/filter-action.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { SegmentsComponent, type Segment } from '../../../../shared/ui/segments.component';
import { PlanCardComponent } from '../plan-card.component';
import { engagement } from '../plan-figures.component';
import { PlanReviewModal, type TeamPlan } from './plan-review.modal';
import { ReportFilterModal } from './report-filter.modal';

const { APPROVED, IN_APPROVAL, REJECTED } = VisitPlanStatus;

/** Plans that end longer ago or later than this are of no interest. */
const MONTHS = 3;

/** What those who report to the user have planned, and what waits for his decision. */
@Component({
  selector: 'app-my-team-visit-plans',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    FactComponent,
    FilterActionComponent,
    PagedListComponent,
    PageComponent,
    PlanCardComponent,
    RowComponent,
    RowDirective,
    SegmentsComponent,
  ],
  template: `<app-page title="visitPlanListTeam.title">
    <app-segments slot="top" [segments]="tabs()" [(value)]="status" />
    <app-paged-list cards empty="visitPlanListTeam.empty" [list]="list" [searchable]="false">
      <app-row *appRow="let plan of list" (tapped)="review(plan)">
        <app-plan-card [plan]="plan" [name]="plan.sales_rep_fullname">
          <span>{{ plan.name }}</span>
          <app-fact label="visitPlanListTeam.plannedVsEStrategy" [value]="engagement(plan)" />
        </app-plan-card>
      </app-row>
    </app-paged-list>
    <app-action-bar slot="footer">
      <app-filter-action label="visitPlanListTeam.filters" [inForce]="inForce()" (tapped)="openFilters()" />
    </app-action-bar>
  </app-page>`,
})
export class TeamVisitPlansPage {
  private readonly me = inject(CurrentUser);
  private readonly pickers = inject(PickerService);

  /**
   * A template reaches only members of its class, so the imported function is made one.
   */
  protected readonly engagement = engagement;

  private readonly mayDecide = computed(() => this.me.may(Permission.VISIT_PLAN_APPROVAL_PELLIX_SFA_APP));
  /**
   * Without the permission only approved plans can be seen. With it the pending ones stand first,
   * and as the first tab is the one chosen at the start, the page opens on what waits for a
   * decision.
   */
  protected readonly tabs = computed((): Segment<VisitPlanStatus>[] => {
    const approved = { value: APPROVED, label: 'visitPlanListTeam.approved' };
    if (!this.mayDecide()) return [approved];
    return [
      { value: IN_APPROVAL, label: 'visitPlanListTeam.pending' },
      approved,
      { value: REJECTED, label: 'visitPlanListTeam.rejected' },
    ];
  });
  /**
   * Can be set by the user, but falls back to the first tab whenever the tabs change. If the
   * permission goes while the rejected plans are shown, the status becomes APPROVED instead of one
   * that has no tab any more.
   */
  protected readonly status = linkedSignal(() => this.tabs()[0].value);
  /** Whose plans are shown; nobody means all. */
  protected readonly report = signal<User | undefined>(undefined);
  /**
   * A list of one name or none: a missing report or name becomes an empty array, which flat
   * dissolves, so [[]] turns into [].
   */
  protected readonly inForce = computed(() => [this.report()?.fullname ?? []].flat());

  protected readonly list = pagedList<TeamPlan>({
    service: inject(VisitPlanService),
    // The user's own plans are left out even if he is entered as his own manager. A chosen report
    // narrows the rule about the manager and does not replace it, so somebody who no longer
    // reports to the user yields no plans.
    where: () => {
      const me = this.me.user()?.id;
      const report = this.report();
      // The local day is read as UTC, so that adding months and formatting cannot shift it. On 15
      // June a plan must end from 15 March up to, but not including, 15 September: one that ends
      // on 31 August is listed, one that ends on 30 September is not.
      const today = dayjs.utc(DateTimeHelper.localSqlDateString());
      return {
        condition: 'AND',
        rules: [
          NOT_DELETED,
          where('owner_id', '!=', me),
          where('sales_rep.manager_id', '=', me),
          where('end_date', '>=', today.subtract(MONTHS, 'month').format('YYYY-MM-DD')),
          where('end_date', '<', today.add(MONTHS, 'month').format('YYYY-MM-DD')),
          where('approval_status_id', '=', this.status()),
          ...(report ? [where('owner_id', '=', report.id)] : []),
        ],
        orderBy: { sort: 'year, month' },
      };
    },
    relations: [{ table: 'users', alias: 'sales_rep', property: 'id', joinProperty: 'owner_id' }],
    tables: ['users'],
  });

  /**
   * Nothing is done with the result, as the modal itself sends what was decided.
   */
  protected review(plan: TeamPlan): void {
    void this.pickers.open(PlanReviewModal, { plan });
  }

  protected async openFilters(): Promise<void> {
    const chosen = await this.pickers.open(ReportFilterModal, { chosen: this.report() });
    // An empty list is truthy and has no first entry, so it sets undefined and shows all again.
    // When the modal closes without a list, the former filter stays.
    if (chosen) this.report.set(chosen[0]);
  }
}
