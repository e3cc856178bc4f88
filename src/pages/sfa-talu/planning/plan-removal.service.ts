import { inject, Injectable } from '@angular/core';
import type { VisitPlan } from '../../../database/entities/visits/visit-plan';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { VisitPlanService } from '../../../services/visits/visit-plan.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';

/** Deletes a plan with all its visits, if the user is sure. */
@Injectable({ providedIn: 'root' })
export class PlanRemoval {
  private readonly confirm = inject(ConfirmService);
  private readonly plans = inject(VisitPlanService);
  private readonly savedRecords = inject(SavedRecordsService);

  /** Resolves to whether the plan is gone. */
  async remove(plan: VisitPlan): Promise<boolean> {
    const question = 'visitPlanningTalu.message.dialog.deleteVisitPlan';
    if (!(await this.confirm.askFor(question, { destructive: true }))) return false;
    await this.plans.deleteVisitPlanAndRelatedData(plan);
    await this.savedRecords.send(plan, 'at once');
    return true;
  }
}
