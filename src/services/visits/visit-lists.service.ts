import { inject, Injectable } from '@angular/core';
import { DatabaseService } from '../../database/database.service';
import type { User } from '../../database/entities/users/user';
import type { CalendarEvent } from '../../database/entities/visits/calendar-event';
import { VisitStatus, type Visit } from '../../database/entities/visits/visit';
import { where, type WhereRule } from '../../database/where-query';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { LIVE_EVENT, MAIN_CONTACT, SEGMENTATION, VISITED_ACCOUNT } from './visit-joins';
import { dayPeriod, monthPeriod } from './visit-periods';
import { VisitService } from './visit.service';

/** What takes the whole day comes first, in the order in which its user planned it. */
const ORDER_OF_DAY = "iif(calendar_event.is_all_day_event, '', calendar_event.start), sort_order";

export type CalendarVisit = Pick<Visit, 'uuid' | 'owner_id' | 'status_id' | 'location'> &
  Pick<CalendarEvent, 'subject' | 'start' | 'end' | 'is_all_day_event'>;

export interface ScheduledVisit {
  uuid: string;
  status_id: number | null;
  start: string;
}

/** What agendas, calendars and lists of accounts show of visits. */
@Injectable({ providedIn: 'root' })
export class VisitLists {
  private readonly database = inject(DatabaseService);
  private readonly users = inject(AuthenticatedUserService);
  private readonly visits = inject(VisitService);

  /**
   * The visits of all owners between two times, compared as they are stored: planned visits are stored at 12:00 of
   * their day, whatever the time zone. Gives only what is counted of them, since a manager has thousands a month.
   */
  async getVisitSchedule(from: string, to: string): Promise<ScheduledVisit[]> {
    const rows = await this.database.rows({
      sql:
        'SELECT visit.uuid, visit.status_id, event.start FROM calendar_events AS event ' +
        'JOIN visits AS visit ON visit.uuid = event.eventable_uuid ' +
        'WHERE event.deleted_at IS NULL AND visit.deleted_at IS NULL AND event.start >= ? AND event."end" <= ?',
      values: [from, to],
    });
    return (rows as [string, number | null, string][]).map(([uuid, status_id, start]) => ({ uuid, status_id, start }));
  }

  /**
   * The visits that lie on one of the user's days, wholly or partly. Only what a calendar shows of them: a manager has
   * thousands a month.
   */
  async findCalendarVisits(firstDay: string, lastDay: string): Promise<CalendarVisit[]> {
    const rows = await this.database.rows({
      sql:
        'SELECT visit.uuid, visit.owner_id, visit.status_id, visit.location, event.subject, event.start, ' +
        'ifnull(event.end, event.start) AS until, event.is_all_day_event ' +
        'FROM calendar_events AS event JOIN visits AS visit ON visit.uuid = event.eventable_uuid ' +
        'WHERE event.deleted_at IS NULL AND visit.deleted_at IS NULL ' +
        'AND event.start < ?2 AND (until > ?1 OR event.start >= ?1) ' +
        "ORDER BY iif(event.is_all_day_event, '', event.start), visit.sort_order, visit.uuid",
      values: [dayPeriod(firstDay).from, dayPeriod(lastDay).to],
    });
    return rows.map(
      ([uuid, owner_id, status_id, location, subject, start, end, is_all_day_event]) =>
        ({ uuid, owner_id, status_id, location, subject, start, end, is_all_day_event }) as CalendarVisit,
    );
  }

  /** What a user has to do on a day or in its month; by default the logged one. */
  async findSfaPeriodAgenda(asked: { date: string; period?: 'day' | 'month'; user?: User | null }): Promise<Visit[]> {
    const user = asked.user ?? (await this.users.getAuthenticatedUserP());
    const { from, to } = asked.period === 'month' ? monthPeriod(asked.date) : dayPeriod(asked.date);
    const rules: WhereRule[] = [
      where('deleted_at', '=', null),
      where('owner_id', '=', user?.id ?? 0),
      { property: 'status_id', operator: 'not in', value: [VisitStatus.CANCELED, VisitStatus.DRAFT] },
      { property: 'calendar_event.start', operator: '>=', value: from },
      { property: 'calendar_event.start', operator: '<', value: to },
    ];
    const sort = asked.period === 'month' ? 'calendar_event.start, sort_order' : ORDER_OF_DAY;
    const joins = [LIVE_EVENT, VISITED_ACCOUNT, MAIN_CONTACT, SEGMENTATION];
    const visits = await this.visits.findLocalWhereP({ condition: 'AND', rules, orderBy: { sort } }, joins);
    // An account with two main contacts is visited once. To group them, the database would go through all visits.
    return [...new Map(visits.map((visit) => [visit.uuid, visit])).values()];
  }

  /** The visit of the account that was completed last. */
  async findLatestByAccount(accountId: number): Promise<Visit | null> {
    const rules: WhereRule[] = [
      where('deleted_at', '=', null),
      where('account_id', '=', accountId),
      where('status_id', '=', VisitStatus.COMPLETED),
      // Times that were never taken come in many ways.
      { property: 'checkout_datetime', operator: '>', value: '0000-00-00 00:00:00' },
      { property: 'checkout_datetime', operator: '<', value: 'N' },
    ];
    const orderBy = { sort: 'checkout_datetime', order: 'DESC' } as const;
    return (await this.visits.findLocalWhereP({ condition: 'AND', rules, orderBy, limit: 1 }, [LIVE_EVENT]))[0] ?? null;
  }

  /** The day, as it was planned, of the visit of each account that was completed last: "YYYY-MM-DD" by account. */
  async findLatestDays(accountIds: (number | null)[]): Promise<Map<number, string>> {
    const rows = await this.database.rows({
      sql:
        'SELECT latest.account_id, date(event."end") FROM (SELECT uuid, account_id, max(checkout_datetime) FROM visits ' +
        'WHERE account_id IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL AND status_id = ? ' +
        "AND checkout_datetime > '0000-00-00 00:00:00' AND checkout_datetime < 'N' GROUP BY account_id) AS latest " +
        'JOIN calendar_events AS event ON event.eventable_uuid = latest.uuid AND event.deleted_at IS NULL',
      values: [JSON.stringify(accountIds), VisitStatus.COMPLETED],
    });
    return new Map(rows as [number, string][]);
  }
}
