import { DateTimeHelper } from '../../core/date-time-helper';
import { type Connection, type Statement, write } from '../../database/connection';
import { Attendee } from '../../database/entities/visits/attendee';
import { CalendarEvent } from '../../database/entities/visits/calendar-event';
import { Visit, VisitStatus } from '../../database/entities/visits/visit';
import { CHANGED } from '../../database/local-table';
import { saveTogether, type RecordsByTable } from '../../database/save-records';
import { unsent } from '../../sync/row-markers';
import { directPart, wholeUnsent } from '../record-parts';
import { modelType } from '../system/model-type';

/** The condition that a visit or its time has changes that the back end does not have, whoever takes part. Fixed SQL. */
export const visitOrTimeUnsent = (visit: string): string =>
  `(${unsent(visit)} OR ${directPart('visits', visit, (table, part) => (table === 'calendar_events' ? unsent(part) : 'false'))})`;

/** The condition that a visit is still being planned: its plan is what leaves. */
export const isDraft = (visit: string): string => `(${visit}.status_id IS ${VisitStatus.DRAFT})`;

/** The condition that the visit with this uuid still has to be sent: its time and attendees wait for it. */
export const visitWaits = (uuid: string): string =>
  `EXISTS (SELECT 1 FROM visits AS visit WHERE visit.uuid = ${uuid} AND ${unsent('visit')})`;

/** The condition that a draft of plan `plan` has changes that the back end does not have. Fixed SQL. */
export const hasUnsentDrafts = (plan: string): string =>
  directPart('visit_plans', plan, (visits, visit) => `(${isDraft(visit)} AND ${wholeUnsent(visits, visit)})`);

/** A visit to be saved. Its time and attendees need not name it: that is filled in. */
export interface NewVisit {
  visit: object;
  calendarEvent: object;
  attendees?: object[];
}

export interface WholeVisit {
  visit: Visit;
  calendarEvent: CalendarEvent;
  attendees: Attendee[];
}

/** Saves visits with all their parts, and what is given `beside` them, or nothing at all. */
export async function saveWholeVisits(
  connection: Connection,
  given: NewVisit[],
  beside: RecordsByTable = [],
): Promise<WholeVisit[]> {
  const [visits, events, attendees] = await saveTogether(connection, [...recordsOf(given), ...beside]);
  return visits.map((visit, place) => ({
    visit: visit as Visit,
    calendarEvent: events[place] as CalendarEvent,
    attendees: (attendees as Attendee[]).filter((attendee) => attendee.targetable_uuid === visit.uuid),
  }));
}

/** The records of the visits, table by table. Times and attendees get the uuid of their visit here. */
export function recordsOf(visits: NewVisit[]): RecordsByTable {
  const type = modelType('Visit');
  const whole = visits.map(({ visit, calendarEvent, attendees = [] }) => {
    const uuid = (Reflect.get(visit, 'uuid') as string | undefined) ?? crypto.randomUUID();
    return {
      visit: Object.assign(visit, { uuid }),
      calendarEvent: Object.assign(calendarEvent, { eventable_type: type, eventable_uuid: uuid }),
      attendees: attendees.map((each) => Object.assign(each, { targetable_type: type, targetable_uuid: uuid })),
    };
  });
  return [
    { type: Visit, records: whole.map(({ visit }) => visit) },
    { type: CalendarEvent, records: whole.map(({ calendarEvent }) => calendarEvent) },
    { type: Attendee, records: whole.flatMap((each) => each.attendees) },
  ];
}

/**
 * Gives up what was changed here in the times and attendees of visits that are read right after it. Such a read brings
 * the times anew, but not the attendees: of these stay all that the back end knows.
 */
export function givingUpParts(visits: string[]): Statement[] {
  const list = JSON.stringify(visits);
  const ofVisits = (column: string) => `WHERE ${column} IN (SELECT value FROM json_each(?))`;
  return [
    { sql: `DELETE FROM calendar_events ${ofVisits('eventable_uuid')}`, values: [list] },
    { sql: `DELETE FROM attendees ${ofVisits('targetable_uuid')} AND id IS NULL`, values: [list] },
    {
      sql: `UPDATE attendees SET deleted_at = NULL, synced_at = updated_at ${ofVisits('targetable_uuid')}`,
      values: [list],
    },
  ];
}

/** A time that ends before it starts ends when it starts. `column` names the event or its visit. */
export async function mendEnd(connection: Connection, column: 'uuid' | 'eventable_uuid', uuid: string): Promise<void> {
  const sql =
    `UPDATE calendar_events SET "end" = start, ${CHANGED} ` +
    `WHERE ${column} = ? AND deleted_at IS NULL AND start > "end"`;
  const values = [DateTimeHelper.utcSqlDateTimeString(), uuid];
  await write(connection, [{ sql, values }]);
}
