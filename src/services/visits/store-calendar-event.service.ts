import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AppName, AppStateService } from '../../core/app-state.service';
import { DateTimeHelper } from '../../core/date-time-helper';
import { TranslationService } from '../../core/translation.service';
import type { Account } from '../../database/entities/accounts/account';
import type { User } from '../../database/entities/users/user';
import { VisitStatus } from '../../database/entities/visits/visit';
import type { RecordsByTable } from '../../database/save-records';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';
import { UserService } from '../users/user.service';
import { CalendarEventService } from './calendar-event.service';
import { dayPeriod } from './visit-periods';
import type { WholeVisit } from './whole-visits';

const NOON = 12;

/** What every new visit of the planning screens has. */
export interface PlannedVisit {
  account: Pick<Account, 'id' | 'primary_address' | 'account_full_name'>;
  /** None for a visit outside any plan. */
  visitPlanUuid?: string | null;
  syncToO365?: boolean;
  /** Place among the visits of the day. */
  order?: number;
  /** Takes place without being approved. */
  isAdHoc?: boolean;
  subject?: string;
  body?: string;
  activityTypes?: number[];
  /** Who takes part: each a record with its person and type. */
  attendees?: object[];
}

/** Local times; without them the visit takes the whole day. */
export interface VisitOnDay extends PlannedVisit {
  date: string;
  startAt?: string;
  endAt?: string;
}

export interface VisitAtTimes extends PlannedVisit {
  startLocalSqlDateTimeString: string;
  endLocalSqlDateTimeString: string;
}

const toUtc = (localDateTimeString: string) => DateTimeHelper.fromLocalToUtcSqlDateTimeString({ localDateTimeString });
const isMidnight = (dateTimeString: string) => DateTimeHelper.getHour({ dateTimeString }) === 0;

/** The times of visits that belong to plans, for planning in the team. */
@Injectable({ providedIn: 'root' })
export class StoreCalendarEventService extends CalendarEventService {
  private readonly appState = inject(AppStateService);
  private readonly translation = inject(TranslationService);
  private readonly userService = inject(UserService);

  override readonly readPath = 'mobile-app/store-calendar-events';
  override readonly modelStorageKey = 'store-calendar-events';
  override readonly limit = 500;

  protected override parents(): undefined {
    return undefined;
  }

  protected override async window(since: string, user: User): Promise<RemoteQuery> {
    if ((await firstValueFrom(this.appState.appInfo$)).name !== AppName.SFA) return changedSince(since);
    const team = await this.userService.getTeamIds(user);
    return and(rule('owner_id', 'in', team), changedSince(since));
  }

  /** A visit of a plan on a day. */
  async createVisitPlanEvent(visit: VisitOnDay): Promise<WholeVisit> {
    return (await this.createVisitPlanEvents([visit]))[0];
  }

  /** Many of them, all or none. What is given `beside` them, such as their plan, is saved with them. */
  createVisitPlanEvents(visits: VisitOnDay[], beside?: RecordsByTable): Promise<WholeVisit[]> {
    const timed = visits.map(({ date, startAt, endAt, ...planned }) => {
      const day = dayPeriod(date);
      const [start, end] = [startAt ? toUtc(startAt) : day.from, endAt ? toUtc(endAt) : day.to];
      const isAllDay = [start, end].every((utcDateTimeString) =>
        isMidnight(DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString })),
      );
      return { ...planned, times: { start, end, is_all_day_event: isAllDay ? 1 : 0 } };
    });
    return this.create(timed, beside);
  }

  /** A visit at given times. One from midnight to midnight takes the whole day, which is kept as its noon. */
  async createAdHocVisitEvent(visit: VisitAtTimes): Promise<WholeVisit> {
    return (await this.createAdHocVisitEvents([visit]))[0];
  }

  /** Stores all of the visits, or none when one fails. */
  createAdHocVisitEvents(visits: VisitAtTimes[]): Promise<WholeVisit[]> {
    const timed = visits.map(({ startLocalSqlDateTimeString: start, endLocalSqlDateTimeString: end, ...planned }) => {
      const isAllDay = isMidnight(start) && isMidnight(end);
      const noon = DateTimeHelper.setHour({ dateTimeString: start, hour: NOON });
      const times = {
        start: toUtc(isAllDay ? noon : start),
        end: toUtc(isAllDay ? noon : end),
        is_all_day_event: isAllDay ? 1 : 0,
      };
      return { ...planned, times };
    });
    return this.create(timed);
  }

  private async create(planned: (PlannedVisit & { times: object })[], beside?: RecordsByTable): Promise<WholeVisit[]> {
    const owner_id = (await this.users.getAuthenticatedUserP())?.id ?? null;
    const noAddress = await this.translation.translate('addStoresTALU.noMainAddress');
    const visits = planned.map(({ account, times, activityTypes = [], attendees, ...given }) => {
      const location = account.primary_address || noAddress;
      const visit = {
        owner_id,
        account_id: account.id,
        visit_plan_uuid: given.visitPlanUuid ?? null,
        status_id: given.isAdHoc ? VisitStatus.PLANNED : VisitStatus.DRAFT,
        sync_to_o365: given.syncToO365 ? 1 : 0,
        sort_order: given.order ?? 0,
        location,
        activity_type_ids: activityTypes,
      };
      const subject = given.subject || account.account_full_name;
      const calendarEvent = { owner_id, location, subject, body: given.body ?? '', ...times };
      return { visit, calendarEvent, attendees };
    });
    return this.visits.saveWholeVisits(visits, beside);
  }
}
