import { AttendeeType } from '../../src/database/entities/visits/attendee';
import { VisitStatus } from '../../src/database/entities/visits/visit';
import { modelType } from '../../src/services/system/model-type';
import type { RowValues } from '../table';
import type { NewRow } from './accounts';
import type { NewRows } from './new-rows';

const ACTIVITIES = [360001, 360002, 360003, 360004, 360006, 360007];

interface Slot {
  /** "YYYY-MM-DD" */
  day: string;
  /** Hour of the start, in UTC. */
  hour: number;
  account: NewRow;
  owner: number;
}

/** A visit with its calendar event and its organizer. What is over took place, or was canceled once in a while. */
export function visit(rows: NewRows, { day, hour, account, owner }: Slot, values: RowValues = {}): NewRow {
  const { random, time } = rows;
  const today = time.day(0);
  const at = (clock: string) => `${day} ${clock}`;
  const [start, end] = [at(`${String(hour).padStart(2, '0')}:00:00`), at(`${String(hour + 1).padStart(2, '0')}:00:00`)];
  const status = values['status_id'] ?? (day >= today ? VisitStatus.PLANNED : VisitStatus.COMPLETED);
  const isOver = status === VisitStatus.COMPLETED;
  const place = [account['primary_address_lat'], account['primary_address_lon']];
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
  rows.add('calendar_events', {
    ...link,
    eventable_type: modelType('Visit'),
    eventable_id: added.id,
    eventable_uuid: added.uuid,
    start,
    end,
    original_start: start,
    original_end: end,
    subject: account['name'],
    location: account['primary_address'],
    is_all_day_event: 0,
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

const daysSince = (day: string, today: string) => Math.round((Date.parse(today) - Date.parse(day)) / 86_400_000);
