/*
 * Shows the foot of a visit plan: for a draft its progress and the actions to add accounts, delete
 * and submit, otherwise who decides or has decided, with a recall while it is in approval. Each
 * action first waits for the user in a picker or a dialog. Because the plan can change during that
 * wait, adding and recalling check its state again before they write, while deleting and
 * submitting go on only by the result they get back. Progress and standing are read apart from the
 * actions, each with the tables it depends on.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { arrowUndoOutline, businessOutline, checkboxOutline, trashOutline } from 'ionicons/icons';
import { AppStateService } from '../../../../core/app-state.service';
import { UtilityService } from '../../../../core/utility.service';
import { ApprovalStepStatus } from '../../../../database/entities/approvals/approval';
import { VisitPlanStatus, type VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { AccountService } from '../../../../services/accounts/account.service';
import { RECALL_APPROVAL, VISIT_PLAN } from '../../../../services/approvals/approvables';
import { ApprovalRequests } from '../../../../services/approvals/approval-requests.service';
import { UserService } from '../../../../services/users/user.service';
import { StoreCalendarEventService } from '../../../../services/visits/store-calendar-event.service';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { DateFormatPipe } from '../../../../shared/pipes/date-format.pipe';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { jobRunning } from '../../../../shared/ui/job-running';
import { ProgressLineComponent } from '../../../../shared/ui/progress-line.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { PlanDecisionService } from '../../../../shared/visits/plan-decision.service';
import { PlanChanges, REMOVE_PLAN } from '../plan-changes.service';
import { AddAccountsModal } from './add-accounts.modal';
import { SubmitPlanModal } from './submit-plan.modal';

const { APPROVED, IN_APPROVAL } = VisitPlanStatus;
const { APPROVED: STEP_APPROVED, REJECTED: STEP_REJECTED } = ApprovalStepStatus;
const MINUTES = 'YYYY-MM-DD HH:mm';
const RECALL = 'visitPlanDetail.message.dialog.recallApproval';
/**
 * Told instead of the usual success text when a recall is made without an internet connection.
 */
const LEAVES_LATER = 'visitPlanDetail.message.dialog.submitForApproval.successWithoutApproval';

/** Where a plan stands, and what its owner can do with it now. */
@Component({
  selector: 'app-plan-footer',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ActionBarComponent, ActionComponent, DateFormatPipe, FactComponent, ProgressLineComponent],
  template: `@if (isDraft()) {
      @if (progress.value(); as progress) {
        <app-progress-line [progress]="progress.part" [text]="progress.text" />
      }
      <app-action-bar>
        <app-action
          label="visitPlanningTalu.addAccount"
          [icon]="icons.businessOutline"
          [disabled]="!editable() || isOver() || adding.running()"
          (tapped)="adding.start()"
        />
        <app-action
          label="visitPlanningTalu.delete"
          [icon]="icons.trashOutline"
          [disabled]="!editable() || !!running() || removal.running()"
          (tapped)="removal.start()"
        />
        <app-action
          label="visitPlanningTalu.submit"
          [icon]="icons.checkboxOutline"
          [disabled]="!editable() || submission.running()"
          (tapped)="submission.start()"
        />
      </app-action-bar>
    } @else if (standing.value(); as standing) {
      <div class="facts">
        <app-fact [label]="texts + standing.when" [value]="plan().updated_at | dateFormat: standing.format" />
        <app-fact [label]="texts + standing.who" [value]="standing.name" />
        @if (standing.comment) {
          <app-fact [label]="texts + 'reason'" [value]="standing.comment" />
        }
      </div>
      @if (plan().approval_status_id === IN_APPROVAL) {
        <app-action-bar>
          <app-action
            label="visitPlanningTalu.recall"
            [icon]="icons.arrowUndoOutline"
            [disabled]="recall.running() || !!plan().recall_approval"
            (tapped)="recall.start()"
          />
        </app-action-bar>
      }
    }`,
  styles: `
    app-progress-line {
      margin: 10px 16px 0;
    }
    .facts {
      padding: 10px 16px;
    }
  `,
})
export class PlanFooterComponent {
  private readonly accounts = inject(AccountService);
  private readonly appState = inject(AppStateService);
  private readonly changes = inject(PlanChanges);
  private readonly confirm = inject(ConfirmService);
  private readonly decisions = inject(PlanDecisionService);
  private readonly events = inject(StoreCalendarEventService);
  private readonly navigation = inject(NavController);
  private readonly pickers = inject(PickerService);
  private readonly plans = inject(VisitPlanService);
  private readonly requests = inject(ApprovalRequests);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly storeVisits = inject(StoreVisitService);
  private readonly users = inject(UserService);
  private readonly utility = inject(UtilityService);

  readonly plan = input.required<VisitPlan>();
  /** The day that accounts are added to. */
  readonly day = input.required<string>();
  /**
   * Chooses between the two halves of the template: the actions of a draft, or the standing of a
   * plan that has left.
   */
  readonly isDraft = input(false, { transform: booleanAttribute });
  /** Not while nobody knows whether its submission has arrived: a second one would come too late, and lose its notes. */
  readonly editable = input(false, { transform: booleanAttribute });
  /** The day can no longer be planned. */
  readonly isOver = input(false, { transform: booleanAttribute });

  /**
   * Held as a member because a template can reach only members of its class, not constants of the
   * module.
   */
  protected readonly IN_APPROVAL = IN_APPROVAL;
  /**
   * The start of the text keys in the template. A standing adds its own part, so "approvedOn"
   * becomes "visitPlanningTalu.message.info.approvedOn".
   */
  protected readonly texts = 'visitPlanningTalu.message.info.';
  protected readonly icons = { arrowUndoOutline, businessOutline, checkboxOutline, trashOutline };
  /**
   * Holds back only the deletion in the template. Adding and submitting stay open while a job
   * runs.
   */
  protected readonly running = jobRunning();

  protected readonly progress = liveRead({
    read: () => this.readProgress(this.plan()),
    tables: ['visits', 'accounts'],
  });
  protected readonly standing = liveRead({
    read: () => this.readStanding(this.plan()),
    tables: ['approvals', 'users'],
  });

  protected readonly adding = singleAction(async () => {
    // Taken before the picker opens, so that the accounts go to the day for which they were
    // chosen, even if the inputs change meanwhile.
    const [plan, day] = [this.plan(), this.day()];
    const accounts = await this.pickers.open(AddAccountsModal, { plan, day });
    // An empty choice or a dismissed picker ends here without a question. The plan is checked only
    // after the picker has closed, since it may have been submitted while the user was choosing.
    if (!accounts?.length || !(await this.changes.mayChange(plan))) return;
    const planned = await this.storeVisits.findLocalDayByVisitPlan({ visitPlan: plan, date: day });
    // New visits go behind those already planned. Orders 0, 1 and 4 give 5, so two accounts get 5
    // and 6. On an empty day the -1 leads to 0; without it the maximum of nothing would be
    // -Infinity. A missing order counts as 0.
    const next = Math.max(-1, ...planned.map(({ sort_order }) => sort_order ?? 0)) + 1;
    // Serves as both start and end: the visit is tied to the day and its place in the order, not
    // to an hour.
    const midnight = `${day} 00:00:00`;
    // The events are made in one call, in the order of the ticks, because the place in the list is
    // added to the first free order.
    await this.events.createAdHocVisitEvents(
      accounts.map((account, place) => ({
        account,
        visitPlanUuid: plan.uuid,
        syncToO365: true,
        order: next + place,
        startLocalSqlDateTimeString: midnight,
        endLocalSqlDateTimeString: midnight,
      })),
    );
    // Comes last, so that the new visits are already stored when the plan's figures are counted
    // again.
    await this.changes.recount(plan);
  }, 'visit-plan');

  protected readonly removal = singleAction(async () => {
    const plan = this.plan();
    if (!(await this.confirm.askFor(REMOVE_PLAN, { destructive: true }))) return;
    // The page is left only when the plan is really gone. If the removal is turned down, for
    // instance because the plan was submitted meanwhile, the user stays.
    if (await this.changes.remove(plan)) await this.leave();
  }, 'visit-plan');

  /**
   * The state of the plan is noted first, then its figures are brought up to date, and both go to
   * the modal. What others change after that moment can so be told from what the user had before
   * him. The page is left only if the modal reports a submission; closing it changes nothing here.
   */
  protected readonly submission = singleAction(async () => {
    // The manager decides by these figures.
    const seen = await this.requests.seen(VISIT_PLAN, this.plan().uuid);
    const plan = await this.plans.updateVisitPlanWithVisitsInfo(this.plan());
    if (await this.pickers.open(SubmitPlanModal, { plan, seen })) await this.leave();
  }, 'visit-plan');

  protected readonly recall = singleAction(async () => {
    const plan = this.plan();
    if (!(await this.confirm.askFor(RECALL))) return;
    // Read anew from the local table, because the plan held here dates from before the question. A
    // plan that is no longer found ends here too, as its status is undefined.
    if ((await this.plans.findOneLocalP({ uuid: plan.uuid }))?.approval_status_id !== IN_APPROVAL) {
      // The manager's decision has arrived meanwhile.
      const key = 'visitPlanDetail.message.approvalNotRecalled';
      return this.utility.presentI18nToast({ key, parameters: { visitPlan: plan.name }, color: 'warning' });
    }
    // The plan keeps the day on which it was submitted.
    await this.plans.upsertLocalP({ uuid: plan.uuid, ...RECALL_APPROVAL, noRefreshUpdateAt: true });
    // With a connection the text confirms the recall, without one it tells that it leaves later.
    // The local row is already written in both cases.
    const key = this.appState.state.hasInternetConnection ? `${RECALL}.success` : LEAVES_LATER;
    this.utility.presentI18nToast({ key });
    await this.savedRecords.send(plan, 'at once', { finishMessage: { ends: [key] } });
    await this.leave();
  }, 'visit-plan');

  private async leave(): Promise<void> {
    await this.navigation.navigateBack('/sfa-talu/my-visit-plans');
  }

  private async readProgress(plan: VisitPlan): Promise<{ part: number; text: string }> {
    const [planned, target] = await Promise.all([
      this.plans.countNumberOfEngagementVisitsByPlan(plan),
      this.accounts.getEngagementTarget(plan.owner_id),
    ]);
    // A target of 0 gives a part of 0 instead of a division by zero. With 3 visits planned of 12
    // the part is 0.25 and the text "3 / 12".
    return { part: target && planned / target, text: `${planned} / ${target}` };
  }

  /**
   * Knows three cases: in approval, approved, and everything else, which is told as rejected. That
   * is only right for plans that have left, and the template shows it for no draft.
   */
  private async readStanding(plan: VisitPlan): Promise<Standing | null> {
    if (plan.approval_status_id === IN_APPROVAL) {
      // Nobody has decided yet, so the owner's manager is named as the one who will.
      const name = await this.readManager(plan);
      return { when: 'submittedOn', format: 'DD-MM-YYYY', who: 'approvedBy', name };
    }
    const isApproved = plan.approval_status_id === APPROVED;
    const latest = await this.decisions.latest(plan);
    // The decision itself may arrive after the status that follows from it: the latest here is then an earlier one, or
    // none. Nor is there one where the plan needed nobody's approval.
    const decision = latest?.status_id === (isApproved ? STEP_APPROVED : STEP_REJECTED) ? latest : undefined;
    // An approved plan whose latest step is a rejection by Ann does not name Ann: the step does
    // not match the status, so the name of the approver is looked up instead.
    const name = decision ? decision.approver_fullname : await this.decisions.approverName(plan);
    if (isApproved) return { when: 'approvedOn', format: MINUTES, who: 'approvedBy', name };
    // The reason is that of the matching step. Until it arrives the comment is undefined, and the
    // template leaves the line out.
    return { when: 'rejectedOn', format: MINUTES, who: 'rejectedBy', name, comment: decision?.comment };
  }

  /**
   * Goes from the owner to his manager in two local reads. If either is not on the device, there
   * is no name, and the rest of the standing is still shown.
   */
  private async readManager({ owner_id }: VisitPlan): Promise<string | null | undefined> {
    const owner = await this.users.findOneLocalP({ id: owner_id });
    return owner && (await this.users.findOneLocalP({ id: owner.manager_id }))?.fullname;
  }
}

/** What became of a plan: keys of texts, and who decides or has decided. */
interface Standing {
  when: 'submittedOn' | 'approvedOn' | 'rejectedOn';
  /**
   * The day alone for a submission, with hours and minutes for a decision. It is applied to the
   * plan's updated_at.
   */
  format: string;
  who: 'approvedBy' | 'rejectedBy';
  name?: string | null;
  comment?: string | null;
}
