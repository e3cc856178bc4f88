import { Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { dayjs } from '../../core/time-zone';
import { VisitStatus, type Visit } from '../../database/entities/visits/visit';
import { VisitPlanStatus, type VisitPlan } from '../../database/entities/visits/visit-plan';
import { liveIds } from '../../database/sql';
import { NOT_DELETED, where, type JoinRelation, type WhereQuery, type WhereRule } from '../../database/where-query';
import type { ParentRows } from '../../sync/known-parents';
import { changedSince, type RemoteQuery } from '../../sync/remote-query';
import type { RowSource } from '../../sync/row-source';
import { dayPeriod } from './visit-periods';
import { ACCOUNT_HOLDER, LIVE_EVENT, MAIN_ADDRESS, MAIN_CONTACT, OWNER, PLAN, VISITED_ACCOUNT } from './visit-joins';
import { EVENT_ROWS, VISIT_ROWS } from './visit-source';
import { VisitService } from './visit.service';

/** The plan, by its uuid. Where no days are asked for, its first and last one have to be there as well. */
type PlanKey = Pick<VisitPlan, 'uuid'> & Partial<VisitPlan>;

const PLAN_JOINS = [LIVE_EVENT, VISITED_ACCOUNT, OWNER, MAIN_CONTACT, MAIN_ADDRESS];

/**
 * The visits of plans. Those to stores are stored at 12:00 of their day, whatever the time zone. Days are "YYYY-MM-DD".
 */
@Injectable({ providedIn: 'root' })
export class StoreVisitService extends VisitService {
  override readonly readPath = 'mobile-app/store-visits';
  override readonly modelStorageKey = 'store-visits';
  override readonly apiIncludes = ['calendarEvent'];
  protected override readonly sentByThis = "ifnull(t.visit_plan_uuid, '') <> ''";

  protected override async window(since: string): Promise<RemoteQuery> {
    return changedSince(since);
  }

  /** A plan that is handed on to another manager reaches his device long after its visits were written. */
  protected override parents(): ParentRows {
    return { field: 'visit_plan_id', ids: liveIds('visit_plans'), besides: true };
  }

  protected override source(): RowSource {
    return { ...VISIT_ROWS, includes: [EVENT_ROWS] };
  }

  override async synchronizeP(): Promise<void> {
    await super.synchronizeP();
    await this.removeGoneDrafts();
  }

  /** The plan's visits of one day, between two, or all. */
  findLocalByVisitPlan(plan: PlanKey, from?: string, to?: string): Promise<Visit[]> {
    if (from) return this.findLocalByVisitPlanBetween(plan, from, to ?? from);
    return this.findLocalByVisitPlanBetween(plan, plan.start_date ?? '', plan.end_date ?? '');
  }

  findLocalByVisitPlanBetween({ uuid }: PlanKey, from: string, to: string): Promise<Visit[]> {
    return this.planned([
      where('visit_plan_uuid', '=', uuid),
      where('calendar_event.start', '>=', `${from.slice(0, 10)} 12:00:00`),
      where('calendar_event.start', '<=', `${to.slice(0, 10)} 12:00:00`),
    ]);
  }

  /** What is to be done on a day, by whatever plan that was not rejected. */
  findLocalByDate(date: string): Promise<Visit[]> {
    const rules = [
      where('calendar_event.start', '>=', `${date} 00:00:00`),
      where('calendar_event.start', '<=', `${date} 23:59:59`),
      where('status_id', '!=', VisitStatus.DRAFT),
      where('visit_plan.approval_status_id', '!=', VisitPlanStatus.REJECTED),
    ];
    return this.planned(rules, [PLAN]);
  }

  /** The plan's visits on a day of the user, at whatever time. */
  findLocalDayByVisitPlan({ visitPlan, date }: { visitPlan: Pick<VisitPlan, 'uuid'>; date: string }): Promise<Visit[]> {
    const { from, to } = dayPeriod(date);
    const rules = [
      where('visit_plan_uuid', '=', visitPlan.uuid),
      where('calendar_event.start', '>=', from),
      where('calendar_event.start', '<', to),
    ];
    return this.planned(rules, [ACCOUNT_HOLDER]);
  }

  /** The visits that took place at the account within a year, newest first. Joined with their time. */
  recentOf(accountId: number): WhereQuery {
    const yearAgo = dayjs.utc(DateTimeHelper.utcSqlDateTimeString()).subtract(1, 'year').format('YYYY-MM-DD HH:mm:ss');
    const rules = [
      NOT_DELETED,
      where('account_id', '=', accountId),
      where('status_id', '=', VisitStatus.COMPLETED),
      where('calendar_event.end', '>=', yearAgo),
    ];
    return { condition: 'AND', rules, orderBy: { sort: 'calendar_event.end', order: 'DESC' } };
  }

  /** How many visits the account had within a year. */
  countLatestByAccount(accountId: number): Promise<number> {
    return this.countWhereP(this.recentOf(accountId), [LIVE_EVENT]);
  }

  /** Live visits in the order of their day; a store with two main contacts comes once. */
  private planned(rules: WhereRule[], also: JoinRelation[] = []): Promise<Visit[]> {
    return this.findLocalWhereP(
      {
        condition: 'AND',
        rules: [NOT_DELETED, ...rules],
        groupBy: 'uuid',
        orderBy: { sort: 'sort_order' },
      },
      [...PLAN_JOINS, ...also],
    );
  }
}
