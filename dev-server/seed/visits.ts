/*
 * Adds a visit together with the calendar event and the organizer that belong to it. The visit
 * goes first, because the other two rows carry its id and uuid. Its status decides whether
 * check-in, check-out and notes are filled, and comes from the caller or else from comparing the
 * day with today. The subject of the event is worked out from the visit's activity and the
 * permissions of its owner.
 */
import { AttendeeType } from '../../src/database/entities/visits/attendee';
import { VisitStatus } from '../../src/database/entities/visits/visit';
import { modelType } from '../../src/services/system/model-type';
import type { RowValues } from '../table';
import type { NewRow } from './accounts';
import type { NewRows } from './new-rows';
import { PEOPLE } from './people';
import { STANDARD_LISTS } from './standard-lists';

const ACTIVITIES = [360001, 360002, 360003, 360004, 360006, 360007];
/**
 * Built once on loading, from activity id to its text. Each id in ACTIVITIES needs an entry here,
 * or the event would have no subject.
 */
const SUBJECTS = new Map(
  STANDARD_LISTS.find(({ type }) => type === 'SelectionVisitActivityTypes')!.items.map(({ id, value }) => [id, value]),
);

interface Times {
  /** "YYYY-MM-DD HH:mm:ss", in UTC. */
  start: string;
  end: string;
  is_all_day_event?: number;
}

interface Slot extends Times {
  account: NewRow;
  owner: number;
}

/** An hour of a day, in UTC. */
export function hourOf(day: string, hour: number): Times {
  // The hour must be 22 at most, since the end is one hour later on the same day: 12 gives
  // 12:00:00 to 13:00:00.
  const at = (full: number) => `${day} ${String(full).padStart(2, '0')}:00:00`;
  return { start: at(hour), end: at(hour + 1) };
}

/** A visit with its calendar event and its organizer. What is over took place, or was canceled once in a while. */
export function visit(rows: NewRows, { account, owner, ...times }: Slot, values: RowValues = {}): NewRow {
  const { random, time } = rows;
  const { start, end } = times;
  const [day, today] = [start.slice(0, 10), time.day(0)];
  // Read from values before the row is built, so that a status given by the caller also governs
  // the check-in fields. A visit of today still counts as planned.
  const status = values['status_id'] ?? (day >= today ? VisitStatus.PLANNED : VisitStatus.COMPLETED);
  const isOver = status === VisitStatus.COMPLETED;
  const place = [account['primary_address_lat'], account['primary_address_lon']];
  // Created a week before the visit, but at least a day ago: a visit 5 days back gives 12, one 3
  // days ahead gives 4, one 10 days ahead gives 1.
  const created_at = time.ago(Math.max(1, daysSince(day, today) + 7));
  const dates = { created_at, updated_at: isOver ? end : created_at };
  const added = rows.add('visits', {
    ...dates,
    owner_id: owner,
    created_by_id: owner,
    account_id: account.id,
    status_id: status,
    location: account['primary_address'],
    activity_type_ids: [random.pick(ACTIVITIES)],
    ...(isOver && {
      checkin_datetime: start,
      checkin_latitude: place[0],
      checkin_longitude: place[1],
      checkout_datetime: end,
      checkout_latitude: place[0],
      checkout_longitude: place[1],
      visit_notes: random.pick([
        'Good talk about the next order.',
        'Wants new colour cards.',
        'Shelf is well stocked.',
      ]),
    }),
    ...values,
  });
  const link = { owner_id: owner, ...dates };
  // The times are spread after is_all_day_event, so a slot can turn the 0 into its own value.
  rows.add('calendar_events', {
    ...link,
    eventable_type: modelType('Visit'),
    eventable_id: added.id,
    eventable_uuid: added.uuid,
    is_all_day_event: 0,
    ...times,
    original_start: start,
    original_end: end,
    subject: subjectOf(added, account),
    location: account['primary_address'],
  });
  rows.add('attendees', {
    ...link,
    targetable_type: modelType('Visit'),
    targetable_id: added.id,
    targetable_uuid: added.uuid,
    attendable_type: modelType('User'),
    attendable_id: owner,
    attendee_type_id: AttendeeType.ORGANIZER,
  });
  return added;
}

/** The calendar of activities has no other place for the account. */
function subjectOf({ owner_id, activity_type_ids }: NewRow, account: NewRow): string {
  const subject = SUBJECTS.get((activity_type_ids as number[])[0])!;
  // The owner must be one of PEOPLE; for another id the lookup finds nothing and this line throws.
  const { permissions } = PEOPLE.find(({ id }) => id === owner_id)!;
  return permissions.includes('activities_quorvane_app') ? `${subject} at ${account['name']}` : subject;
}

/**
 * Positive for a day in the past, negative for one ahead.
 */
const daysSince = (day: string, today: string) => Math.round((Date.parse(today) - Date.parse(day)) / 86_400_000);
