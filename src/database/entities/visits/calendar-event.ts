import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';

export const calendarEvents = syncableTable(
  'calendar_events',
  {
    eventable_type: text(),
    eventable_id: integer(),
    eventable_uuid: text(),
    start: text(),
    end: text(),
    original_start: text(),
    original_end: text(),
    type: text(),
    legacy_free_busy_status: text(),
    subject: text().default(''),
    body: text(),
    location: text(),
    is_all_day_event: integer(),
    is_cancelled: integer(),
    is_meeting_request_sent: integer(),
    organizer: text(),
    send_invitations_mode: text(),
    sensitivity: text(),
  },
  ['eventable_id', 'eventable_uuid', 'start'],
);

/** The time slot of a visit (`eventable_…`). */
export class CalendarEvent extends entity(calendarEvents) {
  static readonly merging: MergeRules = { together: [{ choice: ['start', 'end'], columns: ['is_all_day_event'] }] };

  get visit_id(): number | null {
    return this.eventable_id;
  }

  set visit_id(id: number | null) {
    this.eventable_id = id;
  }

  get visit_uuid(): string | null {
    return this.eventable_uuid;
  }

  set visit_uuid(uuid: string | null) {
    this.eventable_uuid = uuid;
  }

  get start_local(): string | null {
    return this.toLocalDate(this.start);
  }

  set start_local(time: string | null) {
    this.start = this.toUTCDate(time);
  }

  get end_local(): string | null {
    return this.toLocalDate(this.end);
  }

  set end_local(time: string | null) {
    this.end = this.toUTCDate(time);
  }
}
