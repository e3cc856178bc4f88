import { inject, Injectable } from '@angular/core';
import { UtilityService, type I18nToastOptions } from '../../core/utility.service';
import { columnValues } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { isSameSeen, seenOf } from '../../database/request-notes';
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

/** Specifications are not compared with what their users saw: they can be recalled. */
const CHANGED: Record<string, string> = {
  [VISIT_PLAN.table]: 'visitPlanDetail.message.changedMeanwhile',
  [DIRECT_ORDER.table]: 'orderDetail.message.info.changedMeanwhile',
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
    this.utility.endNotices([uuid]);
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

  /** What its user sees in a record, while he is asked whether to submit it. */
  async seen({ table }: Approvable, uuid: string): Promise<string | null> {
    const sql = `SELECT ${seenOf(table, '?')}`;
    return (await columnValues<string | null>(this.database, { sql, values: [uuid] }))[0];
  }

  /**
   * Whether the approval of a record can be asked for, once its user has said so. If not, he has been told: it may be
   * submitted by now, or others may have changed it since he saw it. An earlier request was for what he saw then.
   */
  async mayRequest(kind: Approvable, uuid: string, seen: string | null): Promise<boolean> {
    if (!(await this.mayChange(kind, uuid, null))) return false;
    if (isSameSeen(seen, await this.seen(kind, uuid))) return true;
    await this.tellChanged(kind, uuid);
    return false;
  }

  /** Takes a request back where others have changed the record since. Resolves to whether they have. */
  async endUntrue(kind: Approvable, uuid: string): Promise<boolean> {
    const sql = 'SELECT seen FROM request_notes WHERE uuid = ?';
    const [seen] = await columnValues<string>(this.database, { sql, values: [uuid] });
    if (seen === undefined || isSameSeen(seen, await this.seen(kind, uuid))) return false;
    if (await this.takeBack(kind, uuid, null)) await this.tellChanged(kind, uuid);
    return true;
  }

  tellChanged(kind: Approvable, uuid: string): Promise<void> {
    return this.tellNotSubmitted(kind, uuid, CHANGED[kind.table]);
  }

  /** Tells why a record was not submitted, by the name that its user knows. */
  async tellNotSubmitted({ table }: Approvable, uuid: string, key: string, why: object = {}): Promise<void> {
    const name = table === DIRECT_ORDER.table ? '(SELECT name FROM accounts WHERE id = account_id)' : 'name';
    const sql = `SELECT ${name} FROM ${table} WHERE uuid = ?`;
    const [known] = await columnValues<string | null>(this.database, { sql, values: [uuid] });
    const parameters = { name: known ?? '', ...why };
    this.utility.presentI18nToast({ key, parameters, color: 'danger', stays: true, place: uuid });
  }
}
