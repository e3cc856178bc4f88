/*
 * Lists the plans owned by the signed-in user, split by end date into a current and a history tab,
 * and is where he opens or begins one. The query draws on the user and the chosen tab, and the
 * rows pass through counted, which replaces the stored visit total by a fresh count before a card
 * shows it. A tap runs opening: a plan that is not rejected goes straight to its route, while a
 * rejected one must first be turned into a draft by isAdjusted. Beginning a plan is left to the
 * modal, which opens only for a user who has a manager.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { calendarOutline } from 'ionicons/icons';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { LoggerService } from '../../../../core/logger.service';
import { dayjs } from '../../../../core/time-zone';
import { TranslationService } from '../../../../core/translation.service';
import { UtilityService } from '../../../../core/utility.service';
import { VisitPlanStatus, type VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { NOT_DELETED, type WhereRule } from '../../../../database/where-query';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { CurrentUser } from '../../../../session/current-user';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { DateFormatPipe } from '../../../../shared/pipes/date-format.pipe';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { jobRunning } from '../../../../shared/ui/job-running';
import { PageComponent } from '../../../../shared/ui/page.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { SegmentsComponent, type Segment } from '../../../../shared/ui/segments.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { PlanDecisionService } from '../../../../shared/visits/plan-decision.service';
import { SyncSection } from '../../../../sync/sync-section';
import { PlanCardComponent } from '../plan-card.component';
import { PlanChanges, REMOVE_PLAN } from '../plan-changes.service';
import { NewVisitPlanModal } from './new-visit-plan.modal';

type Tab = 'current' | 'history';

/** How many months back a plan can be looked up. */
const HISTORY = 3;

/** The monthly plans of the user: where he begins one, and hears what became of the others. */
@Component({
  selector: 'app-my-visit-plans',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    FactComponent,
    PagedListComponent,
    PageComponent,
    PlanCardComponent,
    RowComponent,
    RowDirective,
    SegmentsComponent,
  ],
  template: `<app-page title="visitPlanListTalu.title">
    <app-segments slot="top" [segments]="tabs" [(value)]="tab" />
    <app-paged-list cards empty="visitPlanListTalu.empty" [list]="list" [searchable]="false">
      <app-row *appRow="let plan of list" [disabled]="opening.running()" (tapped)="opening.start(plan)">
        <app-plan-card [plan]="plan" [name]="plan.name">
          <app-fact label="visitPlanListTalu.visits" [value]="'' + (plan.number_total_visits ?? 0)" />
        </app-plan-card>
      </app-row>
    </app-paged-list>
    <app-action-bar slot="footer">
      <app-action
        label="visitPlanListTalu.newVisitPlan"
        [icon]="icon"
        [disabled]="!!synchronising()"
        (tapped)="createPlan()"
      />
    </app-action-bar>
  </app-page>`,
})
export class MyVisitPlansPage {
  private readonly changes = inject(PlanChanges);
  private readonly confirm = inject(ConfirmService);
  private readonly dates = inject(DateFormatPipe);
  private readonly decisions = inject(PlanDecisionService);
  private readonly logger = inject(LoggerService);
  private readonly pickers = inject(PickerService);
  private readonly plans = inject(VisitPlanService);
  private readonly router = inject(Router);
  private readonly texts = inject(TranslationService);
  private readonly user = inject(CurrentUser);
  private readonly utility = inject(UtilityService);

  protected readonly icon = calendarOutline;
  protected readonly tabs: Segment<Tab>[] = [
    { value: 'current', label: 'visitPlanListTalu.current' },
    { value: 'history', label: 'visitPlanListTalu.history' },
  ];
  protected readonly tab = signal<Tab>('current');
  /** While one of these runs no plan is begun: it may bring the plan of that month. */
  protected readonly synchronising = jobRunning(SyncSection.FIRST, SyncSection.FULL, SyncSection.VISITS);

  protected readonly list = pagedList<VisitPlan>({
    service: this.plans,
    // The tab decides only the rules about end_date; those about deletion and owner hold for both
    // tabs.
    where: () => ({
      condition: 'AND',
      rules: [
        NOT_DELETED,
        { property: 'owner_id', operator: '=', value: this.user.user()?.id },
        ...(this.tab() === 'current' ? currentPlans() : pastPlans()),
      ],
      orderBy: { sort: 'start_date' },
    }),
    tables: ['visits'],
    prepare: (plans) => this.counted(plans),
  });

  protected readonly opening = singleAction(async (plan: VisitPlan) => {
    // The right side runs for a rejected plan only, so no other plan brings up the dialog. When
    // isAdjusted gives false, the plan was removed, left as it is or could no longer be replaced,
    // and the user stays on the list.
    if (plan.approval_status_id !== VisitPlanStatus.REJECTED || (await this.isAdjusted(plan))) await this.open(plan);
  }, 'my-visit-plans');

  protected async createPlan(): Promise<void> {
    // Without a manager_id nobody could approve the plan, so the user gets a warning instead of
    // the modal.
    if (this.user.user()?.manager_id) await this.pickers.open(NewVisitPlanModal);
    else {
      const key = 'visitPlanDetail.message.dialog.submitForApproval.noManager';
      this.utility.presentI18nToast({ key, color: 'warning' });
    }
  }

  private async open({ uuid }: VisitPlan): Promise<void> {
    await this.router.navigate(['/sfa-talu/visit-plan', uuid]);
  }

  /** Tells why a plan was rejected. The user makes it a draft again, deletes it or leaves it as it is. */
  private async isAdjusted(plan: VisitPlan): Promise<boolean> {
    const { uuid, name } = plan;
    // There may be no decision to tell of. Approver and comment then show the text of common.na,
    // and || does the same for an empty comment.
    const decision = await this.decisions.latest(plan);
    const none = await this.texts.translate('common.na');
    // The answer has three outcomes: true adjusts the plan, false leads to its deletion, and any
    // other value leaves it alone. That is why false is compared strictly below: a dialog left
    // without an answer must not bring up the question about deleting.
    const isAdjusted = await this.confirm.askEither('visitPlanListTalu.rejected', {
      parameters: {
        name,
        date: this.dates.transform(decision?.updated_at, 'YYYY-MM-DD HH:mm'),
        approver: decision?.approver_fullname || none,
        comment: decision?.comment || none,
      },
    });
    // What remove resolves to is not needed here: it asks mayReplace itself, and this method ends
    // with false whether or not the plan went.
    if (isAdjusted === false && (await this.confirm.askFor(REMOVE_PLAN, { destructive: true }))) {
      await this.changes.remove(plan);
    }
    // It may have been submitted again on another device.
    if (!isAdjusted || !(await this.changes.mayReplace(plan))) return false;
    // Saved before true is returned, so the plan is a draft by the time its page opens. Only the
    // uuid and the status are handed over, not the listed object, whose number_total_visits was
    // overwritten by counted.
    await this.plans.upsertLocalP({ uuid, approval_status_id: VisitPlanStatus.DRAFT });
    return true;
  }

  /**
   * Shows how many visits a plan holds now. Only a draft gets figures that are missing, because its making was broken
   * off: a change would begin the approval of any other anew.
   */
  private async counted(plans: VisitPlan[]): Promise<VisitPlan[]> {
    // One call counts for all the plans given. A plan that is absent from the result holds no
    // visits and gets 0.
    const counts = await this.plans.countVisits(plans.map(({ uuid }) => uuid));
    for (const plan of plans) {
      const count = counts.get(plan.uuid) ?? 0;
      // Has to be tested before the total is overwritten below, or the stored figure would no
      // longer look missing. A draft with 12 visits and no stored total is written anew; one with
      // a stored total of 10 merely shows 12.
      if (count && !plan.number_total_visits && plan.approval_status_id === VisitPlanStatus.DRAFT) {
        // Not awaited, so the list does not wait for the figures to be saved. A failure is logged
        // and the plan is still shown with its count.
        this.plans.updateVisitPlanWithVisitsInfo(plan).catch((error: unknown) => {
          void this.logger.error('A plan could not be counted.', { section: 'my-visit-plans', error: String(error) });
        });
      }
      plan.number_total_visits = count;
    }
    return plans;
  }
}

const endsOn = (operator: string, value: string): WhereRule => ({ property: 'end_date', operator, value });

/**
 * A plan stays current through its last day: one that ends today still passes.
 */
const currentPlans = () => [endsOn('>=', DateTimeHelper.localSqlDateString())];

/**
 * Bounds whole months, the running one excluded. On 15 June the rules ask for an end_date from 1
 * March up to, but not including, 1 June, which gives the plans that ended in March, April or May.
 */
function pastPlans(): WhereRule[] {
  // The local calendar day is read as UTC, so that the time zone of the device cannot move the
  // start of the month to another day.
  const month = dayjs.utc(DateTimeHelper.localSqlDateString()).startOf('month');
  const first = (date: dayjs.Dayjs) => date.format('YYYY-MM-DD');
  return [endsOn('>=', first(month.subtract(HISTORY, 'month'))), endsOn('<', first(month))];
}
