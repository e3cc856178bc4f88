/*
 * Offers one of two buttons, depending on the approval status of the open specification: recall
 * while it is in approval, request while it is open or rejected, and none for any other status or
 * before it is read. Both actions check that the local record is current, then write their wish
 * into it, send it and read it again. The buttons follow from that stored record, so they change
 * as soon as it is refreshed.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { UtilityService } from '../../../core/utility.service';
import { ApprovalStatus } from '../../../database/entities/approvals/approval';
import { SavedRecordsService, type SendingOptions } from '../../../jobs/saved-records.service';
import { RECALL_APPROVAL, REQUEST_APPROVAL } from '../../../services/approvals/approvables';
import { SpecificationService } from '../../../services/specifications/specification.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { singleAction } from '../../../shared/ui/single-action';
import { OpenSpecification } from '../open-specification';

const { OPEN, REJECTED, IN_APPROVAL } = ApprovalStatus;

/** Asks the office to approve the specification, or takes the question back. */
@Component({
  selector: 'app-approval-buttons',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, TranslatePipe],
  template: `@if (isInApproval()) {
      <ion-button size="small" fill="outline" [disabled]="isAsked() || recall.running()" (click)="recall.start()">
        {{ 'specifications.buttons.recallApproval' | translate }}
      </ion-button>
    } @else if (mayRequest()) {
      <ion-button
        size="small"
        fill="outline"
        [disabled]="!hasReport() || isAsked() || request.running()"
        (click)="request.start()"
      >
        {{ 'specifications.buttons.requestApproval' | translate }}
      </ion-button>
    }`,
})
export class ApprovalButtonsComponent {
  private readonly confirm = inject(ConfirmService);
  private readonly open = inject(OpenSpecification);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly specifications = inject(SpecificationService);
  private readonly utility = inject(UtilityService);
  private readonly status = computed(() => this.open.specification()?.approval_status_id);

  /** The office approves what it can read. */
  readonly hasReport = input.required<boolean>();

  protected readonly isInApproval = computed(() => this.status() === IN_APPROVAL);
  protected readonly mayRequest = computed(() => this.status() === OPEN || this.status() === REJECTED);
  /** The job is on its way. */
  protected readonly isAsked = computed(() => {
    // Read from the record and not from a local flag, so the button stays disabled after the
    // screen is left and opened again, for as long as the record carries one of the two marks.
    const specification = this.open.specification();
    return !!(specification?.request_approval || specification?.recall_approval);
  });

  protected readonly request = singleAction(async () => {
    // Input comes first, since settling it may save and so change the record that is then
    // compared. If the user wants to go on typing, or the record is outdated, nothing is asked.
    if ((await this.open.settleInput()) && (await this.open.isCurrent())) await this.ask(REQUEST_APPROVAL);
  }, 'specification-approval');
  protected readonly recall = singleAction(async () => {
    if (!(await this.open.isCurrent())) return;
    const question = 'specifications.modals.recall';
    const comment = await this.confirm.askText(question, {
      label: `${question}.text`,
      rows: 6,
      required: true,
      keptFor: this.open.specification()!.uuid,
    });
    // Without a comment there is no recall, as when the dialog is cancelled.
    if (!comment) return;
    // The dialog may have been open for long, so the status is read again before it is relied on.
    await this.open.editor.refresh();
    if (!this.isInApproval()) {
      // The office has decided meanwhile.
      const key = 'specifications.message.info.specificationRecallFailed';
      return this.utility.presentI18nToast({ key, color: 'warning' });
    }
    const success = 'specifications.message.info.specificationRecallPerformed';
    await this.ask(RECALL_APPROVAL, { options: { comment }, finishMessage: { success } });
  }, 'specification-approval');

  /**
   * Stores the wish locally before sending, because sending names the record by table and uuid and
   * does not carry the wish itself. A recall adds its comment and its own success message; a
   * request passes no options.
   */
  private async ask(wish: object, sending?: SendingOptions): Promise<void> {
    const { uuid } = this.open.specification()!;
    await this.specifications.upsertLocalP({ uuid, ...wish });
    await this.savedRecords.send({ table: 'specifications', uuid }, 'at once', sending);
    // Brings the stored wish into the shared record, from which the status and isAsked are
    // computed.
    await this.open.editor.refresh();
  }
}
