import { inject, Injectable } from '@angular/core';
import type { VisitPlan } from '../../../database/entities/visits/visit-plan';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { VisitPlanService } from '../../../services/visits/visit-plan.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';

/** What follows from a change of a plan. It leaves at once, with its visits. */
@Injectable({ providedIn: 'root' })
export class PlanChanges {
  private readonly confirm = inject(ConfirmService);
  private readonly plans = inject(VisitPlanService);
  private readonly savedRecords = inject(SavedRecordsService);

  /** The plan has other visits than before. Gives it with its new figures. */
  async recount(plan: VisitPlan): Promise<VisitPlan> {
    const counted = await this.plans.updateVisitPlanWithVisitsInfo(plan);
    await this.savedRecords.send(counted, 'at once');
    return counted;
  }

  /** Deletes the plan with all its visits, if the user is sure. Resolves to whether it is gone. */
  async remove(plan: VisitPlan): Promise<boolean> {
    const question = 'visitPlanningTalu.message.dialog.deleteVisitPlan';
    if (!(await this.confirm.askFor(question, { destructive: true }))) return false;
    await this.plans.deleteVisitPlanAndRelatedData(plan);
    await this.savedRecords.send(plan, 'at once');
    return true;
  }
}
