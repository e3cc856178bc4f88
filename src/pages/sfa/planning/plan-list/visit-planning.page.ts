/*
 * Lists visit plans page by page, and lets the user filter, sort, open, create and delete them.
 * Two permissions shape the page: planning brings the create buttons and the row actions,
 * approving brings the owner column and hides drafts, and without either there is no list. The
 * filter and order signals feed the query of the list, so the modal and the choice dialog have
 * nothing to do but set them. Deleting runs from the row action through singleAction to delete,
 * which asks, stores and then sends.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, funnelOutline, swapVerticalOutline, trashOutline } from 'ionicons/icons';
import { UtilityService } from '../../../../core/utility.service';
import { VisitPlanStatus, type VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { NOT_DELETED, type WhereOrderBy } from '../../../../database/where-query';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { OWNER } from '../../../../services/visits/visit-joins';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import type { ListColumn, RowAction } from '../../../../shared/lists/list-column';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { ChoiceService } from '../../../../shared/ui/choice.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { PageComponent } from '../../../../shared/ui/page.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { PLAN_NAME, PLAN_OWNER, PLAN_STATUS } from '../plan-columns';
import { NewPlanModal } from './new-plan.modal';
import { currentPlans, planRules } from './plan-filter';
import { PlanFilterModal } from './plan-filter.modal';

/**
 * The first entry is also the order with which the page starts, so moving another one to the top
 * changes that too.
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
  imports: [ActionBarComponent, ActionComponent, IonButton, IonIcon, PagedListComponent, PageComponent, TranslatePipe],
  template: `<app-page title="visitPlanning.label" [count]="list.total()">
    @if (plans()) {
      <ion-button
        slot="actions"
        size="small"
        fill="outline"
        [attr.aria-label]="'visitPlanning.new' | translate"
        (click)="create()"
      >
        <ion-icon slot="icon-only" [icon]="icons.addOutline" aria-hidden="true" />
      </ion-button>
    }
    @if (plans() || approves()) {
      <app-paged-list
        empty="visitPlanning.message.info.noVisitPlans"
        [list]="list"
        [columns]="columns()"
        [actions]="plans() ? actions : []"
        [open]="open"
      >
        @if (plans()) {
          <ion-button slot="first-step" fill="outline" (click)="create()">
            {{ 'visitPlanning.new' | translate }}
          </ion-button>
        }
      </app-paged-list>
    }
    <app-action-bar slot="footer">
      <app-action label="common.filters.label" [icon]="icons.funnelOutline" (tapped)="filterPlans()" />
      <app-action label="common.sortBy" [icon]="icons.swapVerticalOutline" (tapped)="sortPlans()" />
    </app-action-bar>
  </app-page>`,
})
export class VisitPlanningPage {
  private readonly choices = inject(ChoiceService);
  private readonly confirm = inject(ConfirmService);
  private readonly me = inject(CurrentUser);
  private readonly pickers = inject(PickerService);
  private readonly router = inject(Router);
  private readonly sending = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);
  private readonly visitPlans = inject(VisitPlanService);

  /**
   * Worked out once, when the page is made: the limits do not move along with the clock while the
   * page stays open.
   */
  private readonly filter = signal(currentPlans());
  private readonly order = signal(ORDERS[0].value);

  protected readonly icons = { addOutline, funnelOutline, swapVerticalOutline };
  /**
   * This and approves are separate permissions, and a user may have both. He then sees the create
   * button and the delete action next to the owner column, but no drafts, since planRules looks at
   * approves alone.
   */
  protected readonly plans = computed(() => this.me.may(Permission.VISIT_PLANNING_QUORVANE_APP));
  protected readonly approves = computed(() => this.me.may(Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP));
  /**
   * The query is a function that reads the signals, so that it is built from the filter, order and
   * permission of that moment.
   */
  protected readonly list = pagedList({
    service: this.visitPlans,
    // The rules must all hold. A manager with the starting filter gets four: not deleted, the two
    // limits on end_date, and a status other than draft. If he picks draft as the one status in
    // the filter, the last rule contradicts it and no plan is left.
    where: () => ({
      condition: 'AND',
      rules: [NOT_DELETED, ...planRules(this.filter(), this.approves())],
      orderBy: this.order(),
    }),
    relations: [OWNER],
    searchColumns: ['name'],
  });
  /**
   * The owner has a column for those who approve, as they see plans of others.
   */
  protected readonly columns = computed((): ListColumn<VisitPlan>[] => [
    PLAN_NAME,
    ...(this.approves() ? [PLAN_OWNER] : []),
    {
      label: 'visitPlanning.startEnd',
      width: 3,
      // A missing date leaves its side of the dash blank instead of printing null.
      value: ({ start_date, end_date }) => `${start_date ?? ''} – ${end_date ?? ''}`,
      phone: 'detail',
    },
    PLAN_STATUS,
  ]);
  /**
   * The template passes these on to those who may plan; for others it hands the list an empty
   * array.
   */
  protected readonly actions: RowAction<VisitPlan>[] = [
    {
      label: 'visitPlanning.message.dialog.deletePlan.title',
      icon: trashOutline,
      // Once approval is requested a plan can no longer be deleted here, even while its status is
      // still draft.
      isOffered: ({ approval_status_id, request_approval }) =>
        approval_status_id === VisitPlanStatus.DRAFT && !request_approval,
      // The arrow function looks up deletion when the action is tapped. Passing
      // this.deletion.start directly would fail, because that field is initialised further down.
      run: (plan) => this.deletion.start(plan),
    },
  ];
  private readonly deletion = singleAction((plan: VisitPlan) => this.delete(plan), 'visit-planning');

  /**
   * An arrow function, because the list gets it as an input and calls it without this page as its
   * this.
   */
  protected readonly open = ({ uuid }: VisitPlan) =>
    this.router.navigate(['/sfa/visit-planning/visit-plan-detail', uuid]);

  /**
   * The modal gives back the new plan, which is opened right away. Closing it without a plan
   * leaves the user on the list.
   */
  protected async create(): Promise<void> {
    const plan = await this.pickers.open(NewPlanModal);
    if (plan) await this.open(plan);
  }

  protected async filterPlans(): Promise<void> {
    // The modal starts from the current filter. A result replaces the filter as a whole; without
    // one the old filter stays.
    const filter = await this.pickers.open(PlanFilterModal, { filter: this.filter() });
    if (filter) this.filter.set(filter);
  }

  protected async sortPlans(): Promise<void> {
    // The answer is a list even for a single choice, so its first element is taken. A dismissed
    // dialog gives no list; the empty one in its place leaves chosen undefined and the order as it
    // was.
    const [chosen] = (await this.choices.choose(ORDERS, { title: 'common.sortBy', selection: [this.order()] })) ?? [];
    if (chosen) this.order.set(chosen as WhereOrderBy);
  }

  /**
   * The steps must keep this order: nothing is touched before the user agrees, the deletion is
   * stored before the record is offered for sending, and the success message comes last, so that
   * an error in either step skips it.
   */
  private async delete(plan: VisitPlan): Promise<void> {
    if (!(await this.confirm.askFor('visitPlanning.message.dialog.deletePlan', { destructive: true }))) return;
    await this.visitPlans.deleteP(plan);
    // The record is named by table and uuid alone, so what is to be sent has to be in the database
    // by now.
    await this.sending.send({ table: 'visit_plans', uuid: plan.uuid }, 'with the synchronisation');
    this.utility.presentI18nToast({ key: 'visitPlanning.message.dialog.deletePlan.success' });
  }
}
