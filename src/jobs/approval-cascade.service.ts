import { inject, Injectable } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import { UtilityService } from '../core/utility.service';
import { ApprovalStatus, ApprovalStepStatus, type Approval } from '../database/entities/approvals/approval';
import type { HttpFailure } from '../platform/native-http';
import { VISIT_PLAN } from '../services/approvals/approvables';
import { ApprovalCalls } from '../services/approvals/approval-calls.service';
import { ApprovalService } from '../services/approvals/approval.service';
import { VisitPlanService } from '../services/visits/visit-plan.service';
import type { PushResult } from '../sync/row-push';
import type { RecordSender, SendingJob } from './record-sender';

/** What an approver's decision makes of the plan, and how he is told. */
const DECISIONS: { [Step in ApprovalStepStatus]?: { plan: ApprovalStatus; key: string } } = {
  [ApprovalStepStatus.APPROVED]: { plan: ApprovalStatus.APPROVED, key: 'visitPlanListTeam.message.info.approved' },
  [ApprovalStepStatus.REJECTED]: { plan: ApprovalStatus.REJECTED, key: 'visitPlanListTeam.message.info.rejected' },
};

/** Sends a manager's decision. Where it comes too late, the device learns how things stand. */
@Injectable({ providedIn: 'root' })
export class ApprovalCascade implements RecordSender {
  private readonly approvals = inject(ApprovalService);
  private readonly calls = inject(ApprovalCalls);
  private readonly logger = inject(LoggerService);
  private readonly plans = inject(VisitPlanService);
  private readonly utility = inject(UtilityService);

  unsentUuids(): Promise<string[]> {
    return this.approvals.unsentUuids();
  }

  async push(uuid: string, sending: SendingJob): Promise<PushResult> {
    const step = (await this.approvals.findOneLocalP({ uuid }))!;
    const decision = DECISIONS[step.status_id as ApprovalStepStatus];
    const isOfPlan = step.approvable_type === VISIT_PLAN.type;
    let result: PushResult = 'sent';
    let late: unknown;
    try {
      result = await this.approvals.push(uuid);
      // Nothing leaves where somebody has written later what became of the step, or has deleted it.
      const isOverruled = result !== 'sent' && !(await this.isStill(step));
      if (isOverruled && isOfPlan) late = 'The step was decided later by somebody else.';
    } catch (error) {
      if ((error as HttpFailure).status !== 422 || !isOfPlan) throw error;
      late = error;
    }
    // The decision may have arrived before, and only its answer was lost.
    if (late && !(await this.adoptPlan(step, late, decision?.plan))) {
      sending.isSilent = true;
      return 'nothing to send';
    }
    if (decision && result === 'sent' && sending.options['showUiFeedback'] !== false) {
      this.utility.presentI18nToast({ key: decision.key });
    }
    return result;
  }

  private async isStill({ uuid, status_id }: Approval): Promise<boolean> {
    return !!(await this.approvals.findOneLocalP({ uuid, status_id }));
  }

  /** Resolves to whether the plan is as the manager wished. */
  private async adoptPlan(step: Approval, error: unknown, wished?: ApprovalStatus): Promise<boolean> {
    const section = 'singleEntitySyncApproval';
    const details = { section, model_name: 'Approval', error: JSON.stringify(error) };
    const plan = await this.plans.findOneLocalP({ id: step.approvable_id ?? 0, deleted_at: null });
    if (!plan) {
      void this.logger.warn('Model was probably deleted', { ...details, approval: JSON.stringify(step) });
      return false;
    }
    void this.logger.debug('Approval probably not update locally.', details);
    const status = await this.calls.adoptState(VISIT_PLAN, plan);
    if (status === undefined) {
      // Somebody has deleted it. What was decided about it must not make real visits of its drafts.
      const steps = { approvable_type: VISIT_PLAN.type, approvable_id: plan.id };
      await this.approvals.deleteLocalP(await this.approvals.findLocalP(steps));
      await this.plans.deleteLocalP(plan);
    } else if (status === wished) {
      return true;
    } else {
      await this.plans.push(plan.uuid);
      await this.plans.readVisits(plan);
    }
    const key = 'visitPlanDetail.message.approvalDataNotUpdated';
    this.utility.presentI18nToast({ key, color: 'warning', parameters: { visitPlan: plan.name } });
    return false;
  }
}
