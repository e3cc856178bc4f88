/*
 * Synchronises the times of visits and keeps them in step with the visits they belong to.
 * `parents` and `window` narrow what is read, and a subclass may replace both. For sending,
 * `unsentUuids` passes over events whose visit still waits, and `push` checks the same condition
 * again for the single event. The remaining methods work on the local tables alone.
 */
import { inject, Injectable } from '@angular/core';
import { columnValues, write } from '../../database/connection';
import { CalendarEvent } from '../../database/entities/visits/calendar-event';
import type { User } from '../../database/entities/users/user';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { changedSince, rule, type RemoteQuery } from '../../sync/remote-query';
import { unsent } from '../../sync/row-markers';
import type { PushResult } from '../../sync/row-push';
import { modelType } from '../system/model-type';
import { countDays } from './visit-periods';
import { EVENT_ID_FIELDS, VisitService } from './visit.service';
import { mendEnd, visitWaits } from './whole-visits';

/**
 * Undefined lets a subclass read without parents, as `StoreCalendarEventService` does.
 */
type Parents = ParentRows | undefined;

/** The times of visits. One leaves with its visit, and alone only when the visit has nothing to send. */
@Injectable({ providedIn: 'root' })
export class CalendarEventService extends BaseRemoteModelService<CalendarEvent> {
  protected readonly visits = inject(VisitService);

  readonly modelType = CalendarEvent;
  readonly tableAlias = 'calendar_event';
  readonly modelApiPath = 'calendar-events';
  readonly modelStorageKey: string = 'calendar-events';
  override readonly idFields = EVENT_ID_FIELDS;
  override readonly limit: number = 1000;

  /** Not the times of visits of plans: they are read with these visits. */
  protected override parents(_user: User): Parents {
    // `eventable_id` holds the visit's id, so a visit that has none yet cannot be asked for. The
    // rule on the type is needed because an id alone does not tell which model it belongs to.
    return {
      field: 'eventable_id',
      ids: 'SELECT id FROM visits WHERE id IS NOT NULL AND visit_plan_id IS NULL',
      rules: [rule('eventable_type', 'equal', modelType('Visit'), 'string')],
    };
  }

  protected override window(since: string, _user: User): RemoteQuery | Promise<RemoteQuery> {
    return changedSince(since);
  }

  override async unsentUuids(): Promise<string[]> {
    const sql = `SELECT uuid FROM calendar_events AS t WHERE ${unsent('t')} AND NOT ${visitWaits('t.eventable_uuid')}`;
    return columnValues<string>(this.databaseService, { sql });
  }

  override async push(uuid: string): Promise<PushResult> {
    await mendEnd(this.databaseService, 'uuid', uuid);
    const [visit] = await this.databaseService.rows({
      sql: `SELECT eventable_uuid FROM calendar_events WHERE uuid = ? AND ${visitWaits('eventable_uuid')}`,
      values: [uuid],
    });
    // The visit may have begun to wait after `unsentUuids` made its list, so it goes first. If its
    // push throws, the event is not sent.
    if (visit) await this.visits.push(visit[0] as string);
    return super.push(uuid);
  }

  /** On how many days of the user the plan has visits. */
  async countTotalDaysPlanned(visitPlanUuid: string): Promise<number> {
    const rows = await this.databaseService.rows({
      sql:
        'SELECT DISTINCT event.start FROM calendar_events AS event JOIN visits AS visit ON visit.uuid = event.eventable_uuid ' +
        'WHERE visit.visit_plan_uuid = ? AND event.deleted_at IS NULL AND visit.deleted_at IS NULL AND event.start IS NOT NULL',
      values: [visitPlanUuid],
    });
    // `DISTINCT` merges equal times only: visits at 08:00 and 09:00 of one day are still two rows,
    // which `countDays` has to bring together.
    return countDays(rows.map(([start]) => start as string));
  }

  /** Cleans up after all visits were downloaded anew. Times with unsent changes stay. */
  async deleteEventsWithoutVisits(): Promise<void> {
    // Rows are really removed, not marked, so no deletion remains to be sent. With no live visits
    // stored, all live events without unsent changes would go. A null uuid among the live visits
    // would make `NOT IN` match nothing.
    const sql =
      'DELETE FROM calendar_events AS t WHERE deleted_at IS NULL ' +
      `AND eventable_uuid NOT IN (SELECT uuid FROM visits WHERE deleted_at IS NULL) AND NOT ${unsent('t')}`;
    await write(this.databaseService, [{ sql }]);
    // The statement goes straight to the database, so the notice has to be given here.
    this.notifyUpdatedData([{}]);
  }
}
