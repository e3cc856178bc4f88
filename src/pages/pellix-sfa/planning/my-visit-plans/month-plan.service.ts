/*
 * Offers the months that can be planned and makes a plan for one of them, on request with the
 * visits of an earlier plan. `choices` reads the user's plans once and takes both lists from them.
 * `create` first makes sure that the month is free, then builds plan and visits in memory, hands
 * them over together and has the plan recounted. Visits keep their weekday and their order, but
 * not their status or time.
 */
import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { dayjs } from '../../../../core/time-zone';
import { VisitPlan, VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { NOT_DELETED } from '../../../../database/where-query';
import { AccountService } from '../../../../services/accounts/account.service';
import { StoreCalendarEventService, type VisitOnDay } from '../../../../services/visits/store-calendar-event.service';
import { LIVE_EVENT } from '../../../../services/visits/visit-joins';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { VisitService } from '../../../../services/visits/visit.service';
import { AuthenticatedUserService } from '../../../../session/authenticated-user.service';
import { PlanChanges } from '../plan-changes.service';
import { templateDays } from './template-days';

const DAY = 'YYYY-MM-DD';
/** This month and the next ones can be planned, and the plans of as many months back are templates. */
const MONTHS = 3;

export interface PlanChoices {
  /** The first days of the months without a plan. */
  months: string[];
  /** Earlier plans, the newest first. */
  templates: VisitPlan[];
}

/** Makes the plans of the logged user, each for a whole month. */
@Injectable({ providedIn: 'root' })
export class MonthPlanService {
  private readonly accounts = inject(AccountService);
  private readonly changes = inject(PlanChanges);
  private readonly events = inject(StoreCalendarEventService);
  private readonly plans = inject(VisitPlanService);
  private readonly users = inject(AuthenticatedUserService);
  private readonly visits = inject(VisitService);

  async choices(): Promise<PlanChoices> {
    // The day is the user's own, but it is calculated with in UTC, so that no change of summer
    // time shifts a month.
    const thisMonth = dayjs.utc(DateTimeHelper.localSqlDateString()).startOf('month');
    // There is no upper limit, so plans of coming months are among the templates too. In May the
    // limit is 1 February: a plan that ended on 28 February is in, one of January is not.
    const templates = await this.plans.findLocalWhereP({
      condition: 'AND',
      rules: [
        NOT_DELETED,
        { property: 'owner_id', operator: '=', value: await this.me() },
        { property: 'end_date', operator: '>=', value: thisMonth.subtract(MONTHS, 'month').format(DAY) },
      ],
      orderBy: { sort: 'start_date', order: 'DESC' },
    });
    // Compares first days as text, which works as both sides are written as `YYYY-MM-DD`.
    const planned = new Set(templates.map(({ start_date }) => start_date));
    const months = Array.from({ length: MONTHS }, (_, ahead) => thisMonth.add(ahead, 'month').format(DAY));
    return { months: months.filter((month) => !planned.has(month)), templates };
  }

  /** The plan of a month, with visits as in the template; nothing when the month has one already. */
  async create(month: string, template?: VisitPlan): Promise<VisitPlan | null> {
    // `month` has to be the first day of the month, as it becomes the start of the plan. Months
    // count from 0 here and from 1 in the plan.
    const first = dayjs.utc(month);
    const owner_id = await this.me();
    const ofMonth = { owner_id, month: first.month() + 1, year: first.year() };
    // A deleted plan does not keep its month taken.
    if (await this.plans.findOneLocalP({ ...ofMonth, deleted_at: null })) return null;
    // The uuid is made here because the visits refer to it before anything is stored.
    const plan = new VisitPlan({
      ...ofMonth,
      uuid: crypto.randomUUID(),
      name: monthName(month),
      approval_status_id: VisitPlanStatus.DRAFT,
      created_by_id: owner_id,
      start_date: month,
      end_date: first.endOf('month').format(DAY),
    });
    // Without a template the list is empty, and the plan is handed over all the same. The recount
    // comes last, when the visits it has to count have been handed over.
    const visits = template ? await this.visitsAsIn(template, plan) : [];
    await this.events.createVisitPlanEvents(visits, [{ type: VisitPlan, records: [plan] }]);
    return this.changes.recount(plan);
  }

  /** Of an account that is not on the device nothing is known that a visit needs. */
  private async visitsAsIn(template: VisitPlan, { uuid, start_date }: VisitPlan): Promise<VisitOnDay[]> {
    // Sorted, because the new places are given in the order in which the visits come. Grouped by
    // uuid, so a visit with several events is taken once.
    const visits = await this.visits.findLocalWhereP(
      {
        condition: 'AND',
        rules: [NOT_DELETED, { property: 'visit_plan_uuid', operator: '=', value: template.uuid }],
        groupBy: 'uuid',
        orderBy: { sort: 'sort_order' },
      },
      [LIVE_EVENT],
    );
    const rules = [NOT_DELETED, { property: 'id', operator: 'in', value: visits.map(({ account_id }) => account_id) }];
    const accounts = await this.accounts.findLocalWhereP({ condition: 'AND', rules });
    const accountById = new Map(accounts.map((account) => [account.id, account]));
    const days = templateDays(template.start_date!, start_date!);
    // The next free place of each new day.
    const ordered = new Map<string, number>();
    // Drops a visit without a known account, without a start, or on a day that has no counterpart
    // in the new month. The place is counted up after that check, so dropped visits leave no gaps:
    // places 2, 3 and 5 with the middle one dropped become 0 and 1.
    return visits.flatMap(({ account_id, calendar_event_start: start }) => {
      const account = accountById.get(account_id);
      // The date is cut off after the change to local time: in Budapest, 22:30 UTC on 5 May
      // belongs to 6 May.
      const from = start && DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString: start }).slice(0, 10);
      const date = from && days.get(from);
      if (!account || !date) return [];
      const order = ordered.get(date) ?? 0;
      ordered.set(date, order + 1);
      return { account, date, order, visitPlanUuid: uuid, syncToO365: true };
    });
  }

  private async me(): Promise<number> {
    // Needs a logged user and throws without one; both callers ask before they write anything.
    return (await this.users.getAuthenticatedUserP())!.id!;
  }
}

/** "Feb 2026", in the language in use. */
export const monthName = (day: string): string =>
  DateTimeHelper.formatSqlDateString({ format: 'MMM YYYY', sqlDatetime: day });
