import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { VisitStatus, type Visit } from '../../database/entities/visits/visit';
import { VisitPlanStatus } from '../../database/entities/visits/visit-plan';
import { CHANGED } from '../../database/local-table';
import type { Condition } from '../../database/where-query';
import { unsent } from '../../sync/row-markers';
import { wholeUnsent } from '../record-parts';
import { VisitService } from './visit.service';

/** The condition of a visit that somebody has checked out. Times that were never taken come in many ways. Fixed SQL. */
const CHECKED_OUT = "(checkout_datetime > '0000-00-00 00:00:00' AND checkout_datetime < 'N')";

/** Sets the time of a change that nobody made: right after the last synchronisation of its row. */
const REPAIRED: Condition = {
  sql: "updated_at = max(ifnull(updated_at, ''), ifnull(datetime(synced_at, '+1 second'), ''))",
  values: [],
};

/** What the app changes in visits by itself. It gives those that it has changed, which then have to be sent. */
@Injectable({ providedIn: 'root' })
export class VisitRepairs {
  private readonly database = inject(DatabaseService);
  private readonly visits = inject(VisitService);

  /**
   * Closes the other visits that the owner of a visit has in progress, now that this one is checked in: with its time,
   * or with the end of the day on which they began. One that was reopened ended when it was checked out.
   */
  completePreviousCheckedInVisits({ uuid, owner_id, checkin_datetime }: Visit): Promise<Visit[]> {
    const now = checkin_datetime ?? DateTimeHelper.utcSqlDateTimeString();
    return this.change(
      {
        sql:
          `status_id = ${VisitStatus.COMPLETED}, ` +
          `checked_out_automatically = iif(${CHECKED_OUT}, checked_out_automatically, 1), ` +
          `checkout_datetime = iif(${CHECKED_OUT}, checkout_datetime, ` +
          "iif(ifnull(date(checkin_datetime), date(?1)) = date(?1), ?1, date(checkin_datetime) || ' 23:59:59'))",
        values: [now],
      },
      {
        sql: `uuid <> ? AND owner_id = ? AND status_id = ${VisitStatus.IN_PROGRESS} AND deleted_at IS NULL`,
        values: [uuid, owner_id],
      },
    );
  }

  /**
   * Makes planned visits of the drafts whose plan is approved, and gives those that changed and have to be sent. The
   * approval must be known to the back end: a decision that a manager made here does not count before it was sent.
   * Drafts with unsent changes stay as they are, since these came too late. Nobody edited the visits that change, so
   * they count as older than whatever somebody did to them elsewhere.
   */
  async updateIncorrectDraftVisitsStatus(): Promise<Visit[]> {
    const changed = await columnValues<string>(this.database, {
      sql: `SELECT uuid FROM visits AS t WHERE status_id = ${VisitStatus.DRAFT} AND ${wholeUnsent('visits', 't')}`,
    });
    const plan = 'SELECT id FROM visit_plans AS plan WHERE plan.uuid = visit_plan_uuid';
    // What still has to leave does so with its plan, and gets the id with the answer.
    const linked = await this.change(
      { sql: `visit_plan_id = (${plan})`, values: [] },
      {
        sql: `visit_plan_id IS NULL AND NOT ${unsent('visits')} AND (${plan}) IS NOT NULL`,
        values: [],
      },
      REPAIRED,
    );
    const approved =
      `SELECT id FROM visit_plans AS plan WHERE approval_status_id = ${VisitPlanStatus.APPROVED} ` +
      `AND NOT ${unsent('plan')}`;
    const planned = await this.change(
      { sql: `status_id = ${VisitStatus.PLANNED}`, values: [] },
      {
        sql:
          `status_id = ${VisitStatus.DRAFT} AND visit_plan_id IN (${approved}) ` +
          `AND uuid NOT IN (SELECT value FROM json_each(?))`,
        values: [JSON.stringify(changed)],
      },
      REPAIRED,
    );
    const both = new Set(planned.map(({ uuid }) => uuid));
    return [...planned, ...linked.filter(({ uuid }) => !both.has(uuid))];
  }

  /** Changes the visits that a condition selects, with nobody writing in between. Both are fixed SQL. */
  private async change(
    set: Condition,
    where: Condition,
    time: Condition = { sql: CHANGED, values: [DateTimeHelper.utcSqlDateTimeString()] },
  ): Promise<Visit[]> {
    const uuids = await this.database.exclusive(async () => {
      const rows = await this.database.rows({
        sql: `SELECT uuid FROM visits WHERE ${where.sql}`,
        values: where.values,
      });
      const found = rows.map(([uuid]) => uuid as string);
      const sql = `UPDATE visits SET ${set.sql}, ${time.sql} WHERE uuid IN (SELECT value FROM json_each(?))`;
      const values = [...set.values, ...time.values, JSON.stringify(found)];
      if (found.length) await this.database.run([{ sql, values }]);
      return found;
    });
    if (!uuids.length) return [];
    this.visits.notifyUpdatedData(uuids.map((uuid) => ({ uuid })));
    return this.visits.getRepository().findByKeys(uuids);
  }
}
