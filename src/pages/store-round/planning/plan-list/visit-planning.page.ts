/*
 * Lists visit plans with a filter, an order and a search by name, and lets a user create, open and
 * delete them. The filter and the order are signals that the query of the list reads, so a dialog
 * only has to set one of them. The permission to plan decides about adding and deleting. The
 * permission to approve adds the owner as a column and takes drafts out of the query.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { swapVerticalOutline } from 'ionicons/icons';
import { VisitPlanStatus, type VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { NOT_DELETED, type WhereOrderBy } from '../../../../database/where-query';
import { VISIT_PLAN } from '../../../../services/approvals/approvables';
import { ApprovalRequests } from '../../../../services/approvals/approval-requests.service';
import { OWNER } from '../../../../services/visits/visit-joins';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import type { ListColumn } from '../../../../shared/lists/list-column';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { ChoiceService } from '../../../../shared/ui/choice.service';
import { FilterActionComponent } from '../../../../shared/ui/filter-action.component';
import { PLAN_NAME, PLAN_OWNER, PLAN_STATUS } from '../plan-columns';
import { deletionOf, PlanningListComponent } from '../planning-list.component';
import { NewPlanModal } from './new-plan.modal';
import { currentPlans, choicesIn, planRules } from './plan-filter';
import { PlanFilterModal } from './plan-filter.modal';

/**
 * The first entry is the order in which the page opens.
 */
const ORDERS: { text: string; value: WhereOrderBy }[] = [
  { text: 'common.filters.name_a_z', value: { sort: 'name', order: 'ASC' } },
  { text: 'common.filters.name_z_a', value: { sort: 'name', order: 'DESC' } },
  { text: 'common.filters.startDate_first_last', value: { sort: 'start_date', order: 'ASC' } },
  { text: 'common.filters.startDate_last_first', value: { sort: 'start_date', order: 'DESC' } },
  { text: 'common.filters.endDate_first_last', value: { sort: 'end_date', order: 'ASC' } },
  { text: 'common.filters.endDate_last_first', value: { sort: 'end_date', order: 'DESC' } },
];

/** The plans of store visits: those of a representative, or those that a manager has to do with. */
@Component({
  selector: 'page-visit-planning',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ActionComponent, FilterActionComponent, PlanningListComponent],
  template: `<app-planning-list
    title="visitPlanning.label"
    empty="visitPlanning.message.info.noVisitPlans"
    add="visitPlanning.new"
    [plans]="plans()"
    [mayRead]="plans() || approves()"
    [list]="list"
    [columns]="columns()"
    [actions]="plans() ? [deletion] : []"
    [open]="open"
    (added)="create()"
  >
    <app-filter-action [inForce]="inForce()" (tapped)="filterPlans()" />
    <app-action label="common.sortBy" [icon]="icons.swapVerticalOutline" (tapped)="sortPlans()" />
  </app-planning-list>`,
})
export class VisitPlanningPage {
  private readonly choices = inject(ChoiceService);
  private readonly me = inject(CurrentUser);
  private readonly pickers = inject(PickerService);
  private readonly requests = inject(ApprovalRequests);
  private readonly router = inject(Router);
  private readonly visitPlans = inject(VisitPlanService);

  /**
   * Worked out once, so its day stays that of opening the page. It is both the first value of the
   * filter and what inForce compares with, which is why a fresh page names no choice.
   */
  private readonly start = currentPlans();
  private readonly filter = signal(this.start);
  private readonly order = signal(ORDERS[0].value);

  protected readonly icons = { swapVerticalOutline };
  protected readonly inForce = computed(() => choicesIn(this.filter(), this.start));
  protected readonly plans = computed(() => this.me.may(Permission.VISIT_PLANNING_QUORVANE_APP));
  protected readonly approves = computed(() => this.me.may(Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP));
  protected readonly list = pagedList({
    service: this.visitPlans,
    // Reads the filter, the permission and the order at the time of the call. For an approver with
    // an untouched filter the rules are: not deleted, ending from the opening day on, and not a
    // draft.
    where: () => ({
      condition: 'AND',
      rules: [NOT_DELETED, ...planRules(this.filter(), this.approves())],
      orderBy: this.order(),
    }),
    relations: [OWNER],
    searchColumns: ['name'],
  });
  protected readonly columns = computed((): ListColumn<VisitPlan>[] => [
    PLAN_NAME,
    ...(this.approves() ? [PLAN_OWNER] : []),
    {
      label: 'visitPlanning.startEnd',
      width: 3,
      // A missing date leaves its side blank, so the dash still tells a start from an end.
      value: ({ start_date, end_date }) => `${start_date ?? ''} – ${end_date ?? ''}`,
      phone: 'detail',
    },
    PLAN_STATUS,
  ]);
  protected readonly deletion = deletionOf<VisitPlan>(this.visitPlans, {
    question: 'visitPlanning.message.dialog.deletePlan',
    deleted: 'visitPlanning.message.dialog.deletePlan.success',
    // Judges the row as it was listed. Any request_approval other than 0 or none withdraws the
    // action, even though the status is still that of a draft.
    isOffered: ({ approval_status_id, request_approval }) =>
      approval_status_id === VisitPlanStatus.DRAFT && !request_approval,
    // Runs after the confirmation and passes the uuid instead of the row, because the listed row
    // may be older than the stored plan by then.
    mayDelete: ({ uuid }) => this.requests.mayChange(VISIT_PLAN, uuid, null),
  });

  /**
   * An arrow function, because it is handed to the list as a value and still needs the router of
   * this page.
   */
  protected readonly open = ({ uuid }: VisitPlan) =>
    this.router.navigate(['/sfa/visit-planning/visit-plan-detail', uuid]);

  protected async create(): Promise<void> {
    // Closing the dialog without a plan leaves the user on the list; a new plan is opened at once.
    const plan = await this.pickers.open(NewPlanModal);
    if (plan) await this.open(plan);
  }

  protected async filterPlans(): Promise<void> {
    // The dialog starts from the filter in force, and its result replaces that as a whole.
    const filter = await this.pickers.open(PlanFilterModal, { filter: this.filter() });
    if (filter) this.filter.set(filter);
  }

  protected async sortPlans(): Promise<void> {
    // Without an answer the empty list leaves chosen undefined, and the order stays as it was.
    const [chosen] = (await this.choices.choose(ORDERS, { title: 'common.sortBy', selection: [this.order()] })) ?? [];
    if (chosen) this.order.set(chosen as WhereOrderBy);
  }
}
