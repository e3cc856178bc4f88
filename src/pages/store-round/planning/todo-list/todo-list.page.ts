/*
 * Lists visit plans by approval status, the last change deciding their order. The role picks the
 * segments and columns, the segment and role pick the statuses, and the filter adds owners and a
 * period of last change. All of this is held in signals that the query reads, so segment, role and
 * filter meet in `where`. The filter modal returns a whole new filter, which replaces the old one.
 */
import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { Router } from '@angular/router';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { dayjs } from '../../../../core/time-zone';
import { VisitPlanStatus, type VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { NOT_DELETED, type WhereRule } from '../../../../database/where-query';
import { UserService } from '../../../../services/users/user.service';
import { OWNER } from '../../../../services/visits/visit-joins';
import { dayPeriod } from '../../../../services/visits/visit-periods';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import type { ListColumn } from '../../../../shared/lists/list-column';
import { liveRead } from '../../../../shared/lists/live-read';
import { pageVisibility } from '../../../../shared/lists/page-visibility';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { shownText, valueList } from '../../../../shared/pages/field-value';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { FilterActionComponent, periodInForce } from '../../../../shared/ui/filter-action.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { SegmentsComponent, type Segment } from '../../../../shared/ui/segments.component';
import { PLAN_NAME, PLAN_OWNER, PLAN_STATUS } from '../plan-columns';
import { TodoFilterModal, type TodoFilter } from './todo-filter.modal';

type Kind = 'myApplication' | 'toDoItems' | 'completedItems';

/**
 * The order matters: managers get this list without its first entry, and whichever segment then
 * stands first is the one the page begins with.
 */
const SEGMENTS: Segment<Kind>[] = [
  { value: 'myApplication', label: 'todoList.segment.myApplication' },
  { value: 'toDoItems', label: 'todoList.segment.todoItems' },
  { value: 'completedItems', label: 'todoList.segment.completedItems' },
];
const { DRAFT, IN_APPROVAL, APPROVED, REJECTED } = VisitPlanStatus;

/** What was changed within a year. */
const lastYear = (): TodoFilter => ({
  users: '[]',
  from: dayjs.utc(DateTimeHelper.localSqlDateString()).subtract(1, 'year').format('YYYY-MM-DD'),
  to: '',
});

/** The plans that wait for the user: a representative has to submit them, a manager to decide. */
@Component({
  selector: 'page-todo-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ActionBarComponent, FilterActionComponent, PagedListComponent, PageComponent, SegmentsComponent],
  template: `<app-page title="todoList.label">
    <app-segments slot="top" [segments]="segments()" [(value)]="kind" />
    <app-paged-list
      empty="todoList.message.info.noTodos"
      [searchable]="false"
      [list]="list"
      [columns]="columns()"
      [open]="open"
    />
    <app-action-bar slot="footer">
      <app-filter-action [inForce]="inForce()" (tapped)="filterPlans()" />
    </app-action-bar>
  </app-page>`,
})
export class TodoListPage {
  private readonly me = inject(CurrentUser);
  private readonly pickers = inject(PickerService);
  private readonly router = inject(Router);
  private readonly users = inject(UserService);
  /**
   * Taken once when the page is created and kept as the yardstick for `inForce`. It reaches from
   * the user's local day one year back, with no end. The local day is parsed as UTC, so no zone
   * offset can shift it while the year is subtracted.
   */
  private readonly start = lastYear();
  private readonly filter = signal(this.start);
  /**
   * The filter holds ids only; the users are read here to show their names on the filter button.
   */
  private readonly owners = liveRead({ read: () => this.users.findByIds(valueList(this.filter().users) as number[]) });
  private readonly isManager = computed(() => this.me.may(Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP));

  /** What the user has chosen beyond the plans that the list begins with. */
  protected readonly inForce = computed(() => {
    // The starting period is not reported as a filter. As soon as either end differs, the whole
    // period is: with `from` untouched and `to` set to the 10th, both are handed to
    // `periodInForce`. Names of owners are added whatever the period, once they have been read.
    const { from, to } = this.filter();
    const days = from === this.start.from && to === this.start.to ? [] : periodInForce(from, to);
    return [...(this.owners.value() ?? []).map(({ fullname }) => fullname), ...days];
  });
  protected readonly segments = computed(() => (this.isManager() ? SEGMENTS.slice(1) : SEGMENTS));
  /**
   * The user can switch the segment, but a change of the role rebuilds `segments` and puts the
   * choice back to the first one. A manager can thus not be left on 'myApplication', which his
   * segments lack.
   */
  protected readonly kind = linkedSignal(() => this.segments()[0].value);
  protected readonly list = pagedList({
    service: inject(VisitPlanService),
    // The three parts must all hold. `statuses` depends on the segment and the role, while
    // `filterRules` may add nothing at all.
    where: () => ({
      condition: 'AND',
      rules: [
        NOT_DELETED,
        { property: 'approval_status_id', operator: 'in', value: this.statuses() },
        ...filterRules(this.filter()),
      ],
      orderBy: { sort: 'updated_at' },
    }),
    relations: [OWNER],
  });
  /**
   * The owner's column appears for managers only; the other columns are the same for both roles.
   */
  protected readonly columns = computed((): ListColumn<VisitPlan>[] => [
    PLAN_NAME,
    ...(this.isManager() ? [PLAN_OWNER] : []),
    {
      label: 'todoList.updated',
      width: 2,
      // Cuts the first five characters to save width. In a text that begins with a day such as
      // 2024-03-05 this drops the year and its dash and leaves 03-05. An empty text stays empty.
      value: ({ updated_at }) => shownText('time', updated_at).slice(5),
      phone: 'detail',
    },
    PLAN_STATUS,
  ]);

  /**
   * Only the segment goes back to the first one; the filter stays as the user set it.
   */
  constructor() {
    // Whoever comes back begins with what waits for him.
    pageVisibility(
      () => this.kind.set(this.segments()[0].value),
      () => undefined,
    );
  }

  protected readonly open = ({ uuid }: VisitPlan) =>
    this.router.navigate(['/sfa/visit-planning/visit-plan-detail', uuid]);

  /**
   * Leaving the modal without a result keeps the filter. A saved filter is an object and so
   * truthy, even when all its fields are empty.
   */
  protected async filterPlans(): Promise<void> {
    const filter = await this.pickers.open(TodoFilterModal, { filter: this.filter() });
    if (filter) this.filter.set(filter);
  }

  /**
   * Completed plans are the same two statuses for both roles. For the other segments the role
   * decides: a manager gets plans in approval, everybody else drafts.
   */
  private statuses(): VisitPlanStatus[] {
    if (this.kind() === 'completedItems') return [APPROVED, REJECTED];
    return [this.isManager() ? IN_APPROVAL : DRAFT];
  }
}

/** Days count whole, in the zone of the user. */
function filterRules({ users, from, to }: TodoFilter): WhereRule[] {
  // A field without a value adds no rule, so an empty filter limits nothing. The lower bound is
  // included and the upper one left out: with both days on the 10th, the rules run from the start
  // of the 10th up to, but not including, the end of its period, and a change late that evening
  // still counts.
  const owners = valueList(users);
  return [
    ...(owners.length ? [{ property: 'owner_id', operator: 'in', value: owners }] : []),
    ...(from ? [{ property: 'updated_at', operator: '>=', value: dayPeriod(from).from }] : []),
    ...(to ? [{ property: 'updated_at', operator: '<', value: dayPeriod(to).to }] : []),
  ];
}
