/*
 * Reads the remark of the latest approval decision and shows it in a card. The database is asked
 * only when the record itself is marked as rejected, and the remark is used only if that decision
 * was a rejection too. In every other case the value is null and the card is left out, as it is
 * for an empty remark.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { ApprovalStatus, ApprovalStepStatus } from '../../database/entities/approvals/approval';
import type { Approvable } from '../../services/approvals/approvables';
import { ApprovalService } from '../../services/approvals/approval.service';
import { liveRead } from '../lists/live-read';
import { CardComponent } from '../ui/card.component';
import { FieldComponent } from '../ui/field.component';

/**
 * The few columns that decide whether a reason is looked up, so records of different kinds fit.
 */
interface Decided {
  id: number | null;
  approval_status_id: number | null;
  request_approval: number | null;
}

/** Why a record was rejected, until its approval is asked for again; nothing for any other record. */
@Component({
  selector: 'app-rejection',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, FieldComponent],
  template: `@if (reason.value(); as comment) {
    <app-card title="visitPlanDetail.approval">
      <app-field wide label="visitPlanDetail.approvalRemarks" [value]="comment" />
    </app-card>
  }`,
})
export class RejectionComponent {
  private readonly approvals = inject(ApprovalService);

  readonly kind = input.required<Approvable>();
  readonly record = input.required<Decided>();

  protected readonly reason = liveRead({
    read: async () => {
      const { id, approval_status_id, request_approval } = this.record();
      // Once approval is asked for again, `request_approval` is 1 and the old reason disappears,
      // though the status still says rejected. A null there counts as not asked.
      const isRejected = approval_status_id === ApprovalStatus.REJECTED && request_approval !== 1;
      const decision = isRejected ? await this.approvals.latestDecision(this.kind(), id) : null;
      // An order that was approved bears this status when only its cancellation was refused.
      return decision?.status_id === ApprovalStepStatus.REJECTED ? decision.comment : null;
    },
    tables: ['approvals'],
  });
}
