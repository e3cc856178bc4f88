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

  /**
   * The step that the logged user can end. It may name somebody else, as when a representative has changed teams. After
   * he has handed the plan on, it is up to the other manager.
   */
  async pendingStep({ uuid }: Plan): Promise<Approval | null> {
    const user = await this.users.getAuthenticatedUserP();
    const inApproval = { uuid, approval_status_id: VisitPlanStatus.IN_APPROVAL, deleted_at: null };
    const plan = await this.plans.findOneLocalP(inApproval);
    if (!plan?.id || !user?.id) return null;
    const ofPlan = { approvable_type: VISIT_PLAN.type, approvable_id: plan.id, deleted_at: null };
    const steps = await this.approvals.findLocalP(ofPlan);
    const waiting = steps.filter(({ status_id }) => status_id === ApprovalStepStatus.PENDING);
    const own = steps.filter(({ approver_id }) => approver_id === user.id);
    const hasHandedOn = own.some(({ status_id }) => status_id === ApprovalStepStatus.REASSIGNED);
    const isUpToOthers = hasHandedOn || plan.owner_id === user.id;
    return waiting.find((step) => own.includes(step)) ?? (isUpToOthers ? null : (waiting[0] ?? null));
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
