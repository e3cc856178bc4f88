/*
 * Submits a visit plan for approval from a modal that shows its figures and a field for notes.
 * Saving the form runs one chain: ask whether the plan may change, store edited notes, ask whether
 * it may be requested, store the request, tell the user, send the record and close. Either refusal
 * ends the chain early and closes without a value. The order matters, as each step relies on what
 * the one before has stored.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { AppStateService } from '../../../../core/app-state.service';
import { UtilityService } from '../../../../core/utility.service';
import type { VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { REQUEST_APPROVAL, VISIT_PLAN } from '../../../../services/approvals/approvables';
import { ApprovalRequests, PLAN_NOT_ACCEPTED } from '../../../../services/approvals/approval-requests.service';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { PlanFiguresComponent } from '../plan-figures.component';

type Notes = Pick<VisitPlan, 'notes'>;

/** Shows what a plan holds, takes notes for the manager and submits it: then it closes with true. */
@Component({
  selector: 'app-submission-popup',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, PlanFiguresComponent, RecordCardsComponent],
  template: `<app-form-modal
    title="visitPlanningTalu.submitVisitPlanPopup.label"
    closeText="buttons.cancel"
    saveText="visitPlanningTalu.submit"
    [form]="form"
    (closed)="close()"
  >
    <app-plan-figures [plan]="plan()" />
    <app-record-cards [editor]="form" [cards]="cards" />
  </app-form-modal>`,
})
export class SubmitPlanModal {
  private readonly appState = inject(AppStateService);
  private readonly me = inject(CurrentUser);
  private readonly plans = inject(VisitPlanService);
  private readonly requests = inject(ApprovalRequests);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);

  readonly plan = input.required<VisitPlan>();
  /** What the plan holds, as `ApprovalRequests` compares it. */
  readonly seen = input.required<string | null>();
  /**
   * Cancelling and both refusals close without a value; true is kept for a submission that ran to
   * its end, so that the opener can tell them apart.
   */
  readonly close = closeOwnModal<true>();

  protected readonly form = editedCopy<Notes>({
    values: () => ({ notes: this.plan().notes }),
    keptFor: () => this.plan().uuid,
    save: (notes) => this.submit(notes),
  });
  protected readonly cards: RecordCard<Notes>[] = [
    { fields: [{ label: 'visitPlanReview.notes', name: 'notes', kind: 'long' }] },
  ];

  private async submit({ notes }: Notes): Promise<void> {
    const { uuid, notes: before } = this.plan();
    // Asked before anything is written, so a refusal here leaves both the notes and the request
    // unstored.
    if (!(await this.requests.mayChange(VISIT_PLAN, uuid, null))) return this.close();
    // First, so that they are there when he has to submit it once more. What he left alone may be another text by now.
    if (notes !== before) await this.plans.upsertLocalP({ uuid, notes });
    // Asked again after the notes are stored, this time with what the user has seen of the plan. A
    // refusal here keeps the notes but stores no request.
    if (!(await this.requests.mayRequest(VISIT_PLAN, uuid, this.seen()))) return this.close();
    const plan = await this.plans.upsertLocalP({ uuid, ...REQUEST_APPROVAL });
    const needsApproval = this.me.may(Permission.VISIT_PLAN_APPROVAL_ON_SUBMIT_PELLIX_SFA_APP);
    // Offline nothing is being sent yet.
    const isOnItsWay = needsApproval && this.appState.state.hasInternetConnection;
    // With the permission but offline, the toast is successWithoutApproval while the finish
    // message is still visitPlanSubmittedForApproval. Without the permission it is
    // successWithoutApproval and visitPlanSubmitted, online or not.
    const told = isOnItsWay ? 'success' : 'successWithoutApproval';
    const key = `visitPlanDetail.message.dialog.submitForApproval.${told}`;
    this.utility.presentI18nToast({ key, ends: [PLAN_NOT_ACCEPTED] });
    const done = needsApproval ? 'visitPlanSubmittedForApproval' : 'visitPlanSubmitted';
    // Takes the key of the toast above in its ends, so that the finish message can replace it.
    await this.savedRecords.send(plan, 'at once', {
      finishMessage: { success: `visitPlanning.message.info.${done}`, ends: [key] },
    });
    // Reached only when sending has resolved; if it rejects, the modal does not close with true.
    this.close(true);
  }
}
