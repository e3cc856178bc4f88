import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { dayjs } from '../../core/time-zone';
import { columnValues, write } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { VisitStatus, type Visit } from '../../database/entities/visits/visit';
import type { VisitPlan } from '../../database/entities/visits/visit-plan';
import type { TemplateDay } from '../../database/entities/visits/visit-plan-template';
import { CHANGED } from '../../database/local-table';
import { NOT_DELETED } from '../../database/where-query';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { AccountStoreService } from '../accounts/account-store.service';
import { MAIN_ADDRESS, type Store } from '../accounts/stores';
import { StoreVisitService } from './store-visit.service';
import type { NewVisit } from './whole-visits';

type Plan = Pick<VisitPlan, 'uuid'>;
export type PlannedStore = Pick<Store, 'id' | 'account_full_name' | 'address_address'>;

/** Days as "YYYY-MM-DD", both included. */
export interface DayRange {
  from: string;
  to: string;
}

const FORMAT = 'YYYY-MM-DD';

/** Where a plan puts its visits: at noon of their day, the same in every zone. */
const startOn = (day: string) => `${day} 12:00:00`;

/** Puts stores into the days of a plan, and gives those days back as a template. */
@Injectable({ providedIn: 'root' })
export class StorePlanningService {
  private readonly database = inject(DatabaseService);
  private readonly stores = inject(AccountStoreService);
  private readonly users = inject(AuthenticatedUserService);
  private readonly visits = inject(StoreVisitService);

  /** After those that the day has already. */
  async add(plan: Plan, day: string, stores: PlannedStore[]): Promise<void> {
    const [last] = await columnValues<number | null>(this.database, {
      sql: `SELECT max(visit.sort_order) ${VISITS_BETWEEN}`,
      values: valuesOf(plan, { from: day, to: day }),
    });
    const owner = await this.owner();
    const first = (last ?? -1) + 1;
    const visits = stores.map((store, place) => newVisit({ plan, owner, day, store, place: first + place }));
    await this.visits.saveWholeVisits(visits);
  }

  /** The visits of a day take the order in which they are given. */
  async order(visits: Pick<Visit, 'uuid'>[]): Promise<void> {
    const sql =
      `UPDATE visits SET sort_order = place.key, ${CHANGED} FROM json_each(?) AS place ` +
      'WHERE visits.uuid = place.value AND visits.sort_order IS NOT place.key';
    const values = [DateTimeHelper.utcSqlDateTimeString(), JSON.stringify(visits.map(({ uuid }) => uuid))];
    await write(this.database, [{ sql, values }]);
    this.visits.notifyUpdatedData(visits);
  }

  /**
   * Fills the days from a template. What was planned on them goes, also where the template has no store. False when a
   * store of the template is no longer here: then everything stays as it is.
   */
  async load(plan: Plan, week: TemplateDay[], range: DayRange): Promise<boolean> {
    const ids = new Set(week.flatMap(({ account_ids }) => account_ids));
    const found = await this.stores.findLocalWhereP(
      { condition: 'AND', rules: [NOT_DELETED, { property: 'id', operator: 'in', value: [...ids] }] },
      [MAIN_ADDRESS],
    );
    const stores = new Map(found.map((store) => [store.id, store]));
    if (stores.size < ids.size) return false;

    const owner = await this.owner();
    const visits = daysOf(range).flatMap((date) => {
      const day = date.format(FORMAT);
      const planned = week.find(({ weekday }) => weekday === date.isoWeekday())?.account_ids ?? [];
      return planned.map((id, place) => newVisit({ plan, owner, day, store: stores.get(id)!, place }));
    });
    const replaced = await columnValues<string>(this.database, {
      sql: `SELECT visit.uuid ${VISITS_BETWEEN}`,
      values: valuesOf(plan, range),
    });
    await this.visits.replaceVisits(replaced, visits);
    return true;
  }

  /** The days on which the plan has visits, whatever its range is now. */
  async plannedDays({ uuid }: Plan): Promise<string[]> {
    const sql = `SELECT DISTINCT substr(event.start, 1, 10) ${VISITS_BETWEEN} ORDER BY 1`;
    return columnValues<string>(this.database, { sql, values: [uuid, '', '9999'] });
  }

  /** The stores of seven days, Monday first. */
  async weekOf({ uuid }: Plan, days: string[]): Promise<TemplateDay[]> {
    const rows = await this.database.rows({
      sql: `SELECT event.start, visit.account_id ${VISITS_BETWEEN} ORDER BY visit.sort_order, visit.rowid`,
      values: valuesOf({ uuid }, { from: days[0], to: days[6] }),
    });
    return days.map((day, place) => ({
      weekday: place + 1,
      account_ids: rows.filter(([start]) => start === startOn(day)).map(([, account]) => account as number),
    }));
  }

  private async owner(): Promise<number | null> {
    return (await this.users.getAuthenticatedUserP())?.id ?? null;
  }
}

const VISITS_BETWEEN =
  'FROM visits AS visit JOIN calendar_events AS event ON event.eventable_uuid = visit.uuid AND event.deleted_at IS NULL ' +
  'WHERE visit.visit_plan_uuid = ? AND visit.deleted_at IS NULL AND event.start BETWEEN ? AND ?';
const valuesOf = ({ uuid }: Plan, { from, to }: DayRange) => [uuid, startOn(from), startOn(to)];

function daysOf({ from, to }: DayRange) {
  const first = dayjs.utc(from);
  return Array.from({ length: dayjs.utc(to).diff(first, 'day') + 1 }, (_, days) => first.add(days, 'day'));
}

function newVisit(given: {
  plan: Plan;
  owner: number | null;
  day: string;
  store: PlannedStore;
  place: number;
}): NewVisit {
  const { plan, owner: owner_id, day, store, place: sort_order } = given;
  return {
    visit: {
      owner_id,
      account_id: store.id,
      visit_plan_uuid: plan.uuid,
      status_id: VisitStatus.DRAFT,
      sync_to_o365: 0,
      sort_order,
    },
    calendarEvent: {
      owner_id,
      start: startOn(day),
      end: `${day} 13:00:00`,
      location: store.address_address,
      subject: store.account_full_name,
    },
  };
}
