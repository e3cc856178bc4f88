import { inject, Injectable } from '@angular/core';
import { UtilityService, type I18nToastOptions } from '../../core/utility.service';
import { write } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { ViewUpdateService } from '../../database/view-update.service';
import { DIRECT_ORDER, SPECIFICATION, VISIT_PLAN, type Approvable } from './approvables';

const TAKEN_BACK = {
  [VISIT_PLAN.table]: 'visitPlanDetail.message.requestTakenBack',
  [SPECIFICATION.table]: 'specifications.message.info.requestTakenBack',
  [DIRECT_ORDER.table]: 'orderDetail.message.info.requestTakenBack',
};

const takenBack = ({ table }: Approvable): I18nToastOptions => ({ key: TAKEN_BACK[table], color: 'warning' });

/** The requests for approval that wait here until the back end has answered them. */
@Injectable({ providedIn: 'root' })
export class ApprovalRequests {
  private readonly database = inject(DatabaseService);
  private readonly utility = inject(UtilityService);
  private readonly views = inject(ViewUpdateService);

  /**
   * Takes back a request for approval that has not left yet. Call it right before the record, or anything that belongs
   * to it, is changed: its user asked for the approval of what he saw then. He is told to ask again, or the `notice`. A
   * request that may have reached the back end stays.
   */
  async takeBack(kind: Approvable, uuid: string, notice = takenBack(kind)): Promise<void> {
    const sql = `UPDATE ${kind.table} SET request_approval = 0 WHERE uuid = ? AND request_approval = 1`;
    const { changes } = await write(this.database, [{ sql, values: [uuid] }]);
    if (!changes) return;
    this.views.wrote({ [kind.table]: [uuid] });
    this.utility.presentI18nToast(notice);
  }

  tellTakenBack(kind: Approvable): void {
    this.utility.presentI18nToast(takenBack(kind));
  }
}
