/*
 * Shows the approval steps of one order as cards in a modal, from the local database. A live read
 * fetches the steps with the names of approver and status joined to them, and the template passes
 * each through `toneOf` and `textOf` for its badge. While there are no steps, the state of the
 * read takes their place and lets the user try again.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ApprovalStepStatus, type Approval } from '../../../../database/entities/approvals/approval';
import { joinById, NOT_DELETED } from '../../../../database/where-query';
import { DIRECT_ORDER } from '../../../../services/approvals/approvables';
import { DirectOrderApprovalService } from '../../../../services/approvals/direct-order-approval.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { DateFormatPipe } from '../../../../shared/pipes/date-format.pipe';
import { ListItemWords } from '../../../../shared/pipes/list-item-words';
import { BadgeComponent, type BadgeTone } from '../../../../shared/ui/badge.component';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { ModalFrameComponent } from '../../../../shared/ui/modal-frame.component';

/**
 * The extra columns come from the joins of the read below, whose aliases `approver` and `status`
 * are their prefixes.
 */
type Step = Approval & { approver_fullname?: string | null; status_value?: string | null };

const { NONE, OPEN, APPROVED, REJECTED } = ApprovalStepStatus;
/**
 * NONE has no entry, so `toneOf` has to bring a tone of its own for it.
 */
const TONES: { [Status in ApprovalStepStatus]?: BadgeTone } = { [OPEN]: 'wait', [APPROVED]: 'good', [REJECTED]: 'bad' };

/** Who had an order on the desk, and what became of it there. */
@Component({
  selector: 'app-approval-history',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BadgeComponent, CardComponent, DateFormatPipe, ListStateComponent, ModalFrameComponent, TranslatePipe],
  template: `<app-modal title="orderDetail.approvalStatus" (closed)="close()">
    @for (step of steps.value(); track step.uuid) {
      <app-card>
        <div class="line">
          <app-badge [tone]="toneOf(step)">{{ textOf(step) | translate }}</app-badge>
          <span>{{ step.created_at | dateFormat: 'DD-MM-YYYY HH:mm' }}</span>
        </div>
        <strong>{{ step.approver_fullname }}</strong>
        @if (step.comment) {
          <p>{{ step.comment }}</p>
        }
      </app-card>
    } @empty {
      <app-list-state [state]="steps.state()" (retry)="steps.reload()" />
    }
  </app-modal>`,
  styles: `
    .line {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 12px;
      margin-bottom: 8px;
      color: var(--minor);
      font-size: 0.875rem;
      font-variant-numeric: tabular-nums;
    }
    strong {
      font-weight: 600;
    }
    p {
      margin: 10px 0 0;
      padding-top: 10px;
      border-top: 1px solid var(--line);
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
  `,
})
export class ApprovalHistoryModal {
  private readonly approvals = inject(DirectOrderApprovalService);
  private readonly words = inject(ListItemWords);

  /** The number of the order on the back end. */
  readonly orderId = input.required<number | null>();
  readonly close = closeOwnModal<never>();

  /**
   * Sorted by `id`, so the steps appear in the order of their numbers, not of their status.
   */
  protected readonly steps = liveRead({
    // `orderId` is read inside the function, at the time of the read. An order without a number is
    // looked up as -1, since the rule compares with a number.
    read: () =>
      this.approvals.findLocalWhereP(
        {
          condition: 'AND',
          rules: [
            NOT_DELETED,
            { property: 'approvable_type', operator: '=', value: DIRECT_ORDER.type },
            { property: 'approvable_id', operator: '=', value: this.orderId() ?? -1 },
          ],
          orderBy: { sort: 'id' },
        },
        [...joinById('users', ['approver']), ...joinById('std_list_items', ['status'])],
      ) as Promise<Step[]>,
    tables: ['approvals', 'users'],
  });

  /**
   * A rejected step gives 'bad'; NONE, or a status that TONES does not list, gives 'open'.
   */
  protected toneOf({ status_id }: Step): BadgeTone {
    return TONES[status_id as ApprovalStepStatus] ?? 'open';
  }

  /** The first step is the user's own. */
  protected textOf(step: Step): string {
    const { status_id, order, status_value } = this.words.in(step);
    // NONE alone is not enough: with `order` 0 or empty the step is the submission, with `order` 2
    // it shows its own status word.
    const isSubmission = status_id === NONE && !order;
    // The template translates whatever comes back, so a key and a plain word can both be returned
    // here.
    return isSubmission ? 'orderDetail.message.dialog.approvalStatus.submitted' : (status_value ?? '');
  }
}
