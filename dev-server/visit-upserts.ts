/*
 * Two routes store a visit together with its calendar event, and both go through the same save
 * step, which prepares the two writes before it makes either. The device's route takes a finished
 * visit with its event, while the route of the form builds the event from loose fields and adds
 * the owner as organizer. Sending the same visit uuid again changes the rows that are there.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { AttendeeType } from '../src/database/entities/visits/attendee';
import { VisitStatus } from '../src/database/entities/visits/visit';
import { modelType } from '../src/services/system/model-type';
import type { Backend } from './backend-parts';
import { parseIncludes, withIncludes } from './includes';
import type { SignedIn } from './signed-in';
import { Refusal } from './refusal';
import { body } from './body';
import type { Row, RowValues } from './table';
import { prepareWrite, write } from './writes';

/** A visit and its calendar event, in one request. */
export function visitUpserts(backend: Pick<Backend, 'data' | 'refused'>): Hono<SignedIn> {
  const { data } = backend;
  const app = new Hono<SignedIn>();

  /** Both or neither. */
  const save = (visit: RowValues, event: RowValues, user: Row): Row => {
    // Settled before anything is written, because the event has to name the visit that it belongs
    // to.
    const uuid = String(visit['uuid'] ?? randomUUID());
    const slot = { ...event, eventable_type: modelType('Visit'), eventable_uuid: uuid };
    // A refusal is thrown while preparing, so a refused event stops the visit as well.
    const writes = [
      prepareWrite(backend, 'visits', uuid, visit, user),
      prepareWrite(backend, 'calendar_events', event['uuid'] as string | undefined, slot, user),
    ];
    // The visit is first in the list, so its row is the one returned.
    return writes.map((each) => each())[0];
  };
  const answer = (visit: Row, include = '') => withIncludes(visit, parseIncludes(include), data.table('visits'), data);

  app.post('/mobile-app/visits/upsert', async (c) => {
    const { calendar_event: event, ...visit } = await body(c.req);
    if (!event || !visit['uuid']) throw new Refusal(422, 'A visit travels with its uuid and its calendar event.');
    return c.json({ data: answer(save(visit, event as RowValues, c.get('user'))) });
  });

  // What the form of a new visit holds; the rest follows from it.
  app.post('/visits/upsert', async (c) => {
    // What is taken out here does not reach the visit's row. The location stays in the visit and
    // is copied to the event. The field body gets another name because body is the function that
    // reads the request.
    const { start, end, subject, body: text, campaign_visit_id: activityId, ...visit } = await body(c.req);
    if (!start || !end) throw new Refusal(422, 'A visit needs a start and an end.');
    const user = c.get('user');
    const activity = data.table('campaign_visits').where('id', activityId)[0];
    // The form's own values come last, so a status or campaign that it sends replaces these
    // defaults.
    const planned = {
      status_id: VisitStatus.PLANNED,
      primary_campaign_id: activity?.['campaign_id'] ?? null,
      ...visit,
    };
    // A visit that is sent again, since the answer was lost, has its event and its organizer already.
    const of = (table: string, column: string) => (visit['uuid'] ? data.table(table).where(column, visit['uuid']) : []);
    // With the uuid of the known event, the write alters that row; without one, a second event
    // would be inserted.
    const [slot] = of('calendar_events', 'eventable_uuid');
    const known = of('attendees', 'targetable_uuid').find((row) => row['attendee_type_id'] === AttendeeType.ORGANIZER);
    const event = { start, end, subject, body: text, location: visit['location'], is_all_day_event: 0 };
    const created = save(planned, slot ? { ...event, uuid: slot.uuid } : event, user);
    // Uuid and owner come from the saved row, since the form may leave out both and save fills
    // them in.
    const organizer = {
      targetable_type: modelType('Visit'),
      targetable_uuid: created.uuid,
      attendable_type: modelType('User'),
      attendable_id: created['owner_id'],
      attendee_type_id: AttendeeType.ORGANIZER,
    };
    // This must follow the save, whose row it points to. For a visit sent again, the known uuid
    // turns it into a change of the same attendee.
    write(backend, 'attendees', known?.uuid, organizer, user);
    return c.json({ data: answer(created, c.req.query('include')) }, 201);
  });
  return app;
}
