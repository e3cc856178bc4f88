import { inject, Injectable } from '@angular/core';
import { DatabaseService } from '../../database/database.service';
import { Approval, ApprovalStepStatus } from '../../database/entities/approvals/approval';
import type { User } from '../../database/entities/users/user';
import { VisitPlan, VisitPlanStatus } from '../../database/entities/visits/visit-plan';
import { saveTogether } from '../../database/save-records';
import { VISIT_PLAN } from '../../services/approvals/approvables';
import { ApprovalService, type Decision } from '../../services/approvals/approval.service';
import { VisitPlanService } from '../../services/visits/visit-plan.service';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';

type Plan = Pick<VisitPlan, 'uuid' | 'id'>;

/**
 * What a manager decides about a plan of visits. Step and plan are saved together; sending the plan is up to the screen,
 * and takes the step along. Each decision resolves to whether there still was something to decide.
 */
@Injectable({ providedIn: 'root' })
export class PlanDecisionService {
  private readonly approvals = inject(ApprovalService);
  private readonly database = inject(DatabaseService);
  private readonly plans = inject(VisitPlanService);
  private readonly users = inject(AuthenticatedUserService);

  /** The step that waits for the logged user. After a plan was handed on, that of the other manager is here as well. */
  async pendingStep(plan: Plan): Promise<Approval | null> {
    const user = await this.users.getAuthenticatedUserP();
    if (!plan.id || !user?.id) return null;
    return this.approvals.findOneLocalP({
      approvable_type: VISIT_PLAN.type,
      approvable_id: plan.id,
      approver_id: user.id,
      status_id: ApprovalStepStatus.PENDING,
      deleted_at: null,
    });
  }

  approve(plan: Plan, comment = ''): Promise<boolean> {
    return this.decide(plan, { status_id: ApprovalStepStatus.APPROVED, comment }, VisitPlanStatus.APPROVED);
  }

  reject(plan: Plan, comment: string): Promise<boolean> {
    const reason = comment.trim() || 'Visit Plan rejected without comment.';
    return this.decide(plan, { status_id: ApprovalStepStatus.REJECTED, comment: reason }, VisitPlanStatus.REJECTED);
  }

  /** Another manager decides; until then the plan stays as it is. */
  forward(plan: Plan, to: Pick<User, 'uuid' | 'fullname'>, comment = ''): Promise<boolean> {
    return this.decide(plan, {
      status_id: ApprovalStepStatus.REASSIGNED,
      reassign_user_uuid: to.uuid,
      comment: comment.trim() || `Approval reassigned to ${to.fullname}.`,
    });
  }

  /** Who approved or rejected the plan last, when and why. */
  latest({ id }: Pick<VisitPlan, 'id'>): Promise<Decision | null> {
    return this.approvals.latestDecision(VISIT_PLAN, id);
  }

  /** Who has the plan on the desk, by what this device knows: the plan itself may be decided already. */
  async approverName({ id }: Pick<VisitPlan, 'id'>): Promise<string | null | undefined> {
    return (await this.approvals.latestStep(VISIT_PLAN, id, [ApprovalStepStatus.PENDING]))?.approver_fullname;
  }

  private async decide(plan: Plan, answer: Partial<Approval>, approval_status_id?: VisitPlanStatus): Promise<boolean> {
    const step = await this.pendingStep(plan);
    if (!step) return false;
    const { uuid } = plan;
    await saveTogether(this.database, [
      { type: Approval, records: [{ uuid: step.uuid, ...answer }] },
      { type: VisitPlan, records: approval_status_id ? [{ uuid, approval_status_id }] : [] },
    ]);
    this.approvals.notifyUpdatedData([step]);
    this.plans.notifyUpdatedData([{ uuid }]);
    return true;
  }
}
