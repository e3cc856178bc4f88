/*
 * Shows the approval card while the plan waits for this manager, and hands his answer to
 * PlanDecisionService. The pending step read for the plan drives everything: without one the card
 * is not rendered, its stored comment fills the remarks, and its uuid tells for which step they
 * are kept. A tapped button starts the shared action with its answer, and decide takes the plan
 * and the remarks from there. Afterwards the step is read again, and the plan is sent only if the
 * decision went through. The rejection part is rendered in either case, outside the card's
 * condition.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
import { UtilityService } from '../../../../core/utility.service';
import { VisitPlanStatus, type VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { VISIT_PLAN } from '../../../../services/approvals/approvables';
import { RejectionComponent } from '../../../../shared/approvals/rejection.component';
import { liveRead } from '../../../../shared/lists/live-read';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { DateFormatPipe } from '../../../../shared/pipes/date-format.pipe';
import { CardComponent } from '../../../../shared/ui/card.component';
import { FieldComponent } from '../../../../shared/ui/field.component';
import { FieldsComponent } from '../../../../shared/ui/fields.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { PlanDecisionService } from '../../../../shared/visits/plan-decision.service';
import { JobQueueService } from '../../../../sync/queue/job-queue.service';
import { ApproverSelectModal } from './approver-select.modal';

/** Where a manager decides about a plan that waits for him, or why a plan was rejected; nothing for any other plan. */
@Component({
  selector: 'app-plan-approval',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    DateFormatPipe,
    FieldComponent,
    FieldsComponent,
    IonButton,
    IonTextarea,
    RejectionComponent,
    TranslatePipe,
  ],
  template: `@if (step.value(); as step) {
      <app-card title="visitPlanDetail.approval">
        <app-fields>
          <app-field label="visitPlanDetail.salesRep" [value]="plan().owner_fullname" />
          <app-field label="visitPlanDetail.timeSubmitted" [value]="step.created_at | dateFormat: 'LL'" />
          <app-field wide label="visitPlanDetail.approvalRemarks">
            <ion-textarea
              autocapitalize="sentences"
              [rows]="2"
              [autoGrow]="true"
              [value]="remarks.record().comment"
              (ionInput)="remarks.change('comment', $event.detail.value ?? '')"
            />
          </app-field>
        </app-fields>
        <div class="buttons">
          <ion-button fill="outline" color="danger" [disabled]="decision.running()" (click)="decision.start('reject')">
            {{ 'visitPlanDetail.reject' | translate }}
          </ion-button>
          <ion-button fill="outline" [disabled]="decision.running()" (click)="decision.start('forward')">
            {{ 'visitPlanDetail.forward' | translate }}
          </ion-button>
          <ion-button color="success" [disabled]="decision.running()" (click)="decision.start('approve')">
            {{ 'visitPlanDetail.approve' | translate }}
          </ion-button>
        </div>
      </app-card>
    }
    <app-rejection [kind]="VISIT_PLAN" [record]="plan()" />`,
  styles: `
    .buttons {
      display: flex;
      flex-wrap: wrap;
      justify-content: flex-end;
      gap: 8px;
      margin-top: 12px;
    }
  `,
})
export class PlanApprovalComponent {
  private readonly decisions = inject(PlanDecisionService);
  private readonly jobQueue = inject(JobQueueService);
  private readonly pickers = inject(PickerService);
  private readonly sending = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);

  readonly plan = input.required<VisitPlan>();
  readonly mayDecide = input.required<boolean>();

  protected readonly VISIT_PLAN = VISIT_PLAN;
  /**
   * Null, and with it no card, unless the user may decide and the plan is in approval. A draft
   * therefore gives null without asking for a step, even for a manager who may decide.
   */
  protected readonly step = liveRead({
    read: async () => {
      const plan = this.plan();
      const waits = this.mayDecide() && plan.approval_status_id === VisitPlanStatus.IN_APPROVAL;
      return waits ? this.decisions.pendingStep(plan) : null;
    },
    tables: ['approvals'],
  });
  /**
   * An empty text stands in while no step is read and for a step without a comment, so the text
   * area gets a string in both cases.
   */
  private readonly stored = computed(() => this.step.value()?.comment ?? '');
  protected readonly remarks = editedCopy({
    values: () => ({ comment: this.stored() }),
    keptFor: () => this.step.value()?.uuid,
    // Saving does nothing on purpose here: the remarks leave only as an argument of the decision.
    save: () => undefined,
  });

  /**
   * One action serves all three buttons, so its running state disables them together and a second
   * answer cannot be tapped during the first.
   */
  protected readonly decision = singleAction((answer: 'approve' | 'reject' | 'forward') => this.decide(answer), 'plan');

  private async decide(answer: 'approve' | 'reject' | 'forward'): Promise<void> {
    const plan = this.plan();
    const { comment } = this.remarks.record();
    // Plan and remarks were taken before this picker opens, so forwarding uses what stood there
    // when the button was tapped. Closing the picker without a choice ends here: the step stays
    // undecided and the typed remarks stay.
    const to = answer === 'forward' ? await this.pickers.open(ApproverSelectModal) : undefined;
    if (answer === 'forward' && !to) return;
    // A chosen approver exists only for 'forward', and forwarding without one has returned above.
    // What is left for the second branch is 'approve' or 'reject', which are also the names of the
    // service's methods; this is why the cast holds.
    const isDecided = to
      ? await this.decisions.forward(plan, to, comment)
      : await this.decisions[answer as 'approve' | 'reject'](plan, comment);
    // Done whether or not the decision went through, and only after the remarks were handed over.
    // The reload then takes the card away if no step is pending any more.
    this.remarks.cancel();
    await this.step.reload();
    if (isDecided) {
      // Its notice tells the user when the other manager will hear of it.
      if (to) await this.jobQueue.createSyncJob();
      await this.sending.send({ table: 'visit_plans', uuid: plan.uuid }, 'at once');
    } else {
      // Nothing was decided, so no job is queued for the plan; the user only gets a warning with
      // its name.
      this.utility.presentI18nToast({
        key: 'visitPlanDetail.message.approvalDataNotUpdated',
        parameters: { visitPlan: plan.name },
        color: 'warning',
      });
    }
  }
}
