/*
 * Shows a manager the figures and notes of one plan and lets him approve or reject it. The plan
 * input says which plan is meant and brings the owner's name, while stored follows the local row
 * and decides what is shown and whether the buttons are there. Both actions ask first, hand the
 * plan to PlanDecisionService and pass its answer to end, which either sends the plan and closes
 * or keeps the modal open with a warning.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { UtilityService } from '../../../../core/utility.service';
import { VisitPlanStatus, type VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { FieldComponent } from '../../../../shared/ui/field.component';
import { ModalFrameComponent } from '../../../../shared/ui/modal-frame.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { PlanDecisionService } from '../../../../shared/visits/plan-decision.service';
import { PlanFiguresComponent } from '../plan-figures.component';

/** A plan of the team, with the owner's name joined. */
export type TeamPlan = VisitPlan & { sales_rep_fullname?: string | null };

const TEXTS = 'visitPlanReview.message';

/** The figures and notes of a plan, by which its manager approves or rejects it. */
@Component({
  selector: 'app-approval-popup',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, FieldComponent, IonButton, ModalFrameComponent, PlanFiguresComponent, TranslatePipe],
  template: `<app-modal [title]="plan().name ?? ''" (closed)="close()">
    <app-plan-figures [title]="plan().sales_rep_fullname ?? ''" [plan]="stored()" />
    <app-card>
      <app-field label="visitPlanReview.notes" wide [value]="stored().notes" />
    </app-card>
    @if (isInApproval()) {
      <div slot="footer" class="buttons">
        <ion-button fill="outline" color="danger" [disabled]="isDeciding()" (click)="rejection.start()">
          {{ 'visitPlanReview.options.reject' | translate }}
        </ion-button>
        <ion-button color="success" [disabled]="isDeciding()" (click)="approval.start()">
          {{ 'visitPlanReview.options.approve' | translate }}
        </ion-button>
      </div>
    }
  </app-modal>`,
  styles: `
    .buttons {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 12px;
    }
  `,
})
export class PlanReviewModal {
  private readonly confirm = inject(ConfirmService);
  private readonly decisions = inject(PlanDecisionService);
  private readonly plans = inject(VisitPlanService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);

  readonly plan = input.required<TeamPlan>();
  readonly close = closeOwnModal();

  /** Its owner can recall it, change it and submit it again: whatever a synchronisation brings meanwhile is decided on. */
  private readonly read = liveRead({
    // The query joins nothing, so the template takes the owner's name from the plan input and not
    // from this row.
    read: () => this.plans.findOneLocalP({ uuid: this.plan().uuid }),
    tables: ['visit_plans'],
  });
  /**
   * Until the first read is done, or when it finds nothing, the plan from the list is shown, so
   * figures and notes have a source from the start.
   */
  protected readonly stored = computed(() => this.read.value() ?? this.plan());
  /**
   * A missing part drops out together with its separator: a plan named 'June' without an owner's
   * name gives 'June', not 'June - '.
   */
  protected readonly name = computed(() =>
    [this.plan().name, this.plan().sales_rep_fullname].filter(Boolean).join(' - '),
  );
  /**
   * The buttons go as soon as the stored status changes. A question that is already open is not
   * closed by this; end handles the decision that then comes too late.
   */
  protected readonly isInApproval = computed(() => this.stored().approval_status_id === VisitPlanStatus.IN_APPROVAL);
  /**
   * Either action disables both buttons, from its question until its end, so a plan cannot be
   * approved while its rejection is being written.
   */
  protected readonly isDeciding = computed(() => this.approval.running() || this.rejection.running());

  protected readonly approval = singleAction(async () => {
    const isSure = await this.confirm.askFor(`${TEXTS}.approveAlert`, { message: this.name() });
    // The plan is decided on first and sent afterwards in end; a declined question touches
    // nothing.
    if (isSure) await this.end(await this.decisions.approve(this.plan()));
  }, 'plan-review');
  protected readonly rejection = singleAction(async () => {
    const dialog = `${TEXTS}.rejectPopup`;
    const reason = await this.confirm.askText(dialog, {
      label: `${dialog}.pleaseEnterReason`,
      rows: 4,
      required: true,
      keptFor: this.plan().uuid,
    });
    // Only undefined stands for a dialog left without an answer, hence the strict comparison.
    if (reason !== undefined) await this.end(await this.decisions.reject(this.plan(), reason));
  }, 'plan-review');

  /** Nothing was left to decide when the plan was recalled, or decided on another device. */
  private async end(isDecided: boolean): Promise<void> {
    if (isDecided) {
      // The modal closes only once this has resolved; if it fails, the modal stays open.
      await this.savedRecords.send(this.plan(), 'at once');
      return this.close();
    }
    this.utility.presentI18nToast({
      key: 'visitPlanDetail.message.approvalDataNotUpdated',
      parameters: { visitPlan: this.plan().name },
      color: 'warning',
    });
  }
}
