import { Injectable } from '@angular/core';
import { VisitCascade } from '../../src/jobs/visit-cascade.service';
import { modelType } from '../../src/services/system/model-type';
import { VisitAttendeeService } from '../../src/services/visits/visit-attendee.service';
import { MyVisitsService } from '../../src/services/visits/my-visits.service';
import { VisitService } from '../../src/services/visits/visit.service';
import { record } from '../records';
import type { Subject } from './subject';

@Injectable({ providedIn: 'root' })
class MyVisits extends MyVisitsService {
  override readonly limit = 4;
}

const USER = 1004;
/** Each attendee is somebody else. */
const PEOPLE = 5000;

const whole = (mark: number) => ({
  visit: { uuid: crypto.randomUUID(), owner_id: USER, location: String(mark) },
  calendarEvent: { owner_id: USER, subject: String(mark), start: '2024-05-06 08:00:00', end: '2024-05-06 09:00:00' },
  attendees: [{ attendable_type: modelType('User'), attendable_id: PEOPLE + mark, attendee_type_id: mark }],
});

/** Visits with who takes part, and with their times, which nothing else reads or sends. */
export const VISITS: Subject = {
  parts: [
    { table: 'visits', column: 'location' },
    { table: 'calendar_events', column: 'subject', record: 'eventable_uuid', staysWithRecord: true },
    { table: 'attendees', column: 'attendee_type_id', record: 'targetable_uuid' },
  ],
  services: [MyVisits, VisitAttendeeService],
  sender: VisitCascade,
  change: 'POST',
  prepare: (data) =>
    data.load(
      'users',
      Array.from({ length: 200 }, (_, i) => {
        const id = PEOPLE + i;
        return record('users', { id, uuid: `user-${id}`, username: `user-${id}` }) as { uuid: string };
      }),
    ),
  create: (app, mark) => app.get(VisitService).saveWholeVisits([whole(mark)]),
  createThere: (data, mark) => {
    const { visit, calendarEvent, attendees } = whole(mark);
    const type = modelType('Visit');
    data.insert('visits', visit);
    data.insert('calendar_events', { ...calendarEvent, eventable_type: type, eventable_uuid: visit.uuid });
    data.insert('attendees', { ...attendees[0], targetable_type: type, targetable_uuid: visit.uuid });
  },
};
