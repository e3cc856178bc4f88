import { inject, Injectable } from '@angular/core';
import type { VisitPlan } from '../../../database/entities/visits/visit-plan';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { VISIT_PLAN } from '../../../services/approvals/approvables';
import { ApprovalRequests } from '../../../services/approvals/approval-requests.service';
import { VisitPlanService } from '../../../services/visits/visit-plan.service';

/** Asks before a plan is removed. */
export const REMOVE_PLAN = 'visitPlanningTalu.message.dialog.deleteVisitPlan';

/** What follows from a change of a plan. It leaves at once, with its visits. */
@Injectable({ providedIn: 'root' })
export class PlanChanges {
  private readonly plans = inject(VisitPlanService);
  private readonly requests = inject(ApprovalRequests);
  private readonly savedRecords = inject(SavedRecordsService);

  /**
   * Whether the plan can still be changed; if not, its user has been told. Asked right before each change, after all
   * questions. A plan that waits to be submitted is a draft again: its manager was to approve what the user saw.
   */
  mayChange({ uuid }: Pick<VisitPlan, 'uuid'>): Promise<boolean> {
    return this.requests.mayChange(VISIT_PLAN, uuid);
  }

  /** The same before the plan as a whole is submitted, adjusted or deleted: nobody has to submit it once more then. */
  mayReplace({ uuid }: Pick<VisitPlan, 'uuid'>): Promise<boolean> {
    return this.requests.mayChange(VISIT_PLAN, uuid, null);
  }

  /** The plan has other visits than before. Gives it with its new figures. */
  async recount(plan: VisitPlan): Promise<VisitPlan> {
    const counted = await this.plans.updateVisitPlanWithVisitsInfo(plan);
    await this.savedRecords.send(counted, 'at once');
    return counted;
  }

  /** Deletes the plan with all its visits. Resolves to whether it still could be. */
  async remove(plan: VisitPlan): Promise<boolean> {
    if (!(await this.mayReplace(plan))) return false;
    await this.plans.deleteVisitPlanAndRelatedData(plan);
    await this.savedRecords.send(plan, 'at once');
    return true;
  }
}
