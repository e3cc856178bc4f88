import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { VisitStatus } from '../../database/entities/visits/visit';
import type { VisitPlan } from '../../database/entities/visits/visit-plan';
import type { ColumnValue } from '../../database/table-info';
import { AssortmentPlanService } from '../accounts/assortment-plan.service';
import { dayPeriod } from './visit-periods';

/** What a user weighs when he plans a visit to an account. */
export interface AccountPlanning {
  /** Visits of the plan. */
  visits: number;
  /** The day until which the account is or was visited, by whomever: "YYYY-MM-DD". */
  visitedUntil?: string;
  /** The user's day of the last visit that took place. */
  lastVisit?: string;
  /** What should be sold in the month of the plan. */
  salesPlan: number;
}

const LISTED = 'IN (SELECT value FROM json_each(?))';
const IN_PLAN = 'FROM visits AS visit WHERE visit.visit_plan_uuid = ? AND visit.deleted_at IS NULL';
/** Visits that took place or will, with their times. */
const REAL_VISITS =
  'FROM visits AS visit JOIN calendar_events AS event ON event.eventable_uuid = visit.uuid AND event.deleted_at IS NULL ' +
  'WHERE visit.deleted_at IS NULL AND visit.status_id ' +
  `IN (${[VisitStatus.COMPLETED, VisitStatus.PLANNED, VisitStatus.IN_PROGRESS].join()})`;

/** What is known of accounts for the planning of visits: a few queries for many of them, and none for each. */
@Injectable({ providedIn: 'root' })
export class AccountPlanningService {
  private readonly assortmentPlans = inject(AssortmentPlanService);
  private readonly database = inject(DatabaseService);

  async of(accountIds: (number | null)[], plan: VisitPlan): Promise<Map<number, AccountPlanning>> {
    const ids = JSON.stringify(accountIds);
    const month = this.assortmentPlans.getMonthId((plan.month ?? 1) - 1);
    const [visits, visitedUntil, lastVisits, salesPlans] = await Promise.all([
      this.byAccount<number>(`SELECT account_id, count(*) ${IN_PLAN} AND account_id ${LISTED} GROUP BY account_id`, [
        plan.uuid,
        ids,
      ]),
      this.byAccount<string>(
        `SELECT visit.account_id, max(date(event."end")) ${REAL_VISITS} AND visit.account_id ${LISTED} GROUP BY visit.account_id`,
        [ids],
      ),
      // Times that were never taken come as "0000-00-00 00:00:00" or as "N/A".
      this.byAccount<string>(
        `SELECT account_id, max(checkout_datetime) FROM visits WHERE account_id ${LISTED} AND deleted_at IS NULL ` +
          "AND status_id = ? AND checkout_datetime > '0000-00-00 00:00:00' AND checkout_datetime < 'N' GROUP BY account_id",
        [ids, VisitStatus.COMPLETED],
      ),
      this.byAccount<number>(
        `SELECT account_id, sum(total_value) FROM assortment_plans WHERE account_id ${LISTED} AND deleted_at IS NULL ` +
          'AND month = ? AND year = ? GROUP BY account_id',
        [ids, month, plan.year],
      ),
    ]);
    return new Map(
      (accountIds as number[]).map((id) => [
        id,
        {
          visits: visits.get(id) ?? 0,
          visitedUntil: visitedUntil.get(id),
          lastVisit: localDay(lastVisits.get(id)),
          salesPlan: salesPlans.get(id) ?? 0,
        },
      ]),
    );
  }

  /** The accounts that the plan visits: on any day, or on one of the user's. */
  plannedAccounts({ uuid }: Pick<VisitPlan, 'uuid'>, day?: string): Promise<number[]> {
    if (!day) return this.ids(`SELECT DISTINCT account_id ${IN_PLAN}`, [uuid]);
    const { from, to } = dayPeriod(day);
    return this.ids(
      `SELECT DISTINCT account_id ${IN_PLAN} AND EXISTS (SELECT 1 FROM calendar_events AS event WHERE ` +
        'event.eventable_uuid = visit.uuid AND event.deleted_at IS NULL AND event.start >= ? AND event.start < ?)',
      [uuid, from, to],
    );
  }

  /** The accounts that have as many visits in the plan as they should get, or more. */
  fullyPlannedAccounts({ uuid }: Pick<VisitPlan, 'uuid'>): Promise<number[]> {
    return this.ids(
      `SELECT planned.account_id FROM (SELECT account_id, count(*) AS visits ${IN_PLAN} GROUP BY account_id) AS planned ` +
        'JOIN accounts AS account ON account.id = planned.account_id AND account.engagement_target <= planned.visits',
      [uuid],
    );
  }

  /** The accounts that are visited after a day, or were. */
  accountsVisitedAfter(day: string): Promise<number[]> {
    return this.ids(`SELECT DISTINCT visit.account_id ${REAL_VISITS} AND date(event."end") > ?`, [day]);
  }

  private async byAccount<Value>(sql: string, values: ColumnValue[]): Promise<Map<number, Value>> {
    return new Map((await this.database.rows({ sql, values })) as [number, Value][]);
  }

  private ids(sql: string, values: ColumnValue[]): Promise<number[]> {
    return columnValues<number>(this.database, { sql, values });
  }
}

const localDay = (utcDateTimeString: string | undefined) =>
  utcDateTimeString && DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString }).slice(0, 10);
