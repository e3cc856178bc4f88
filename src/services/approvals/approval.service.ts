import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AppName, AppStateService } from '../../core/app-state.service';
import { UtilityService } from '../../core/utility.service';
import { Approval, ApprovalStatus, ApprovalStepStatus, ApprovalType } from '../../database/entities/approvals/approval';
import { joinById, NOT_DELETED } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { rule } from '../../sync/remote-query';
import { DIRECT_ORDER, SPECIFICATION, VISIT_PLAN, type Approvable } from './approvables';
import { ApprovalCalls, type ApprovalOptions } from './approval-calls.service';

/** A step with its approver, where he is on the device. */
export type Decision = Approval & { approver_fullname?: string | null };

const stepsOf = ({ table, type }: Approvable): ParentRows => ({
  field: 'approvable_id',
  ids: `SELECT id FROM ${table} AS t WHERE id IS NOT NULL AND deleted_at IS NULL`,
  rules: [rule('approvable_type', 'equal', type, 'string')],
});

/**
 * Steps of the records that wait for a decision. They may be older than the last read, as they belong to the approver.
 * Those of rejected records tell why, and a step that waits here is read as well after its record was decided.
 */
export const openStepsOf = (kind: Approvable): ParentRows => ({
  ...stepsOf(kind),
  ids:
    `${stepsOf(kind).ids} AND (approval_status_id IN (${ApprovalStatus.IN_APPROVAL}, ${ApprovalStatus.REJECTED}) ` +
    `OR EXISTS (SELECT 1 FROM approvals WHERE approvable_id = t.id AND approvable_type = ? AND status_id = ${ApprovalStepStatus.PENDING}))`,
  values: [kind.type],
  always: true,
});

/** The steps by which visit plans are approved, and the calls that start or recall an approval. */
@Injectable({ providedIn: 'root' })
export class ApprovalService extends BaseRemoteModelService<Approval> {
  private readonly appState = inject(AppStateService);
  protected readonly calls = inject(ApprovalCalls);
  protected readonly utility = inject(UtilityService);

  readonly modelType = Approval;
  readonly tableAlias = 'approval';
  readonly modelApiPath = 'approvals';
  readonly modelStorageKey: string = 'approvals';

  protected override async parents(): Promise<ParentRows[]> {
    const { name } = await firstValueFrom(this.appState.appInfo$);
    const own = openStepsOf(VISIT_PLAN);
    return name === AppName.SFA ? [own, stepsOf(VISIT_PLAN)] : [own, openStepsOf(SPECIFICATION)];
  }

  protected override ownRows(): string {
    return `t.approvable_type <> '${DIRECT_ORDER.type}'`;
  }

  /** Only decisions about plans are made here. Whoever decides knows the plan, but not that it has steps. */
  protected override async tellLoss(uuid: string): Promise<void> {
    const sql = 'SELECT uuid, name FROM visit_plans WHERE id = (SELECT approvable_id FROM approvals WHERE uuid = ?)';
    const key = 'visitPlanDetail.message.approvalDataNotUpdated';
    for (const [place, visitPlan] of await this.databaseService.rows({ sql, values: [uuid] }))
      this.utility.presentI18nToast({ key, color: 'warning', parameters: { visitPlan }, place });
  }

  /** Who approved or rejected a record last, when and why. `id` is that of the back end. */
  latestDecision(kind: Approvable, id: number | null): Promise<Decision | null> {
    return this.latestStep(kind, id, [ApprovalStepStatus.APPROVED, ApprovalStepStatus.REJECTED]);
  }

  async latestStep({ type }: Approvable, id: number | null, value: ApprovalStepStatus[]): Promise<Decision | null> {
    if (!id) return null;
    const [step] = await this.findLocalWhereP(
      {
        condition: 'AND',
        rules: [
          NOT_DELETED,
          { property: 'approvable_type', operator: '=', value: type },
          { property: 'approvable_id', operator: '=', value: id },
          { property: 'type_id', operator: '=', value: ApprovalType.APPROVAL },
          { property: 'status_id', operator: 'in', value },
        ],
        orderBy: { sort: 'updated_at', order: 'DESC' },
        limit: 1,
      },
      joinById('users', ['approver']),
    );
    return step ?? null;
  }

  /** Each resolves to whether the approvals came out as the user wished. */
  synchronizeVisitPlanApprovals(options: ApprovalOptions = {}): Promise<boolean> {
    return this.calls.make(VISIT_PLAN, options);
  }

  synchronizeSpecificationApprovals(options: ApprovalOptions = {}): Promise<boolean> {
    return this.calls.make(SPECIFICATION, options);
  }

  synchronizeDirectOrderApprovals(options: ApprovalOptions = {}): Promise<boolean> {
    return this.calls.make(DIRECT_ORDER, options);
  }
}
