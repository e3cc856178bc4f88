import { inject, Injectable } from '@angular/core';
import { UtilityService, type I18nToastOptions } from '../../core/utility.service';
import { columnValues } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { ViewUpdateService } from '../../database/view-update.service';
import { withdrawSuccess } from '../../sync/queue/withdraw-success';
import { ASKED, DIRECT_ORDER, SPECIFICATION, VISIT_PLAN, type Approvable } from './approvables';

const TAKEN_BACK = {
  [VISIT_PLAN.table]: 'visitPlanDetail.message.requestTakenBack',
  [SPECIFICATION.table]: 'specifications.message.info.requestTakenBack',
  [DIRECT_ORDER.table]: 'orderDetail.message.info.requestTakenBack',
};
const SUBMITTED = {
  [VISIT_PLAN.table]: 'visitPlanDetail.message.submittedMeanwhile',
  [SPECIFICATION.table]: 'specifications.message.info.locked',
  [DIRECT_ORDER.table]: 'orderDetail.message.info.changeNotSaved',
};

/** Tells that a plan is a draft again, since a part of it was refused. Untrue as soon as it is submitted once more. */
export const PLAN_NOT_ACCEPTED = 'visitPlanDetail.message.notAccepted';

const takenBack = ({ table }: Approvable): I18nToastOptions => ({ key: TAKEN_BACK[table], color: 'warning' });

const { IN_APPROVAL, APPROVED, IN_CANCELATION } = ApprovalStatus;
const IS_SUBMITTED = `(ifnull(approval_status_id, 0) IN (${[IN_APPROVAL, APPROVED, IN_CANCELATION].join()}))`;

/** The requests for approval that wait here until the back end has answered them. */
@Injectable({ providedIn: 'root' })
export class ApprovalRequests {
  private readonly database = inject(DatabaseService);
  private readonly utility = inject(UtilityService);
  private readonly views = inject(ViewUpdateService);

  /**
   * Whether a record, or anything that belongs to it, can still be changed; if not, its user has been told. Ask right
   * before each change, after all windows and questions: its request may have left while they were open. One that still
   * waits is taken back, with the `notice`, or with none where the user deletes the record or submits it again.
   */
  async mayChange(kind: Approvable, uuid: string, notice?: I18nToastOptions | null): Promise<boolean> {
    await this.takeBack(kind, uuid, notice);
    const sql = `SELECT request_approval IS ${ASKED} OR ${IS_SUBMITTED} FROM ${kind.table} WHERE uuid = ? AND deleted_at IS NULL`;
    const [isLocked] = await columnValues<number>(this.database, { sql, values: [uuid] });
    if (isLocked === 0) return true;
    const key = isLocked ? SUBMITTED[kind.table] : 'records.removed';
    this.utility.presentI18nToast({ key, color: 'warning' });
    return false;
  }

  /**
   * Takes back a request for approval that has not left yet: its user asked for the approval of what he saw then. He is
   * told to ask again, or the `notice`. A request that may have reached the back end stays. Resolves to whether there was
   * one to take back.
   */
  async takeBack(kind: Approvable, uuid: string, notice: I18nToastOptions | null = takenBack(kind)): Promise<boolean> {
    const sql = `UPDATE ${kind.table} SET request_approval = 0 WHERE uuid = ? AND request_approval = 1 AND NOT ${IS_SUBMITTED}`;
    const isTaken = await this.database.exclusive(async () => {
      const { changes } = await this.database.run([{ sql, values: [uuid] }]);
      if (changes) await this.database.run([withdrawSuccess(uuid)]);
      return changes > 0;
    });
    if (isTaken) this.views.wrote({ [kind.table]: [uuid] });
    if (isTaken && notice) this.utility.presentI18nToast(notice);
    return isTaken;
  }

  tellTakenBack(kind: Approvable): void {
    this.utility.presentI18nToast(takenBack(kind));
  }
}
