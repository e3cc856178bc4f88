import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export enum AttendeeType {
  OPTIONAL = 2700001,
  REQUIRED = 2700002,
  ORGANIZER = 2700003,
}

export const attendees = syncableTable(
  'attendees',
  {
    targetable_id: integer(),
    targetable_uuid: text(),
    attendable_id: integer(),
    attendable_type: text(),
    targetable_type: text(),
    attendee_type_id: integer(),
  },
  ['targetable_uuid'],
);

/** A user or contact (`attendable_…`) who takes part in a visit (`targetable_…`). */
export class Attendee extends entity(attendees) {
  declare attendee_fullname?: string | null;
  declare attendee_type_i18n_key?: string | null;

  get visit_id(): number | null {
    return this.targetable_id;
  }

  set visit_id(id: number | null) {
    this.targetable_id = id;
  }

  get user_id(): number | null {
    return this.attendable_id;
  }

  set user_id(id: number | null) {
    this.attendable_id = id;
  }
}
